/*
 * Turns the states of a reality card and the platform's evidence into Italian labels, and declares
 * the payload that the card's view receives. The label functions take unknown values and share one
 * fallback, so a missing or new code reads "Non disponibile" and does not reach the page raw.
 */
import type { Tone } from '#core/display/tone.ts';
import type { CompanyRealityCard } from './realityCard.records.ts';
import { labelOf } from './vocabulary.records.ts';

/** Blocks that stand inside one another can all be meant by it: only the outermost carries it. */
export const realityAnchor = 'company-reality-profile-entry';

/** What the platform knows by itself, beside what the company declares. */
export interface RealityEvidence {
  company_identity?: string;
  verified_work_history?: string;
  professional_references?: { verified_count?: number | null };
  public_projects?: { count?: number | null };
  opportunity_transparency?: Partial<
    Record<'work_mode' | 'contract' | 'compensation' | 'location', string>
  >;
}

/**
 * The card can be absent or null, so a reader tests it as well as available.
 */
export interface RealityCardPayload {
  available: boolean;
  card?: CompanyRealityCard | null;
  evidence?: RealityEvidence;
}

export const unavailable = 'Non disponibile';

/**
 * The order of the tests decides: publication status comes before visibility, and the stricter
 * audience before the wider one. A published card for connections in a private section therefore
 * reads "Solo azienda".
 */
export function publicationLabel(
  card: CompanyRealityCard,
  sectionVisibility?: string,
): { label: string; tone: Tone } {
  if (card.publication_status === 'paused') return { label: 'In pausa', tone: 'amber' };
  if (card.publication_status === 'draft') {
    // Version 0 means that nothing has been saved yet, so such a draft is still to be set up.
    return { label: card.record_version > 0 ? 'Bozza' : 'Da configurare', tone: 'grey' };
  }
  if (card.visibility === 'private' || sectionVisibility === 'private') {
    return { label: 'Solo azienda', tone: 'amber' };
  }
  if (card.visibility === 'connections' || sectionVisibility === 'followers') {
    return { label: 'Per i collegamenti', tone: 'sky' };
  }
  return { label: 'Pubblicata', tone: 'green' };
}

export const realitySources = {
  declared: "Dichiarato dall'azienda",
  verified: 'Verificato',
  derived: 'Dato osservato',
  evidence: 'Fonti della piattaforma',
};
/**
 * Derived from the texts, so a new source cannot be used without its wording.
 */
export type RealitySource = keyof typeof realitySources;

const transparencyTexts = {
  complete: 'Presente in tutte le opportunità osservate',
  partial: 'Presente solo in parte',
  not_declared: 'Non indicato nelle opportunità osservate',
  no_data: 'Nessuna opportunità pubblica da confrontare',
};
export const transparencyLabel = (state: unknown) => labelOf(transparencyTexts, state, unavailable);

const workHistories = {
  none: 'Nessuno registrato',
  limited: 'Cronologia iniziale',
  established: 'Cronologia consolidata',
  extensive: 'Cronologia ampia',
};
export const workHistoryLabel = (code: unknown) => labelOf(workHistories, code, unavailable);

const identities = { verified: 'Verificata', self_declared: 'Non verificata' };
export const identityLabel = (code: unknown) => labelOf(identities, code, unavailable);
