/*
 * Describes, as plain data, the questions that a job's author must answer on each publication
 * path. `conditionFields` picks the list for a path, and earlier answers such as the arrangement
 * or the kind of contract decide which further questions join it. The lists are rebuilt from the
 * answers on each call, except the one for internships, which is fixed. Validation and sanitizing
 * walk the same lists, so a change here alters what is asked, what is accepted and what is kept.
 */
import { arrangementDeclaration, arrangementsForActor } from './arrangements.records.ts';
import type { JobConditions } from './modes.records.ts';

export interface ConditionField {
  key: string;
  /** Of a declaration, the whole sentence to tick. */
  label: string;
  /**
   * `text` and `textarea` share the default case when an answer is cleaned or checked; the other
   * four types have a case each.
   */
  type: 'text' | 'select' | 'checkbox' | 'number' | 'date' | 'textarea';
  required: boolean;
  /**
   * An answer to a select is valid when it equals one of these values, so a select without options
   * would refuse every answer.
   */
  options?: readonly { value: string; label: string }[];
  /** The most characters of a text, the highest value of a number. */
  max?: number;
  /** A declaration of the author, which readers never see. */
  private?: boolean;
}

/**
 * Takes the type first and returns a maker of fields of that type. Fields start out required. An
 * omitted `max` stays undefined, and validation then applies its own default: 100,000 for a
 * number, 2,000 characters for a text.
 */
const field =
  (type: ConditionField['type']) =>
  (key: string, label: string, max?: number): ConditionField => ({
    key,
    label,
    type,
    required: true,
    max,
  });
const text = field('text');
const textarea = field('textarea');
const number = field('number');
const date = field('date');
/**
 * The private mark makes `sanitizeJobConditions` leave the answer out unless private ones are
 * requested. A tick counts when it is the boolean true, not the text "true".
 */
const declaration = (key: string, label: string) => ({
  ...field('checkbox')(key, label),
  private: true,
});
/**
 * The keys of `options` are what a job stores and the values are what the author reads. Labels can
 * be reworded freely, but renaming a key makes answers stored under the old one invalid.
 */
const select = (key: string, label: string, options: Readonly<Record<string, string>>) => ({
  ...field('select')(key, label),
  options: Object.entries(options).map(([value, name]) => ({ value, label: name })),
});
/**
 * Copies the field instead of changing it, so a field shared between lists stays required in the
 * others.
 */
const optional = (one: ConditionField) => ({ ...one, required: false });
/**
 * Gives a list to spread, empty when the condition fails. Arguments are evaluated before the call,
 * so the fields are built either way, and building them must work even when the condition is
 * false.
 */
const when = (holds: boolean, ...fields: ConditionField[]) => (holds ? fields : []);

export const contractKinds = {
  permanent: 'Tempo indeterminato',
  fixed_term: 'Tempo determinato',
  apprenticeship: 'Apprendistato',
  intermittent: 'A chiamata / intermittente',
};

/** Each has its own rules for internships. */
export const internshipRegions = [
  'Abruzzo',
  'Basilicata',
  'Calabria',
  'Campania',
  'Emilia-Romagna',
  'Friuli-Venezia Giulia',
  'Lazio',
  'Liguria',
  'Lombardia',
  'Marche',
  'Molise',
  'Piemonte',
  'Puglia',
  'Sardegna',
  'Sicilia',
  'Toscana',
  'Umbria',
  'Valle d’Aosta',
  'Veneto',
  'Provincia autonoma di Trento',
  'Provincia autonoma di Bolzano',
];

/**
 * Shared by contracts and internships. The limit is inclusive: 60 passes and 60.5 does not.
 */
const weeklyHours = number('weekly_hours', 'Ore settimanali', 60);

function flashFields({ arrangement }: JobConditions, actorType: unknown): ConditionField[] {
  // The choices depend on the actor, but the questions below depend on the arrangement already
  // chosen. An arrangement that this actor is not offered still brings its own questions, and
  // validation faults the choice itself.
  const offered = arrangementsForActor(actorType).map(({ id, label }) => [id, label]);
  return [
    select('arrangement', 'Rapporto previsto', Object.fromEntries(offered)),
    ...when(
      arrangement === 'libretto_famiglia',
      select('family_activity', 'Attività per la famiglia', {
        domestic: 'Piccoli lavori domestici',
        care: 'Assistenza domiciliare',
        teaching: 'Insegnamento privato supplementare',
      }),
      declaration(
        'private_use',
        'Pubblico come privato, fuori da attività professionali o d’impresa',
      ),
    ),
    ...when(
      arrangement === 'libretto_famiglia' || arrangement === 'presto',
      declaration(
        'eligibility_reviewed',
        'Ho verificato con INPS o il consulente requisiti, esclusioni, limiti e compensi applicabili',
      ),
    ),
    ...when(
      arrangement === 'autonomous_occasional',
      declaration(
        'autonomy_confirmed',
        'L’incarico è realmente autonomo e occasionale, senza vincolo di subordinazione',
      ),
      declaration(
        'receipt_acknowledged',
        'Confermo che il prestatore rilascerà la ricevuta prevista al pagamento',
      ),
    ),
    ...when(
      arrangement === 'professional_invoice',
      declaration(
        'professional_requirements_confirmed',
        'Richiederò partita IVA ed eventuali abilitazioni necessarie per questo intervento',
      ),
    ),
    declaration('activation_acknowledged', arrangementDeclaration(arrangement)),
  ];
}

