/*
 * Answers a search of the collective agreements with one page, optionally with their levels and
 * the links of a company. The whole catalogue is read and narrowed in steps: matches, then what is
 * valid on the day, then what lies behind the cursor, then the page. The intermediate lists are
 * kept apart because the reason for an empty answer and the count of matches need them.
 */
import { also, type Checked, exact, flag, integer, maybe, text } from '#core/data/exact.ts';
import { finderOf } from '#core/data/plain.ts';
import { isIsoDate } from '#features/job-publication/rules/values.records.ts';
import { ccnlCatalogPage } from '#features/jobs/announcement/ccnl.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingContext } from '../../domain/contexts.ts';
import {
  agreementLevels,
  agreementRecord,
  type AgreementRow,
  companyLinks,
  isAppliedLink,
  isValidOn,
} from '../../domain/jobs/catalog.ts';

/**
 * An empty string passes the check and then counts as no filter, just like a missing one.
 */
const words = maybe(text(0, 200));
const query = exact({
  search: words,
  collective_agreement_id: words,
  catalog_key: words,
  cnel_code: words,
  agreement_family: words,
  include_levels: maybe(flag),
  current_only: maybe(flag),
  include_non_primary: maybe(flag),
  effective_date: maybe(also(text(), isIsoDate)),
  limit: maybe(integer(1, 200)),
  cursor: maybe(exact({ name: text(), id: text(1) })),
  company_only: maybe(flag),
  company_id: maybe(text(1, 120)),
});

/**
 * Without an id the row is compared with itself, which holds. Agreements that are not primary stay
 * out unless they are asked for, or one is named by id or catalog key; a cnel_code alone does not
 * bring them in.
 */
function matches(row: AgreementRow, asked: Checked<typeof query>): boolean {
  const namesOne = asked.collective_agreement_id || asked.catalog_key;
  return (
    row.id === (asked.collective_agreement_id || row.id) &&
    (['catalog_key', 'cnel_code', 'agreement_family'] as const).every(
      (name) => !asked[name] || asked[name] === row[name],
    ) &&
    Boolean(row.is_primary_selectable || asked.include_non_primary || namesOne)
  );
}

export default defineProcedure({
  name: 'get_collective_agreement_catalog',
  actor: 'account',
  accepts: query,
  check: ccnlCatalogPage,
  handler({ db, now, account, payload }) {
    const { company_id, company_only, current_only, cursor } = payload;
    // Without a company there are no links, and the answer would be empty for no visible reason.
    if (company_only && !company_id) refuse(400, 'company_required');
    // Which agreements a company applies is for its team to read, unless it shows them itself.
    const links = company_id
      ? companyLinks(db, actingContext(db, account.id, 'company', company_id).id)
      : [];
    const linkOf = ({ id }: AgreementRow) =>
      links.find((link) => link.collective_agreement_id === id);
    // Without a date it is the day of the server's moment, cut from the front of its timestamp.
    const day = payload.effective_date ?? now.slice(0, 10);
    const limit = payload.limit ?? 50;

    // Compares name and id as a pair, in the order of the sorting, so agreements of the same name
    // are neither skipped nor repeated between pages. Rows before the cursor are marked rather
    // than left out, because they count among the matches. Without a cursor two empty strings let
    // the list start at the front.
    const catalog = db.all<AgreementRow & { is_behind: number }>(
      'SELECT *, (name, id) > (?, ?) AS is_behind FROM ccnl_agreement ORDER BY name, id',
      cursor?.name ?? '',
      cursor?.id ?? '',
    );
    const finds = finderOf(payload.search ?? '');
    const found = catalog.filter(
      (row) =>
        matches(row, payload) &&
        (!company_only || isAppliedLink(linkOf(row))) &&
        finds(row.name, row.short_name, row.cnel_code, row.scope_description),
    );
    const valid = found.filter((row) => !current_only || isValidOn(day, row));
    // Drops the rows up to the cursor and takes the helper column off the others in one go.
    const rest = valid.flatMap(({ is_behind, ...row }) => (is_behind ? [row] : []));
    const rows = rest.slice(0, limit);
    // Set only if something is left beyond the page: with a limit of 50 and 51 rows it is the
    // 50th, with exactly 50 it is undefined and there is no next cursor.
    const last = rest.length > limit ? rows.at(-1) : undefined;
    // Uses the same day as the agreements. With current_only, levels not in effect on it are left
    // out; otherwise they stay and carry the mark.
    const levelsOf = ({ id }: AgreementRow) =>
      agreementLevels(db, id, day).filter(
        (level) => !current_only || level.effective_on_requested_date,
      );

    // The two reasons exclude each other, as an empty catalogue has no matches. Spreading false
    // adds no member, so an ordinary answer has no empty_reason, nor has a search without matches.
    return {
      ok: true as const,
      company_configuration_available: true,
      agreements: rows.map((row) => ({
        ...agreementRecord(row),
        company_link: linkOf(row) ?? null,
      })),
      has_more: last !== undefined,
      next_cursor: last ? { name: last.name, id: last.id } : null,
      ...(payload.include_levels && {
        levels_by_agreement: Object.fromEntries(rows.map((row) => [row.id, levelsOf(row)])),
      }),
      ...(catalog.length === 0 && { empty_reason: 'catalog_not_imported' }),
      ...(found.length > 0 && valid.length === 0 && { empty_reason: 'matches_not_effective' }),
      catalog_stats: { search_matches_all_dates: found.length },
    };
  },
});
