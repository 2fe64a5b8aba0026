/** The legal forms of a Flash job. `declaration` is what its author must tick. */
export const flashArrangements = [
  {
    id: 'autonomous_occasional',
    label: 'Lavoro autonomo occasionale',
    note: 'Incarico autonomo, reale e sporadico.',
    declaration:
      'Confermo che verificherò e completerò gli adempimenti applicabili a questo incarico',
  },
  {
    id: 'libretto_famiglia',
    label: 'Libretto Famiglia (INPS)',
    note: 'Per privati e attività familiari ammesse.',
    declaration:
      'Confermo che registrerò la prestazione tramite Libretto Famiglia sul portale INPS',
  },
  {
    id: 'presto',
    label: 'Prestazione occasionale (PrestO INPS)',
    note: 'Prestazione occasionale utilizzata da un’azienda.',
    declaration:
      'Confermo che attiverò e comunicherò la prestazione tramite PrestO INPS prima dell’inizio',
  },
  {
    id: 'subordinate',
    label: 'Contratto da dipendente per il Flash',
    note: 'Turno breve organizzato come lavoro dipendente.',
    declaration:
      'Confermo che il rapporto da dipendente sarà regolarmente attivato prima dell’inizio',
  },
  {
    id: 'professional_invoice',
    label: 'Professionista con fattura',
    note: 'Professionista o impresa con fattura e requisiti necessari.',
    declaration:
      'Confermo che incaricherò un professionista o un’impresa idonea che emetterà fattura',
  },
] as const;

/**
 * Derived from the list, whose `as const` keeps each id a literal, so a new form extends the type
 * by itself.
 */
export type ArrangementId = (typeof flashArrangements)[number]['id'];

/**
 * The cast is needed because `Object.fromEntries` forgets which keys it was given; it holds since
 * every id comes from the same list.
 */
export const arrangementNotes = Object.fromEntries(
  flashArrangements.map(({ id, note }) => [id, note]),
) as Readonly<Record<ArrangementId, string>>;

/**
 * Takes any value, so a draft's unchecked field can be passed. 'presto' gives its own declaration;
 * undefined or an id that is not listed gets the general sentence.
 */
export const arrangementDeclaration = (arrangement: unknown): string =>
  flashArrangements.find(({ id }) => id === arrangement)?.declaration ??
  'Confermo che completerò gli adempimenti previsti per il rapporto selezionato';

/**
 * The two actors share only 'professional_invoice'. The order here has no effect, as
 * `arrangementsForActor` filters the full list and keeps that list's order. An actor type without
 * an entry is not restricted either: the lookup gives undefined, which falls back to true. An
 * empty list would be needed to offer nothing.
 */
const offered = new Map<unknown, readonly ArrangementId[]>([
  ['company', ['presto', 'subordinate', 'professional_invoice']],
  ['worker', ['autonomous_occasional', 'libretto_famiglia', 'professional_invoice']],
]);

/** Without an actor all five: a published job is read whoever wrote it. */
export const arrangementsForActor = (actorType?: unknown) =>
  flashArrangements.filter(({ id }) => offered.get(actorType)?.includes(id) ?? true);
