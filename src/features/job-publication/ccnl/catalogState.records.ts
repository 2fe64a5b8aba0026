/*
 * Decides which catalogue rows may be offered, from which day their minimums count, and which
 * record versions a job is sent with. The date rule and the two row predicates are shared with
 * useCcnlCatalog, so the state it reports can be checked here by the same rules.
 * ccnlSnapshotRevisions compares that state with the form's values at the moment of the call, and
 * either returns the versions or throws.
 */
import { formatDate, formatEuro } from '#core/display/format.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { isIsoDate, parseFiniteNumber } from '#features/job-publication/rules/values.records.ts';
import type { CcnlAgreementRow, CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';

/** What the selector has read for the author's choice. */
export interface CcnlCatalogState {
  date: string | null;
  refreshVersion: number;
  /** Both reads succeeded, and neither is running again. */
  ready: boolean;
  agreement: CcnlAgreementRow | null;
  level: CcnlLevelRow | null;
}

export function isoDateOrNull(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : null;
  return isIsoDate(text) ? text : null;
}

/** A job that began in the past is held to the minimums of today. */
export function ccnlEffectiveDate(startDate: unknown): string | null {
  // ISO days sort as text, so a plain comparison is enough: a start of 2020-01-01 gives today, a
  // later one is kept and null stays null. Today is the UTC day.
  const start = isoDateOrNull(startDate);
  const today = new Date().toISOString().slice(0, 10);
  return start && (start < today ? today : start);
}

export const formatCcnlDate = (date: string | null) => (date ? formatDate(date, 'short') : '');

export function formatCcnlEuro(value: unknown): string | null {
  const amount = parseFiniteNumber(value);
  // Compared with null and not by truthiness, so that an amount of 0 is still formatted.
  return amount === null ? null : formatEuro(amount);
}

/**
 * The strict comparison leaves out a row whose flag is missing or null.
 */
export const isOfferedAgreement = (row: CcnlAgreementRow) =>
  row.status === 'official' && row.is_primary_selectable === true;

export const isOfferedLevel = (row: CcnlLevelRow) =>
  row.verified_economic_data === true && row.effective_on_requested_date === true;

/** Both are mended by reading the catalogue again. */
export const catalogNotices = {
  changed:
    'I dati sono cambiati. Aggiorna il catalogo CCNL e ricontrolla le condizioni prima di pubblicare.',
  stale: 'Verifica il CCNL e il livello dal catalogo aggiornato prima di pubblicare.',
};

interface CcnlValues {
  employment_regime: string;
  collective_agreement_id: string;
  collective_agreement_level_id: string;
}

/** The versions that the author saw, so that the backend refuses a job if one changed since. */
export function ccnlSnapshotRevisions(
  values: CcnlValues,
  scope: ProfileTarget,
  state: CcnlCatalogState | null,
  startDate: string,
  refreshVersion: number,
) {
  // Other regimes carry no agreement, so the state is not looked at and nothing is added.
  if (values.employment_regime !== 'subordinate') return {};
  const { agreement, level } = state ?? {};
  const link = agreement?.company_link;
  // A ready state can still belong to a former start date or to the catalogue before a refresh.
  // The date is worked out anew here, so a past start that was read yesterday no longer matches
  // today.
  const isFresh =
    state?.ready &&
    state.date === ccnlEffectiveDate(startDate) &&
    state.refreshVersion === refreshVersion;
  // The level must also belong to the agreement, as two ids that match one by one could still be a
  // mismatched pair.
  const isChosen =
    agreement?.id === values.collective_agreement_id &&
    level?.id === values.collective_agreement_level_id &&
    level.collective_agreement_id === agreement.id &&
    isOfferedAgreement(agreement) &&
    isOfferedLevel(level);
  // The link must be that of the publishing company. A missing catalog_changed counts as
  // unchanged.
  const isLinked =
    scope.context_type === 'company' &&
    link?.company_id === scope.context_id &&
    link.collective_agreement_id === agreement?.id &&
    (link.status === 'declared' || link.status === 'verified') &&
    !link.catalog_changed;
  const versions = {
    expected_agreement_revision: agreement?.record_version,
    expected_level_revision: level?.record_version,
    expected_company_link_revision: link?.record_version,
  };
  // A missing version, or one of 0, is refused like a stale catalogue.
  if (!isFresh || !isChosen || !isLinked || !Object.values(versions).every(Boolean)) {
    throw new Error(catalogNotices.stale);
  }
  return versions;
}