function contractFields(conditions: JobConditions, isFlash: boolean): ConditionField[] {
  const { contract_kind: kind, contract_term: term } = conditions;
  // Taken from `contractKinds` so that Flash, which offers just these two, uses the same keys and
  // labels.
  const { fixed_term, intermittent } = contractKinds;
  const onCall = kind === 'intermittent';
  // For on-call work the term decides, otherwise the kind does. `intermittent` with the term
  // `fixed_term` gives true, and with `permanent` false. A term left over from an earlier choice
  // has no effect once the kind is no longer `intermittent`. Flash skips the end date even when
  // this is true.
  const ends = (onCall ? term : kind) === 'fixed_term';
  return [
    select(
      'contract_kind',
      'Tipo di contratto',
      isFlash ? { fixed_term, intermittent } : contractKinds,
    ),
    ...when(
      onCall,
      select('contract_term', 'Durata del contratto a chiamata', {
        permanent: 'A tempo indeterminato',
        fixed_term: 'A tempo determinato',
      }),
      select('on_call', 'Disponibilità alla chiamata', {
        with_obligation: 'Con obbligo di risposta e indennità di disponibilità',
        without_obligation: 'Senza obbligo di risposta',
      }),
      textarea('call_schedule', 'Organizzazione delle chiamate', 800),
    ),
    ...when(
      !onCall,
      select('working_time', 'Orario di lavoro', {
        full_time: 'Tempo pieno',
        part_time: 'Tempo parziale',
      }),
      weeklyHours,
    ),
    ...when(ends && !isFlash, date('end_date', 'Data di fine contratto')),
    ...when(
      kind === 'apprenticeship',
      select('apprenticeship_kind', 'Percorso di apprendistato', {
        qualification: 'Qualifica e diploma',
        professional: 'Professionalizzante',
        higher_education: 'Alta formazione e ricerca',
      }),
      number('training_months', 'Durata della formazione (mesi)', 120),
    ),
    optional(text('probation', 'Periodo di prova proposto', 200)),
  ];
}

/**
 * The deadline is asked for whatever the engagement, but may stay empty when it is `ongoing`. A
 * date that is given anyway is still checked against the start.
 */
const professionalFields = ({ engagement }: JobConditions): ConditionField[] => [
  select('engagement', 'Tipo di incarico', {
    project: 'Progetto',
    consulting: 'Consulenza',
    ongoing: 'Collaborazione continuativa',
  }),
  textarea('deliverables', 'Attività e risultati attesi', 2000),
  { ...date('end_date', 'Scadenza dell’incarico'), required: engagement !== 'ongoing' },
  text('estimated_commitment', 'Impegno stimato', 200),
  select('workplace_mode', 'Modalità di svolgimento', {
    onsite: 'In presenza',
    remote: 'Da remoto',
    hybrid: 'Ibrida',
  }),
  textarea('payment_terms', 'Tempi e modalità di pagamento', 800),
  optional(textarea('milestones', 'Acconti o pagamenti per fasi', 800)),
  select('expenses', 'Spese e rimborsi', {
    included: 'Inclusi nel compenso',
    separate: 'Rimborsati separatamente',
    none: 'Nessun rimborso previsto',
  }),
  optional(
    text('professional_register', 'Albo o abilitazione richiesta (non il numero personale)', 200),
  ),
  declaration(
    'vat_required',
    'L’incarico è rivolto a freelance o liberi professionisti con partita IVA',
  ),
];

/**
 * A constant, because no answer changes which questions an internship has. Each region's name is
 * both value and label, so respelling one makes answers stored with the old spelling invalid.
 */
const internshipFields: readonly ConditionField[] = [
  select('internship_kind', 'Tipo di tirocinio', {
    curricular: 'Curriculare',
    extracurricular: 'Extracurriculare',
  }),
  date('end_date', 'Data di fine tirocinio'),
  weeklyHours,
  select(
    'region',
    'Regione / Provincia autonoma della disciplina applicata',
    Object.fromEntries(internshipRegions.map((name) => [name, name])),
  ),
  textarea('learning_goals', 'Obiettivi e attività formative', 2000),
  text('promoter', 'Soggetto promotore previsto', 200),
  select('tutor_status', 'Tutor del promotore e dell’ospitante', {
    appointed: 'Già individuati',
    before_activation: 'Da individuare prima dell’attivazione',
  }),
  optional(text('reimbursements', 'Rimborsi e benefit', 400)),
  optional(
    select('hiring_prospect', 'Possibilità di inserimento successivo', {
      not_planned: 'Non prevista',
      to_evaluate: 'Da valutare, senza garanzia di assunzione',
    }),
  ),
  declaration(
    'rules_reviewed',
    'Ho verificato con il promotore durata, indennità e disciplina applicabile',
  ),
];

/** What a path asks for, given the answers so far. The actor only narrows the arrangements. */
export function conditionFields(
  path: unknown,
  conditions?: JobConditions | null,
  actorType?: unknown,
): readonly ConditionField[] {
  const values = conditions ?? {};
  switch (path) {
    case 'flash':
      // The contract questions follow those of the arrangement, and validation collects its
      // messages in this order.
      return [
        ...flashFields(values, actorType),
        ...when(values.arrangement === 'subordinate', ...contractFields(values, true)),
      ];
    case 'contratto':
      return contractFields(values, false);
    case 'freelance':
      return professionalFields(values);
    case 'stage':
      return internshipFields;
    default:
      // An unknown path asks nothing, which does not mean that nothing is wrong:
      // `validateJobConditions` turns away a job without a path before it asks for fields.
      return [];
  }
}
