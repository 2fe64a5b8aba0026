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
} from '#core/data/exact.ts';

/* The catalogue of national collective agreements (CCNL), with the minimum pay of their levels. */

const words = maybe(text());
const amount = maybe(finite);

/** A company's declaration that it applies an agreement. */
const companyLink = having({
  company_id: text(1),
  collective_agreement_id: text(1),
  status: text(),
  /** The agreement changed after the company confirmed it. */
  catalog_changed: maybe(flag),
  record_version: integer(1),
});

const agreementRow = having({
  id: text(1),
  cnel_code: words,
  name: text(),
  short_name: words,
  agreement_family: words,
  scope_description: words,
  status: text(),
  is_primary_selectable: flag,
  source_url: words,
  default_weekly_hours: amount,
  record_version: integer(1),
  company_link: maybe(companyLink),
});
export type CcnlAgreementRow = Checked<typeof agreementRow>;

const levelRow = having({
  id: text(1),
  collective_agreement_id: text(1),
  level_code: text(),
  level_name: text(),
  role_summary: words,
  minimum_monthly_gross: amount,
  minimum_annual_gross: amount,
  minimum_hourly_gross: amount,
  monthly_payments: amount,
  weekly_hours: amount,
  verification_status: words,
  verified_economic_data: maybe(flag),
  effective_on_requested_date: maybe(flag),
  record_version: integer(1),
});
export type CcnlLevelRow = Checked<typeof levelRow>;

export const ccnlCatalogPage = having({
  ok: oneOf(true),
  agreements: list(agreementRow),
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
