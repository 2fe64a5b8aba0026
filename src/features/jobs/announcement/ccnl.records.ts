import {
  anything,
  type Checked,
  finite,
  flag,
  having,
  integer,
  list,
  mapOf,
  maybe,
  oneOf,
  optional,
  text,
  wholeList,
} from '#core/data/exact.ts';

/* The catalogue of national collective agreements (CCNL), with the minimum pay of their levels. */

const words = maybe(text());
const amount = maybe(finite);
/** Nothing without it can be published, though it can be shown. */
const version = maybe(integer(1));

/** A company's declaration that it applies an agreement. */
const companyLink = having({
  company_id: words,
  collective_agreement_id: words,
  status: words,
  /** The agreement changed after the company confirmed it. */
  catalog_changed: maybe(flag),
  record_version: version,
});

const agreementRow = having({
  id: text(1),
  cnel_code: words,
  name: words,
  short_name: words,
  agreement_family: words,
  scope_description: words,
  status: words,
  is_primary_selectable: maybe(flag),
  source_url: words,
  default_weekly_hours: amount,
  record_version: version,
  company_link: maybe(companyLink),
});
export type CcnlAgreementRow = Checked<typeof agreementRow>;

const levelRow = having({
  id: text(1),
  collective_agreement_id: words,
  level_code: words,
  level_name: words,
  role_summary: words,
  minimum_monthly_gross: amount,
  minimum_annual_gross: amount,
  minimum_hourly_gross: amount,
  monthly_payments: amount,
  weekly_hours: amount,
  verification_status: words,
  verified_economic_data: maybe(flag),
  effective_on_requested_date: maybe(flag),
  record_version: version,
});
export type CcnlLevelRow = Checked<typeof levelRow>;

export const ccnlCatalogPage = having({
  ok: oneOf(true),
  agreements: wholeList(agreementRow),
  has_more: flag,
  next_cursor: optional(anything),
  levels_by_agreement: maybe(mapOf(list(levelRow))),
  company_configuration_available: maybe(flag),
  empty_reason: words,
  catalog_stats: maybe(having({ search_matches_all_dates: amount })),
});
export type CcnlCatalogPage = Checked<typeof ccnlCatalogPage>;

export const isVerifiedLevelStatus = (status: unknown) =>
  status === 'official' || status === 'verified_manual';
