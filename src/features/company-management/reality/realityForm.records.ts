/*
 * Translates between the stored card and the values of its form, and holds the options, wording
 * and limits that the fields use. `toRealityForm` turns lists and numbers into editable text, and
 * `toRealityStatement` turns them back and drops whatever is not a field of the card.
 * `hasRefusedField` is meant for the values before that conversion. The remaining helpers compute
 * a new value for a click and leave the old one untouched.
 */
import { isTooLong, trimmedTexts } from '#core/data/textLength.ts';
import { joinLines, listFault, splitLines } from '#core/data/writtenLists.ts';
import { amountFault } from '#core/display/amounts.ts';
import {
  realityCardFields,
  type RealityStatement,
} from '#features/company-profile/reality/realityCard.records.ts';
import { realityCardVocabulary } from '#features/company-profile/reality/vocabulary.records.ts';
import { emptyRealityStatement } from './reality.records.ts';

/** The visitors' words, but for the few that the company's own form says otherwise. */
export const realityOptions = {
  ...realityCardVocabulary,
  schedule_models: { ...realityCardVocabulary.schedule_models, night_shifts: 'Notturni' },
};

export const realityAudiences = [
  { value: 'public', label: 'Tutti' },
  { value: 'connections', label: 'Collegamenti' },
  { value: 'private', label: 'Solo azienda' },
] as const;

/**
 * Each entry is a pair: the label first, then the hint below it.
 */
export const candidateCommitments = {
  human_review: [
    'Una persona legge ogni candidatura',
    'La candidatura non viene valutata soltanto da un sistema automatico.',
  ],
  no_fully_automated_rejection: [
    'Nessun rifiuto deciso solo da un algoritmo',
    'La decisione finale viene controllata da una persona.',
  ],
  feedback_when_possible: [
    "Quando possibile, spieghiamo l'esito",
    'La persona riceve un riscontro utile, anche quando non viene scelta.',
  ],
  response_time_commitment: [
    'Diciamo entro quanti giorni rispondiamo',
    'Indichiamo un tempo realistico per ricevere una risposta.',
  ],
  accommodation_process: [
    'Chi ha esigenze particolari può chiedere aiuto',
    'Possiamo adattare colloquio, strumenti o ambiente quando necessario.',
  ],
  data_minimization: [
    'Chiediamo solo i dati necessari',
    'Non raccogliamo informazioni che non servono per la selezione.',
  ],
} as const;
export type Commitment = keyof typeof candidateCommitments;
/**
 * Gives the order of the ticks on screen and the full set of keys that `toRealityForm` fills in.
 */
export const commitmentKeys = Object.keys(candidateCommitments) as Commitment[];

/** A chip's label, and the sentence that it adds. */
export const realitySuggestions = {
  accessibility_commitment: {
    'Colloquio adattabile': 'Possiamo adattare il colloquio alle esigenze della persona.',
    'Tempi aggiuntivi': 'Se necessario, concediamo più tempo durante prove e colloqui.',
    'Sede accessibile': 'Comunichiamo in anticipo se la sede e gli spazi sono accessibili.',
    'Contatto dedicato': 'È disponibile un contatto per chiedere supporto o adattamenti.',
  },
  inclusion_commitment: {
    'Stessi criteri per tutti': 'Usiamo criteri di selezione chiari e uguali per tutte le persone.',
    'Linguaggio rispettoso': 'Usiamo un linguaggio semplice, rispettoso e inclusivo.',
    'Team formato':
      'Il team riceve indicazioni per prevenire discriminazioni e comportamenti scorretti.',
    'Segnalazioni riservate': 'È possibile segnalare un problema in modo riservato.',
  },
};

/**
 * Shared by the inputs and `hasRefusedField`, so that a field and the check before saving agree.
 */
export const realityLimits = {
  list: { most: 20, longest: 140 },
  prose: 2000,
  days: { min: 1, max: 120, whole: true },
};

export function toRealityForm(card: RealityStatement) {
  const { response_target_days: days, overtime_policy: overtime } = card;
  // The order matters: defaults first, the card over them, then the fields that change type. Days
  // 30 become '30' and null becomes ''. A commitment is ticked only by a stored `true`, so one
  // that the card lacks becomes false.
  return {
    ...emptyRealityStatement,
    ...card,
    hiring_stages: joinLines(card.hiring_stages),
    benefits: joinLines(card.benefits),
    response_target_days: typeof days === 'number' || typeof days === 'string' ? String(days) : '',
    overtime_policy: typeof overtime === 'string' ? overtime : 'not_declared',
    candidate_commitments: Object.fromEntries(
      commitmentKeys.map((key) => [key, card.candidate_commitments[key] === true]),
    ) as Record<Commitment, boolean>,
  };
}
export type RealityValues = ReturnType<typeof toRealityForm>;

const proseFields = [
  'flexibility_policy',
  'remote_policy',
  'overtime_details',
  'accessibility_commitment',
  'inclusion_commitment',
  'reality_note',
] as const;

/** Whether a field says that it cannot be saved. */
export const hasRefusedField = (values: RealityValues): boolean =>
  proseFields.some((name) => isTooLong(values[name], realityLimits.prose)) ||
  [values.hiring_stages, values.benefits].some((text) =>
    listFault(splitLines(text), realityLimits.list),
  ) ||
  amountFault(values.response_target_days, realityLimits.days) !== undefined;

export function toRealityStatement(values: RealityValues): RealityStatement {
  // An empty field must be caught before `Number`, which would turn '' into 0 instead of no
  // answer. The converted lists and days come after the spread, to replace their text versions.
  const card = {
    ...trimmedTexts(values),
    hiring_stages: splitLines(values.hiring_stages),
    benefits: splitLines(values.benefits),
    response_target_days:
      values.response_target_days === '' ? null : Number(values.response_target_days),
  };
  // The form values may still carry extras of the stored card, such as its company or version,
  // because `toRealityForm` spreads the whole card. Picking by `realityCardFields` keeps them out
  // of what is sent.
  return Object.fromEntries(
    realityCardFields.map((name) => [name, card[name]]),
  ) as RealityStatement;
}

/**
 * Returns a new array either way: from ['a', 'b'], 'a' gives ['b'] and 'c' gives ['a', 'b', 'c'].
 */
export const toggleListValue = (codes: readonly string[], code: string) =>
  codes.includes(code) ? codes.filter((one) => one !== code) : [...codes, code];

/**
 * Trailing blanks go first, so 'A \n' plus 'B' gives 'A\nB'. In an empty text, `filter(Boolean)`
 * drops the empty part, and the sentence starts without a blank line.
 */
export const withSentence = (written: string, sentence: string) =>
  written.includes(sentence) ? written : [written.trimEnd(), sentence].filter(Boolean).join('\n');
