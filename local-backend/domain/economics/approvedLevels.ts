import type { EconomicLevel } from '#features/admin/economics/levels.records.ts';
import type { Database } from '../../core/database.ts';
import { newId } from '../../core/tools.ts';

/** ?1 is the agreement, ?2 the level's code, ?3 and ?4 its first and last day. */
const overlaps = `collective_agreement_id = ?1 AND lower(level_code) = lower(?2)
  AND verification_status <> 'superseded' AND valid_from <> ?3
  AND valid_from <= ifnull(?4, '9') AND ifnull(valid_to, '9') >= ?3`;

/**
 * Puts an approved table into the catalogue, so that one minimum holds for a level on any day.
 * Levels that it does not name stay. No row is deleted, since published jobs refer to them.
 */
export function publishLevels(db: Database, agreementId: string, levels: EconomicLevel[]): void {
  // The earlier period first, or it would take the place of the later one.
  for (const level of levels.toSorted((a, b) => a.valid_from.localeCompare(b.valid_from))) {
    const period = [agreementId, level.level_code, level.valid_from, level.valid_to ?? null];
    db.run(
      `UPDATE ccnl_level SET record_version = record_version + 1,
         valid_to = iif(valid_from < ?3, date(?3, '-1 day'), valid_to),
         verification_status = iif(valid_from < ?3, verification_status, 'superseded')
       WHERE ${overlaps}`,
      ...period,
    );
    const known = db.all<KnownLevel>(
      'SELECT * FROM ccnl_level WHERE collective_agreement_id = ? AND lower(level_code) = lower(?)',
      agreementId,
      level.level_code,
    );
    const columns = { ...unstated, ...level, verification_status: 'verified_manual' };
    const same = known.find(({ valid_from }) => valid_from === level.valid_from);
    if (same) {
      db.update('ccnl_level', same.id, { ...columns, record_version: same.record_version + 1 });
    } else {
      const kept = { collective_agreement_id: agreementId, role_summary: known[0]?.role_summary };
      db.insert('ccnl_level', { id: newId(), ...kept, ...columns });
    }
  }
}

interface KnownLevel {
  id: string;
  role_summary: string | null;
  valid_from: string;
  record_version: number;
}

/** An earlier figure that the table leaves out must not pass for verified. */
const unstated = {
  minimum_monthly_gross: null,
  minimum_annual_gross: null,
  minimum_hourly_gross: null,
  monthly_payments: null,
  weekly_hours: null,
  valid_to: null,
};
