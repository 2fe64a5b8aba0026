/*
 * Converts found workers and companies into a smaller common row for saving, and back into the
 * shape of a search answer. One table of names drives both directions. On the way in, scope,
 * kinds, counts and row limits are checked before anything is kept; on the way out, the counts are
 * taken from the saved rows. The filters' rule states what a saved copy is named by.
 */
import {
  also,
  type Checked,
  distinct,
  exact,
  flag,
  having,
  list,
  maybe,
  oneOf,
  opportunityScope,
  record,
  text,
  uuidString,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { keepOnly, type SavedResults } from '#storage/snapshots/secondary.records.ts';

/** How a saved row is made of a worker and of a company. */
const names = {
  workers: {
    name: 'full_name',
    label: 'professional_label',
    description: 'bio',
    location: 'location',
    avatar_asset_id: 'profile_image_asset_id',
  },
  companies: {
    name: 'name',
    label: 'industry',
    description: 'description',
    location: 'city',
    avatar_asset_id: 'logo_asset_id',
  },
};
type Kind = keyof typeof names;

/**
 * The pattern admits letters, digits, underscore and hyphen only, which is narrower than the reply
 * rule's plain text.
 */
const id = text(1, 120, /^[\w-]+$/);
/**
 * One shape for both kinds, told apart by `context_type`. An id may occur once per list, and it
 * must equal the row's `context_id`.
 */
const savedRows = distinct(
  list(
    also(
      exact({
        id,
        context_type: oneOf('worker', 'company'),
        context_id: id,
        name: text(0, 180),
        alias: text(0, 120),
        label: text(0, 120),
        description: text(0, 700),
        location: text(0, 160),
        avatar_asset_id: maybe(uuidString),
      }),
      (row) => row.id === row.context_id,
    ),
    20,
  ),
  (row) => row.id,
);

function keepRows(kind: Kind, rows: unknown, scope: string) {
  // The table reads as saved name to source name: for a worker `of.label` is `professional_label`,
  // for a company it is `industry`.
  const of = names[kind];
  const made = keepOnly(list(record, 20), rows).map((row) => {
    const isForeign = row.context_type !== (kind === 'workers' ? 'worker' : 'company');
    const isElsewhere = kind === 'workers' && row.opportunity_scope !== scope;
    // A null is no valid saved row, so one row of the wrong kind or scope makes the whole list
    // miss the rule below; it is not quietly skipped.
    if (isForeign || isElsewhere) return null;
    const { id, context_type, context_id, alias } = row;
    return {
      id,
      context_type,
      context_id,
      name: row[of.name],
      alias: alias ?? '',
      label: row[of.label] ?? '',
      description: row[of.description] ?? '',
      location: row[of.location] ?? '',
      avatar_asset_id: row[of.avatar_asset_id] ?? null,
    };
  });
  return keepOnly(savedRows, made);
}

function rowsOf(kind: Kind, rows: unknown, opportunity_scope: unknown): PlainRecord[] {
  return keepOnly(list(record, 20), rows).map((row) => {
    // Turns the table round: a worker saved with the label `Cuoco` gets `professional_label:
    // 'Cuoco'` again.
    const named = Object.entries(names[kind]).map(([to, from]) => [from, row[to]]);
    // The restored names are spread after the saved row and so win over it. The scope is put back
    // from outside because saved rows do not carry one.
    return { ...row, ...(Object.fromEntries(named) as object), opportunity_scope };
  });
}

/**
 * `tab` and `selfKey` are no search terms, but they belong to the name of a copy: results filtered
 * for one set of identities must not be shown to another.
 */
const filters = exact({
  query: text(0, 120),
  category: text(0, 120),
  industry: text(0, 120),
  opportunity_scope: opportunityScope,
  tab: oneOf('workers', 'companies'),
  selfKey: text(0, 5000),
});

/** What the saved results keep of the workers and companies that were found. */
export const savedDirectory: SavedResults<Checked<typeof filters>> = {
  page: 'directory',
  filters,
  keep(data, { opportunity_scope: scope }) {
    // The data must answer the scope that it is about to be saved under.
    keepOnly(oneOf(scope), data.opportunity_scope);
    const workers = keepRows('workers', data.workers, scope);
    const companies = keepRows('companies', data.companies, scope);
    // Makes the actual lengths into rules: with 7 workers kept, only a count of 7 passes the next
    // line.
    const counts = { workers: oneOf(workers.length), companies: oneOf(companies.length) };
    keepOnly(having(counts), data.counts);
    const more = keepOnly(having({ workers: flag, companies: flag }), data.has_more);
    // Picks the two flags by name, so nothing else that came along in `has_more` is saved.
    return {
      workers,
      companies,
      has_more: { workers: more.workers, companies: more.companies },
    };
  },
  answerOf(copy, echo) {
    const workers = rowsOf('workers', copy.workers, echo.opportunity_scope);
    const companies = rowsOf('companies', copy.companies, echo.opportunity_scope);
    const counts = { workers: workers.length, companies: companies.length };
    return { ...echo, workers, companies, counts };
  },
};
