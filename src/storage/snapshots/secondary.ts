import {
  also,
  exact,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  optional,
  record,
  type Rule,
  text,
  timestamp,
  uuidString,
} from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import { dayMs } from '#core/data/time.ts';
import { matchesWorkPath } from '#features/jobs/discovery/workPaths.records.ts';
import { validateSkillMatching } from '#features/career/skills/skillMatching.records.ts';
import { provenBy } from './fields.ts';
import {
  canonicalSecondaryFilters,
  invalidSecondary,
  type SecondaryPage,
  secondaryAuthorityProof,
  uniqueById,
} from './secondary.records.ts';

type Proof = ScopeBinding;

/** The last confirmed answer of a page, cut down to what it shows at once. */
export interface SecondarySnapshot extends PlainRecord {
  version: 1;
  kind: 'secondary';
  page: SecondaryPage;
  context_type: string;
  context_id: string;
  filters: PlainRecord;
}

const id = text(1, 120, /^[\w-]+$/);
const opportunity = oneOf('career', 'flash');
const schedule = 'supabase-agenda-schedule-v1';

function read<T>(rule: Rule<T>, value: unknown): T {
  if (!rule(value)) throw invalidSecondary();
  return value;
}

/** How a directory row is made of a worker and of a company. */
const directoryNames = {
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
type Directory = keyof typeof directoryNames;
const typeOf = (kind: Directory) => (kind === 'workers' ? 'worker' : 'company');

const directoryRow = also(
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
);

function directoryRows(kind: Directory, rows: unknown, opportunityScope: unknown) {
  const names = directoryNames[kind];
  const made = read(list(record, 20), rows).map((row) => {
    const isForeign = row.context_type !== typeOf(kind);
    const isElsewhere = kind === 'workers' && row.opportunity_scope !== opportunityScope;
    if (isForeign || isElsewhere) return null;
    const { id, context_type, context_id, alias } = row;
    return {
      id,
      context_type,
      context_id,
      name: row[names.name],
      alias: alias ?? '',
      label: row[names.label] ?? '',
      description: row[names.description] ?? '',
      location: row[names.location] ?? '',
      avatar_asset_id: row[names.avatar_asset_id] ?? null,
    };
  });
  return read(uniqueById(directoryRow, 20), made);
}

const job = having({
  id,
  title: text(0, 240),
  description: maybe(text(0, 3000)),
  location: maybe(text(0, 240)),
  opportunity_scope: opportunity,
  contract_type: maybe(text()),
  revision: optional(integer(0)),
  status: maybe(oneOf('', 'aperta')),
});

function jobRow(value: unknown, opportunityScope: unknown, workPath?: unknown) {
  const found = read(
    also(
      job,
      (one) =>
        (opportunityScope === 'all' || one.opportunity_scope === opportunityScope) &&
        (workPath === undefined || matchesWorkPath(one, workPath)),
    ),
    value,
  );
  const { id, title, description, location, opportunity_scope, contract_type, revision } = found;
  return {
    id,
    title,
    description: description ?? '',
    location: location ?? '',
    opportunity_scope,
    ...(workPath !== undefined && { contract_type }),
    ...(revision !== undefined && { revision }),
  };
}

type Make = (data: PlainRecord, filters: PlainRecord, proof: Proof) => PlainRecord;

const hasMore = (data: PlainRecord) => ({ has_more: read(flag, data.has_more) });

/** The page's own members, from an answer that was already checked to be for this context. */
const makers: Record<SecondaryPage, Make> = {
  agreements: (data) => ({
    items: read(uniqueById(having({ id, title: text(0, 300) }), 20), data.items).map((item) => ({
      id: item.id,
      title: item.title,
    })),
    ...hasMore(data),
  }),

  skills(data, _filters, { scope }) {
    if (scope.role !== 'owner') throw invalidSecondary();
    return { data: validateSkillMatching(data, scope) };
  },

  directory(data, filters) {
    const { opportunity_scope: wanted } = filters;
    read(oneOf(wanted as string), data.opportunity_scope);
    const workers = directoryRows('workers', data.workers, wanted);
    const companies = directoryRows('companies', data.companies, wanted);
    const counts = { workers: oneOf(workers.length), companies: oneOf(companies.length) };
    read(having(counts), data.counts);
    const more = read(having({ workers: flag, companies: flag }), data.has_more);
    return {
      workers,
      companies,
      has_more: { workers: more.workers, companies: more.companies },
    };
  },

  discovery(data, { opportunity_scope: wanted, work_path: path }) {
    read(oneOf(wanted as string), data.opportunity_scope);
    if (path !== undefined) read(oneOf(path as string), data.work_path);
    const items = read(list(record, 20), data.jobs).map((one) => jobRow(one, wanted, path));
    read(uniqueById(having({ id, revision: integer(1) }), 20), items);
    return { items, ...hasMore(data) };
  },

  agenda(data, { start, end }, { scope }) {
    const from = Date.parse(start as string);
    const to = Date.parse(end as string);
    read(oneOf(schedule), data.function_version);
    read(
      also(
        having({ start: timestamp, end: timestamp }),
        (range) => Date.parse(range.start) === from && Date.parse(range.end) === to,
      ),
      data.range,
    );
    const event = also(
      having({
        owner_context_type: oneOf(scope.context_type),
        owner_context_id: oneOf(scope.context_id),
        status: oneOf('active'),
        start_date: timestamp,
        end_date: timestamp,
        all_day: flag,
      }),
      ({ start_date, end_date }) => {
        const [begins, ends] = [Date.parse(start_date), Date.parse(end_date)];
        return ends > begins && begins <= to && ends >= from;
      },
    );
    const events = read(list(event, 500), data.events);
    read(having({ upcoming_events_count: oneOf(events.length) }), data.summary);
    return {
      items: events.map(({ start_date, end_date, all_day }) => ({ start_date, end_date, all_day })),
      ...hasMore(data),
    };
  },

  matches(data, { opportunity_scope: wanted }, { scope }) {
    const owner = scope.context_type === 'worker' ? 'worker_profile_id' : 'job_author_context_id';
    const row = having({
      [owner]: oneOf(scope.context_id),
      opportunity_scope: opportunity,
      expires_at: timestamp,
      job: record,
    }) as Rule<{ opportunity_scope: string; expires_at: string; job: PlainRecord }>;
    const rows = read(list(row, 20), data.matches).map((match) => ({
      job: jobRow(match.job, match.opportunity_scope),
      expires_at: match.expires_at,
    }));
    if (wanted !== 'all')
      read(list(having({ job: having({ opportunity_scope: oneOf(wanted as string) }) })), rows);
    // One job can fit for several reasons; it stays as long as the first of them.
    const byJob = Map.groupBy(rows, ({ job }) => job.id);
    const items = Array.from(byJob, ([id, all]) => ({
      id,
      ...all.reduce((first, next) =>
        Date.parse(next.expires_at) < Date.parse(first.expires_at) ? next : first,
      ),
    }));
    return { items, ...hasMore(data) };
  },
};

export function buildSecondarySnapshot(
  page: SecondaryPage,
  answer: unknown,
  filters: unknown,
  proof: Proof,
): SecondarySnapshot | null {
  try {
    const { contextType: context_type, contextId: context_id } = secondaryAuthorityProof(proof);
    const canonical = canonicalSecondaryFilters(page, filters);
    const data = isRecord(answer) ? (answer.data ?? answer) : answer;
    // A copy is never taken for an answer.
    const isAnswer = isRecord(data) && data.ok === true && data.kind !== 'secondary';
    const isTheirs =
      page === 'directory' ||
      (isAnswer && data.context_type === context_type && data.context_id === context_id);
    if (!isAnswer || !isTheirs) return null;
    return {
      version: 1,
      kind: 'secondary',
      page,
      context_type,
      context_id,
      filters: canonical,
      ...makers[page](data, canonical, proof),
    };
  } catch {
    return null;
  }
}

/** The answer that a copy would have been made of. */
function answerOf(copy: PlainRecord, { scope }: Proof): PlainRecord {
  const { page, context_type, context_id, items, has_more } = copy;
  const filters = copy.filters as PlainRecord;
  const { opportunity_scope, work_path } = filters;
  const common = { ok: true, context_type, context_id, opportunity_scope, work_path, has_more };
  const rows = Array.isArray(items) ? items : [];
  switch (page) {
    case 'skills':
      return copy.data as PlainRecord;
    case 'directory':
      return { ...common, ...directoryAnswer(copy, opportunity_scope) };
    case 'discovery':
      return { ...common, jobs: items };
    case 'agenda':
      return {
        ...common,
        function_version: schedule,
        range: filters,
        summary: { upcoming_events_count: rows.length },
        events: rows.map((event: PlainRecord) => ({
          ...event,
          owner_context_type: scope.context_type,
          owner_context_id: scope.context_id,
          status: 'active',
        })),
      };
    case 'matches':
      return {
        ...common,
        matches: rows.map((match: PlainRecord) => ({
          ...match,
          worker_profile_id: context_id,
          job_author_context_id: context_id,
          opportunity_scope: (match.job as PlainRecord).opportunity_scope,
        })),
      };
    default:
      return { ...common, items };
  }
}

function directoryAnswer(copy: PlainRecord, opportunity_scope: unknown): PlainRecord {
  const lists = (['workers', 'companies'] as const).map((kind) => {
    const rows = read(list(record, 20), copy[kind]).map((row) => {
      const named = Object.entries(directoryNames[kind]).map(([to, from]) => [from, row[to]]);
      return { ...row, ...(Object.fromEntries(named) as object), opportunity_scope };
    });
    return [kind, rows] as const;
  });
  const counts = Object.fromEntries(lists.map(([kind, rows]) => [kind, rows.length]));
  return { ...Object.fromEntries(lists), counts };
}

export function restoreSecondarySnapshot(
  value: unknown,
  page: SecondaryPage,
  filters: unknown,
  proof: Proof,
): SecondarySnapshot | null {
  if (!isRecord(value) || value.page !== page || !isRecord(value.filters)) return null;
  try {
    return provenBy(value, buildSecondarySnapshot(page, answerOf(value, proof), filters, proof));
  } catch {
    return null;
  }
}

/** Until when a copy may be shown: no longer than anything in it holds. */
export function secondaryExpiry({ page, items }: SecondarySnapshot, now = Date.now()): number {
  const ends =
    page === 'matches'
      ? (items as { expires_at: string }[]).map((one) => Date.parse(one.expires_at))
      : [];
  return Math.min(now + dayMs, ...ends);
}
