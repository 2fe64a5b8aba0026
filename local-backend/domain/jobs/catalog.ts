/*
 * Reads collective agreements, their levels and the links that companies have declared, and turns
 * the stored 0 and 1 into booleans. Levels and links come back unfiltered, with flags that say
 * whether they are valid, verified or changed. Choosing among them is left to callers such as
 * `requireCcnlBinding`, which refuses a job when a flag is wrong.
 */
import {
  type CcnlLevelRow,
  isVerifiedLevelStatus,
} from '#features/jobs/announcement/ccnl.records.ts';
import type { Database } from '../../core/database.ts';

interface Validity {
  valid_from: string;
  valid_to: string | null;
}

export interface AgreementRow extends Validity {
  id: string;
  catalog_key: string;
  cnel_code: string | null;
  name: string;
  short_name: string | null;
  agreement_family: string;
  scope_description: string | null;
  status: string;
  is_primary_selectable: number;
  default_weekly_hours: number | null;
  source_dataset: string;
  source_url: string | null;
  source_updated_at: string | null;
  record_version: number;
}

/**
 * `catalog_changed` is no column of the link: `companyLinks` computes it in its query.
 */
interface LinkRow {
  id: string;
  company_id: string;
  collective_agreement_id: string;
  status: 'declared' | 'verified' | 'removed' | 'suspended';
  is_primary: number;
  is_public: number;
  application_scope: string;
  company_agreement_present: number;
  company_agreement_note: string;
  catalog_changed: number;
  record_version: number;
}

/**
 * Both ends are included, and a null end stays open because the day is then compared with itself.
 * The comparison is between strings, so the day must be a bare YYYY-MM-DD: a full timestamp on the
 * last valid day would sort after it and fail.
 */
export const isValidOn = (day: string, { valid_from, valid_to }: Validity) =>
  valid_from <= day && day <= (valid_to ?? day);

export const agreementRecord = (row: AgreementRow) => ({
  ...row,
  is_primary_selectable: row.is_primary_selectable === 1,
});

export function findAgreement(db: Database, id: string) {
  const row = db.get<AgreementRow>('SELECT * FROM ccnl_agreement WHERE id = ?', id);
  return row && agreementRecord(row);
}

/** All levels of an agreement, the best paid first, each saying whether it is valid on that day. */
export function agreementLevels(db: Database, agreementId: string, day: string) {
  // SQLite sorts NULL lowest, so levels without a monthly minimum come last, even if they have an
  // annual or hourly one.
  const rows = db.all<CcnlLevelRow & Validity & { collective_agreement_id: string }>(
    `SELECT * FROM ccnl_level WHERE collective_agreement_id = ?
     ORDER BY minimum_monthly_gross DESC, level_code, valid_from`,
    agreementId,
  );
  // One minimum of any period is enough for verified data; null and 0 both count as absent.
  return rows.map((row) => ({
    ...row,
    verified_economic_data:
      isVerifiedLevelStatus(row.verification_status) &&
      Boolean(row.minimum_monthly_gross || row.minimum_annual_gross || row.minimum_hourly_gross),
    effective_on_requested_date: isValidOn(day, row),
  }));
}

/** What a company has declared, removed links too; the principal agreement first. */
export function companyLinks(db: Database, companyId: string) {
  // A link made at agreement version 3 has changed once the agreement is at 4, and a job can no
  // longer be bound to it.
  const rows = db.all<LinkRow>(
    `SELECT l.*, l.agreement_version <> a.record_version AS catalog_changed
     FROM ccnl_company_link l JOIN ccnl_agreement a ON a.id = l.collective_agreement_id
     WHERE l.company_id = ? ORDER BY l.is_primary DESC, l.created_at, l.id`,
    companyId,
  );
  return rows.map((row) => ({
    ...row,
    is_primary: row.is_primary === 1,
    is_public: row.is_public === 1,
    company_agreement_present: row.company_agreement_present === 1,
    catalog_changed: row.catalog_changed === 1,
  }));
}

/**
 * No link at all gives false, like one that is removed or suspended.
 */
export const isAppliedLink = (link: { status: string } | undefined) =>
  link?.status === 'declared' || link?.status === 'verified';
