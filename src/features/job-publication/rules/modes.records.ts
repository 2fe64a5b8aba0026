/*
 * Defines the publication modes and employment regimes and works out which of them a job belongs
 * to. `jobWorkPath` reads the path from scope and contract type; `regimeOfConditions` then derives
 * the regime from that path and, for Flash, from the chosen arrangement. Validation relies on
 * both: the path selects the questions, and the regime stored on the job must equal the derived
 * one.
 */
import { entryOf } from './values.records.ts';

/** The four kinds of announcement that the form offers, with what choosing one sets. */
export const publicationModes = [
  {
    id: 'flash',
    label: 'Flash',
    description: 'Lavoro rapido, turno o supporto immediato.',
    opportunity_scope: 'flash',
    contract_type: 'flash',
    urgency: 'alta',
  },
  {
    id: 'contratto',
    label: 'Carriera',
    description: 'Collaborazione continuativa o ruolo strutturato.',
    opportunity_scope: 'career',
    contract_type: 'contratto',
    urgency: 'media',
  },
  {
    id: 'freelance',
    label: 'Professionisti',
    description: 'Progetto, consulenza o incarico autonomo con partita IVA.',
    opportunity_scope: 'career',
    contract_type: 'freelance',
    urgency: 'media',
  },
  {
    id: 'stage',
    label: 'Stage',
    description: 'Percorso formativo, tirocinio o primo inserimento.',
    opportunity_scope: 'career',
    contract_type: 'stage',
    urgency: 'bassa',
  },
] as const;

/**
 * Derived from the list above, so adding a mode there extends both types, and the compiler then
 * asks for its regime in `regimeByPath`.
 */
export type PublicationMode = (typeof publicationModes)[number];
export type JobWorkPath = PublicationMode['id'];

export const findPublicationMode = (id: unknown): PublicationMode | undefined =>
  publicationModes.find((mode) => mode.id === id);

/** What a job declares. Which keys it has depends on its path and on the values themselves. */
export type JobConditions = Readonly<Record<string, unknown>>;

/** As much of a job, stored or being typed, as says which conditions apply. */
export interface ConditionedJob {
  opportunity_scope?: unknown;
  contract_type?: unknown;
  conditions?: unknown;
}

export function jobWorkPath(job: ConditionedJob | null | undefined): JobWorkPath | null {
  // For Flash the scope decides alone, whatever the contract type says; validation reports a
  // mismatch separately.
  if (job?.opportunity_scope === 'flash') return 'flash';
  const mode = findPublicationMode(job?.contract_type);
  // Scope and type must agree: `contratto` with the scope `career` gives `contratto`, while the
  // type `flash` with the scope `career` gives null. An unknown type gives null as well.
  return mode && mode.opportunity_scope === job?.opportunity_scope ? mode.id : null;
}

export const employmentRegimes = [
  {
    id: 'subordinate',
    label: 'Lavoro subordinato',
    explanation: 'Contratto da dipendente: CCNL e livello sono obbligatori.',
  },
  {
    id: 'freelance',
    label: 'Freelance o libero professionista',
    explanation:
      'Incarico autonomo con partita IVA: si indicano compenso e condizioni, senza CCNL.',
  },
  {
    id: 'internship',
    label: 'Stage o tirocinio',
    explanation: 'Si applicano indennità e regole regionali, non un livello CCNL ordinario.',
  },
  {
    id: 'occasional',
    label: 'Prestazione occasionale',
    explanation: 'Rapporto occasionale nei limiti previsti; il compenso resta sempre visibile.',
  },
] as const;

export type EmploymentRegime = (typeof employmentRegimes)[number]['id'];

/**
 * The regime of each path before any answer is considered; an arrangement can change it for Flash
 * alone.
 */
const regimeByPath: Record<JobWorkPath, EmploymentRegime> = {
  flash: 'occasional',
  contratto: 'subordinate',
  freelance: 'freelance',
  stage: 'internship',
};

/** What a newly chosen mode starts with. */
export const regimeOfMode = (mode: unknown): EmploymentRegime =>
  entryOf(regimeByPath, mode) ?? 'subordinate';

/** The regime that a job must carry. */
export function regimeOfConditions(
  path: unknown,
  conditions?: JobConditions | null,
): EmploymentRegime | '' {
  // Two Flash arrangements leave the occasional regime: an employee contract and a professional's
  // invoice. Others, such as `presto`, fall through to `occasional`.
  if (path === 'flash' && conditions?.arrangement === 'subordinate') return 'subordinate';
  if (path === 'flash' && conditions?.arrangement === 'professional_invoice') return 'freelance';
  // An unknown path gives an empty string, unlike `regimeOfMode`, which falls back to
  // `subordinate` so that a new form has a regime to start with.
  return entryOf(regimeByPath, path) ?? '';
}
