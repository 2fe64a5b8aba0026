/*
 * Suggests a legal arrangement for a Flash job from the words of its title, description and
 * category and from who posts it. `outcomeOf` tests keyword groups in a fixed order and returns
 * the code of the first match; `adviseFlashArrangement` looks up the texts for that code and adds
 * the blocking flag. `passesAssessment` then tells validation whether the chosen arrangement is
 * acceptable. Order carries meaning here, because the groups overlap.
 */
import type { ArrangementId } from './arrangements.records.ts';
import { foldText } from './values.records.ts';

export interface ArrangementAssessment {
  /**
   * Null when the words do not settle the matter and the author has to choose.
   */
  recommendation: ArrangementId | null;
  /** Only with `high` does the form choose the recommendation by itself. */
  confidence: 'high' | 'medium' | 'review';
  /**
   * Derived from the table of outcomes, so a new outcome widens this type by itself.
   */
  code: keyof typeof outcomes;
  title: string;
  reason: string;
  /** Nobody but a professional may do the work. */
  blocksUnqualifiedWork: boolean;
}

/** Written as `foldText` gives them. They also count inside longer words. */
const keywords = {
  regulated: [
    'impianto gas',
    'caldaia',
    'scaldabagno a gas',
    'quadro elettrico',
    'impianto elettrico',
    'messa a terra',
    'dichiarazione di conformita',
    'certificazione impianto',
    'installazione impianto',
    'modifica impianto',
    'allaccio gas',
    'linea gas',
    'pompa di calore',
    'climatizzatore',
  ],
  professional: [
    'fattura',
    'partita iva',
    'professionista abilitato',
    'impresa abilitata',
    'certificazione',
    'abilitazione obbligatoria',
  ],
  companyShift: [
    'turno',
    'cameriere',
    'barista',
    'lavapiatti',
    'cassiere',
    'commesso',
    'magazziniere',
    'hostess',
    'steward',
    'promoter',
    'supporto evento',
    'addetto',
  ],
  care: [
    'assistenza domiciliare',
    'assistenza anziano',
    'assistenza anziana',
    'baby sitter',
    'babysitter',
  ],
  teaching: ['ripetizioni', 'lezioni private', 'insegnamento privato'],
  domestic: [
    'pulizia casa',
    'pulizie domestiche',
    'giardinaggio',
    'tagliare erba',
    'potatura',
    'montaggio mobili',
    'montare mobile',
    'sgombero casa',
    'piccola manutenzione',
    'sostituire rubinetto',
    'cambiare rubinetto',
    'imbiancare stanza',
    'tinteggiare stanza',
    'aiuto domestico',
  ],
  technical: ['idraulico', 'elettricista', 'impianto', 'muratore'],
};

/**
 * Compared with the whole folded category, not searched for inside the text, so these must be
 * written with underscores, as `ux_ui` is.
 */
const autonomousProjectCategories = [
  'tecnologia_informatica',
  'arte_media_creativita',
  'influencer',
  'ux_ui',
  'marketing_comunicazione',
  'intelligenza_artificiale',
  'industria_videogiochi',
];

/**
 * The literal types kept by `as const` let the compiler check each recommendation and confidence
 * against `ArrangementAssessment` when the advice is returned. A misspelt arrangement id therefore
 * fails to compile.
 */
