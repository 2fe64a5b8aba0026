/*
 * Checks whether a job names the collective agreement and pay level that its employment regime
 * calls for, and supplies the text that explains why none applies. Validation stops at the first
 * fault and returns it under the key of the form field to correct; an empty object means nothing
 * is missing. The level is examined last, once regime, actor and agreement are settled.
 */
import {
  type CcnlLevelRow,
  isVerifiedLevelStatus,
} from '#features/jobs/announcement/ccnl.records.ts';
import type { FieldErrors } from './conditions.records.ts';

interface CcnlSelection {
  actorType: unknown;
  employmentRegime: unknown;
  collectiveAgreementId?: string | null;
  levelId?: string | null;
  nonApplicabilityReason?: string | null;
  level?: Partial<CcnlLevelRow> | null;
}

function levelError({ levelId, level }: CcnlSelection): string | null {
  if (!levelId) return 'Seleziona il livello di inquadramento';
  if (!level) return 'Il livello CCNL selezionato non è disponibile';
  // An explicit false is refused here, while a row without this flag goes on to the status check.
  if (level.verified_economic_data === false)
    return 'Il livello non contiene dati economici verificati';
  if (!isVerifiedLevelStatus(level.verification_status)) {
    return 'Il livello CCNL deve essere verificato prima della pubblicazione';
  }
  // One non-zero minimum is enough, whichever its period. Zero counts as missing, so a monthly 0
  // with no other figure is refused.
  return level.minimum_monthly_gross || level.minimum_annual_gross || level.minimum_hourly_gross
    ? null
    : 'Il livello CCNL non contiene ancora un minimo retributivo verificato';
}

/** The first thing that is missing. Pay below the minimum is not refused: the job says so to readers. */
export function validateCcnlSelection(selection: CcnlSelection): FieldErrors {
  const { actorType, employmentRegime, collectiveAgreementId, nonApplicabilityReason } = selection;
  if (!employmentRegime) return { employment_regime: 'Seleziona il tipo di rapporto' };
  if (employmentRegime === 'other' && !nonApplicabilityReason?.trim()) {
    return { ccnl_not_applicable_reason: 'Spiega perché il CCNL non si applica' };
  }
  // Other regimes end here: agreement and level are neither required nor checked for them.
  if (employmentRegime !== 'subordinate') return {};
  if (actorType !== 'company') {
    return { arrangement: 'Un rapporto subordinato deve essere pubblicato da un profilo azienda' };
  }
  if (!collectiveAgreementId) return { collective_agreement_id: 'Seleziona il CCNL applicato' };
  const error = levelError(selection);
  return error ? { collective_agreement_level_id: error } : {};
}

const usualReasons = new Map<unknown, string>([
  ['freelance', 'Incarico autonomo con partita IVA.'],
  ['internship', 'Tirocinio con disciplina e indennità proprie.'],
  ['occasional', 'Prestazione occasionale secondo il rapporto scelto nelle condizioni.'],
]);

export function ccnlNotApplicableReason(job: {
  employment_regime?: unknown;
  ccnl_not_applicable_reason?: string | null;
}): string | undefined {
  if (job.employment_regime === 'subordinate') return undefined;
  // A blank reason falls back to the usual text. `other` has no such text, so the result is then
  // undefined.
  return job.ccnl_not_applicable_reason?.trim() || usualReasons.get(job.employment_regime);
}
