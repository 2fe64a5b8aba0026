/*
 * Sets the shape of a company's public agreements and words their values for display.
 * publicAgreements rests on the rule for one agreement, which rests on the rule for one level, and
 * the exported row types are derived from those rules, so a field changes in both at once. The
 * helpers after them turn amounts, families and dates into text, count the declarations, and
 * decide whether a level's pay is verified and its table shown.
 */
import {
  also,
  anything,
  type Checked,
  distinct,
  finite,
  flag,
  having,
  maybe,
  oneOf,
  optional,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import { formatDate, formatEuro, parseInstant } from '#core/display/format.ts';
import { isVerifiedLevelStatus } from '#features/jobs/announcement/ccnl.records.ts';
import { labelOf } from '../reality/vocabulary.records.ts';

const words = maybe(writtenText);
/** Read through `formatEuroAmount`, which takes texts of digits too. */
const amount = optional(anything);

/**
 * The amounts pass unjudged here and are weighed when shown. collective_agreement_id ties a level
 * to the agreement that carries it.
 */
const level = having({
  id: words,
  level_key: words,
  collective_agreement_id: text(1),
  level_code: words,
  level_name: words,
  role_summary: words,
  verified_economic_data: flag,
  verification_status: words,
  minimum_monthly_gross: amount,
  minimum_annual_gross: amount,
  minimum_hourly_gross: amount,
  monthly_payments: maybe(finite),
  weekly_hours: maybe(finite),
});
export type PublicAgreementLevel = Checked<typeof level>;

/**
 * The mere presence of one of these refuses the row, even when its value is null.
 */
const internalMembers = [
  'verification_reference',
  'agreement_snapshot',
  'verified_by_access_id',
  'company_agreement_note',
  'company_link',
];

/**
 * After the fields come two conditions on the whole row: no internal member, and no level of
 * another agreement. Under `a1`, a single level of `a2` refuses the row; an empty list of levels
 * meets the condition.
 */
const agreement = also(
  having({
    company_id: text(1),
    company_collective_agreement_id: text(1),
    collective_agreement_id: text(1),
    is_primary: flag,
    company_declaration_status: oneOf('declared', 'verified'),
    name: words,
    cnel_code: words,
    agreement_family: words,
    application_scope: words,
    scope_description: words,
    status: words,
    source_updated_at: words,
    source_url: words,
    levels: wholeList(level, 300),
  }),
  (row) =>
    !internalMembers.some((name) => name in row) &&
    row.levels.every((one) => one.collective_agreement_id === row.collective_agreement_id),
);
export type PublicCollectiveAgreement = Checked<typeof agreement>;

/** The collective agreements that a company says it applies. */
export const publicAgreements = also(
  distinct(wholeList(agreement, 200), (row) => row.collective_agreement_id),
  (rows) =>
    rows.filter((row) => row.is_primary).length <= 1 &&
    rows.reduce((sum, row) => sum + row.levels.length, 0) <= 1000,
);

/**
 * Two rows of which one is `verified` give 2, 1 and true; no rows give 0, 0 and false. has_active
 * asks only whether there are rows, whatever their status.
 */
export const summarizeAgreements = (rows: readonly { company_declaration_status: string }[]) => ({
  configured_count: rows.length,
  verified_count: rows.filter((row) => row.company_declaration_status === 'verified').length,
  has_active: rows.length > 0,
});
export type CollectiveAgreementSummary = ReturnType<typeof summarizeAgreements>;

/**
 * Number('') is 0, so a blank text must be turned away before the conversion. 'abc' becomes NaN
 * and fails as not finite, -5 fails the last test, and '1200.5' gives 1200.5.
 */
function amountOf(value: unknown): number | null {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumeric && Number.isFinite(Number(value)) && Number(value) >= 0 ? Number(value) : null;
}

/**
 * Compared with null and not by truthiness, so that 0 is still formatted.
 */
export function formatEuroAmount(value: unknown): string | null {
  const euros = amountOf(value);
  return euros === null ? null : formatEuro(euros);
}

type Pay = Partial<
  Record<
    | 'verified_economic_data'
    | 'verification_status'
    | `minimum_${'monthly' | 'annual' | 'hourly'}_gross`,
    unknown
  >
>;

/**
 * A boolean flag settles it, whatever the status and the amounts say. Without one, the status must
 * be verified and at least one minimum above zero: `some` tests the number that amountOf returns,
 * so 0 counts as little as null. With a verified status, '1500' alone is enough.
 */
export function hasVerifiedEconomicData(pay: Pay): boolean {
  if (typeof pay.verified_economic_data === 'boolean') return pay.verified_economic_data;
  const minimums = [pay.minimum_monthly_gross, pay.minimum_annual_gross, pay.minimum_hourly_gross];
  return isVerifiedLevelStatus(pay.verification_status) && minimums.some(amountOf);
}

const familyLabels = {
  national_collective: 'Contratto collettivo nazionale',
  public_integrative: 'Contratto integrativo pubblico',
  government_social_partners: 'Accordo Governo-Parti Sociali',
  framework: 'Contratto quadro',
  interconfederal: 'Accordo interconfederale',
  solidarity: 'Contratto di solidarietà',
};

export const agreementFamilyLabel = (family: unknown) =>
  labelOf(familyLabels, family, 'Accordo collettivo');

export const formatAgreementSourceDate = (date: string | null | undefined) =>
  parseInstant(date) && formatDate(date);

/** Only national agreements of the public catalogue carry pay tables. */
export const showsLevels = (row: PublicCollectiveAgreement) =>
  Boolean(row.cnel_code) && (row.is_primary || row.agreement_family === 'national_collective');