const outcomes = {
  regulated_activity: {
    recommendation: 'professional_invoice',
    confidence: 'high',
    title: 'Professionista abilitato',
    reason:
      'La descrizione contiene un intervento che può richiedere abilitazione, impresa e documentazione tecnica.',
  },
  professional_requested: {
    recommendation: 'professional_invoice',
    confidence: 'high',
    title: 'Professionista con fattura',
    reason: 'L’annuncio richiede espressamente un professionista o un’abilitazione.',
  },
  company_short_work: {
    recommendation: 'presto',
    confidence: 'medium',
    title: 'PrestO o contratto Flash',
    reason:
      'Sembra un’attività breve organizzata dall’azienda. Verifica i requisiti PrestO; altrimenti usa un contratto da dipendente.',
  },
  company_review: {
    recommendation: null,
    confidence: 'review',
    title: 'Rapporto da confermare',
    reason: 'Per un’azienda sono disponibili PrestO, contratto Flash o professionista con fattura.',
  },
  family_care: {
    recommendation: 'libretto_famiglia',
    confidence: 'high',
    title: 'Libretto Famiglia',
    reason: 'Sembra assistenza domiciliare occasionale richiesta da un privato.',
  },
  family_teaching: {
    recommendation: 'libretto_famiglia',
    confidence: 'high',
    title: 'Libretto Famiglia',
    reason: 'Sembra insegnamento privato supplementare richiesto da un privato.',
  },
  family_domestic: {
    recommendation: 'libretto_famiglia',
    confidence: 'high',
    title: 'Libretto Famiglia',
    reason:
      'Sembra un piccolo lavoro domestico, di pulizia, giardinaggio o manutenzione per un privato.',
  },
  autonomous_project: {
    recommendation: 'autonomous_occasional',
    confidence: 'medium',
    title: 'Incarico autonomo occasionale',
    reason:
      'Sembra un risultato autonomo e sporadico. Conferma che non sia un turno diretto né un’attività abituale.',
  },
  technical_review: {
    recommendation: null,
    confidence: 'review',
    title: 'Descrivi meglio l’intervento',
    reason: 'Indica se è semplice manutenzione oppure installazione o modifica di un impianto.',
  },
  manual_review: {
    recommendation: null,
    confidence: 'review',
    title: 'Scegli il rapporto corretto',
    reason:
      'Non ci sono elementi sufficienti per scegliere automaticamente. Valuta autonomia, luogo e organizzazione del lavoro.',
  },
} as const;

interface DescribedJob {
  title?: unknown;
  description?: unknown;
  category?: unknown;
}

function outcomeOf(
  { title, description, category }: DescribedJob,
  actorType: unknown,
): keyof typeof outcomes {
  // The three parts are joined into one text, so a keyword counts wherever it stands, the category
  // included. Missing parts are filtered out first and cannot add words such as "undefined".
  const text = foldText([title, description, category].filter(Boolean).join(' '), ' ');
  // Folded with underscores to match sector ids. A category that is not text gives an empty
  // sector, which matches none of the ids below.
  const sector = typeof category === 'string' ? foldText(category, '_') : '';
  // Searches for the keyword inside the text and not the reverse, so a short keyword reaches far:
  // "turno" is also found in "notturno".
  const names = (words: readonly string[]) => words.some((word) => text.includes(word));

  // Must precede the professional group: "certificazione impianto" also contains "certificazione",
  // and testing that first would give an outcome that does not block other arrangements.
  if (names(keywords.regulated)) return 'regulated_activity';
  if (names(keywords.professional)) return 'professional_requested';
  // A company leaves here in either case, so the family and autonomous outcomes below cannot be
  // reached for it. An absent actor is treated like a private one.
  if (actorType === 'company') {
    return names(keywords.companyShift) ? 'company_short_work' : 'company_review';
  }
  if (names(keywords.care)) return 'family_care';
  if (names(keywords.teaching)) return 'family_teaching';
  // The sector is tested as well because the category `pulizie` alone contains none of the
  // domestic phrases, which are longer, such as "pulizie domestiche".
  if (names(keywords.domestic) || sector === 'pulizie') return 'family_domestic';
  if (autonomousProjectCategories.includes(sector)) return 'autonomous_project';
  // Comes late on purpose of the order: "impianto" is a broad word, and "impianto gas" has already
  // been caught as regulated. What remains is too vague for a recommendation, so the author is
  // asked for detail.
  if (sector === 'edilizia' || names(keywords.technical)) return 'technical_review';
  return 'manual_review';
}

/** Which legal arrangement the words of a Flash job point to. */
export function adviseFlashArrangement(
  job: DescribedJob,
  actorType?: unknown,
): ArrangementAssessment {
  // Just `regulated_activity` blocks. `professional_requested` recommends the same arrangement
  // with the same confidence, but leaves the author free to choose another.
  const code = outcomeOf(job, actorType);
  return { ...outcomes[code], code, blocksUnqualifiedWork: code === 'regulated_activity' };
}

/**
 * Blocked work passes with `professional_invoice` alone, so a missing arrangement fails too. Other
 * advice does not restrict the choice.
 */
export const passesAssessment = (assessment: ArrangementAssessment, arrangement: unknown) =>
  !assessment.blocksUnqualifiedWork || arrangement === 'professional_invoice';
