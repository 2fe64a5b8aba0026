/*
 * Gives administrators the counts of agreements and pay levels as they stand today. The conditions
 * are pieces of SQL that build on one another, and `counts` joins them into one select list, so a
 * single query for each table yields all its numbers. A third query groups the agreements by
 * source.
 */
import { exact } from '#core/data/exact.ts';
import {
  cnelCatalogStatus,
  type CnelCatalogStatus as Status,
  cnelSourceKeys,
} from '#features/admin/economics/catalog.records.ts';
import { defineProcedure } from '../../core/procedure.ts';

const nothing = exact({});

/** ?1 is today. */
const isValid = 'valid_from <= ?1 AND ifnull(valid_to, ?1) >= ?1';
const isVerified = "verification_status IN ('official', 'verified_manual')";
/**
 * The brackets around the OR are needed: AND binds more tightly, and without them a level with
 * hourly pay would count even if unverified or expired.
 */
const isUsable = `${isVerified} AND ${isValid} AND (minimum_monthly_gross > 0
  OR minimum_annual_gross > 0 OR minimum_hourly_gross > 0)`;

/**
 * An entry `total: 'true'` becomes `count(*) FILTER (WHERE true) AS "total"`. Names and conditions
 * enter the SQL as they are, so only fixed text belongs here.
 */
const counts = (conditions: Record<string, string>) =>
  Object.entries(conditions)
    .map(([name, condition]) => `count(*) FILTER (WHERE ${condition}) AS "${name}"`)
    .join(', ');

/**
 * One agreement can fall under several of these, so they do not add up to the total. Without a
 * valid_to it is never expired, since a comparison with null does not hold.
 */
const agreementCounts = counts({
  total: 'true',
  current: "source_dataset NOT LIKE '%historical'",
  effective: isValid,
  future: 'valid_from > ?1',
  expired: 'valid_to < ?1',
  primary_selectable: 'is_primary_selectable',
  primary_effective: `is_primary_selectable AND ${isValid}`,
  official: "status = 'official'",
  pending_review: "status = 'pending_review'",
  economic_complete: `id IN (SELECT collective_agreement_id FROM ccnl_level WHERE ${isUsable})`,
});
const levelCounts = counts({
  total: 'true',
  verified: isVerified,
  usable: isUsable,
  pending_review: "verification_status = 'pending_review'",
  superseded: "verification_status = 'superseded'",
});

export default defineProcedure({
  name: 'get_cnel_catalog_admin_status',
  actor: 'admin',
  accepts: nothing,
  check: cnelCatalogStatus,
  handler({ db, now }): Status {
    // Only the date is kept, because it is compared as text with dates such as 2025-02-28.
    const today = now.slice(0, 10);
    const latest = 'max(source_updated_at) AS latest_source_updated_at';
    return {
      ok: true,
      backend: 'supabase',
      mode: 'native_read_only',
      generated_at: now,
      agreements: db.get(`SELECT ${agreementCounts} FROM ccnl_agreement`, today)!,
      levels: db.get(`SELECT ${levelCounts} FROM ccnl_level`, today)!,
      source_datasets: db.all(
        `SELECT iif(source_dataset IN (SELECT value FROM json_each(?)), source_dataset,
           'unclassified') AS dataset, count(*) AS total, ${latest}
         FROM ccnl_agreement GROUP BY dataset`,
        JSON.stringify([...cnelSourceKeys, 'manual_verified']),
      ),
      source: db.get(`SELECT ${latest} FROM ccnl_agreement`)!,
    };
  },
});
