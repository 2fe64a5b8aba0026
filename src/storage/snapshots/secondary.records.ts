import {
  also,
  type Checked,
  contextRole,
  exact,
  integer,
  list,
  oneOf,
  optional,
  type Rule,
  text,
  timestamp,
} from '#core/data/exact.ts';
import { isHex64, type PlainRecord } from '#core/data/guards.ts';
import { isContextType, type ScopeBinding } from '#core/identity/scope.ts';
import { dayMs } from '#core/data/time.ts';
import { findWorkPath } from '#features/jobs/discovery/workPaths.records.ts';
import { isSnapshotId } from './fields.ts';

const scope = oneOf('career', 'flash');
const anyScope = oneOf('all', 'career', 'flash');
const page = integer(1, 10_000);
const longestRange = 400 * dayMs;

/** What each page can be narrowed to; the copy belongs to exactly these filters. */
const filterRules = {
  directory: exact({
    query: text(0, 120),
    category: text(0, 120),
    industry: text(0, 120),
    opportunity_scope: scope,
    tab: oneOf('workers', 'companies'),
    selfKey: text(0, 5000),
  }),
  discovery: also(
    exact({
      opportunity_scope: scope,
      work_path: optional(text()),
      category: text(0, 100),
      search: text(0, 200),
      location: text(0, 160),
      career_access: oneOf('all', 'junior', 'career_switcher', 'accessible'),
      page,
    }),
    ({ work_path, opportunity_scope }) =>
      work_path === undefined || findWorkPath(work_path)?.scope === opportunity_scope,
  ),
  agenda: also(
    exact({ start: timestamp, end: timestamp, timezone: text(0, 80) }),
    ({ start, end }) => {
      const length = Date.parse(end) - Date.parse(start);
      return length > 0 && length <= longestRange;
    },
  ),
  matches: exact({
    opportunity_scope: anyScope,
    score_band: oneOf('all', 'perfect', 'good', 'potential'),
    page,
  }),
  agreements: exact({ page }),
  skills: exact({}),
};

export type SecondaryPage = keyof typeof filterRules;
export type SecondaryFilters<P extends SecondaryPage = SecondaryPage> = Checked<
  (typeof filterRules)[P]
>;

/** The same filters give the same text, whatever order a page wrote them in. */
export function canonicalSecondaryFilters(name: SecondaryPage, filters: unknown): PlainRecord {
  const rule = filterRules[name] as Rule<PlainRecord>;
  if (!rule(filters)) throw invalidSecondary();
  return Object.fromEntries(
    Object.entries(filters)
      .filter(([, value]) => value !== undefined)
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  );
}

/** Whose copy it is, and under which rights it was read. */
interface SecondaryAuthorityProof {
  accountId: string;
  contextType: string;
  contextId: string;
  authority: { role: string; authority_version: string };
}

export function secondaryAuthorityProof({
  accountId,
  scope: { isReady, context_type, context_id, role, authority_version },
}: ScopeBinding): SecondaryAuthorityProof {
  const isSound =
    isReady &&
    isSnapshotId(accountId) &&
    isContextType(context_type) &&
    isSnapshotId(context_id) &&
    contextRole(role) &&
    isHex64(authority_version);
  if (!isSound) throw invalidSecondary();
  return {
    accountId,
    contextType: context_type,
    contextId: context_id,
    authority: { role: role!, authority_version },
  };
}

export const invalidSecondary = () => new Error('SECONDARY_PRESENTATION_INVALID');

export const uniqueById = <T extends { id: string }>(item: Rule<T>, max: number) =>
  also(list(item, max), (items) => new Set(items.map(({ id }) => id)).size === items.length);
