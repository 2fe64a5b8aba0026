/*
 * Describes both sides of the public identity search: the rules that a reply must meet and the
 * remote call that asks for it. Row rules are built first, joined into the rule for the whole
 * reply, and applied by the parser, which also compares the scope with the one asked for. The
 * operation settles who is searching and passes the remaining filters on by name. A second, looser
 * use of the same operation serves mentions.
 */
import { call } from '#backend/call.records.ts';
import { given, type Operation, part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  contextType,
  exact,
  flag,
  integer,
  oneOf,
  opportunityScope,
  readReply,
  record,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { isNullableTextWithin, isSafeHttpUrl } from './directoryRow.records.ts';

export type OpportunityScope = 'career' | 'flash';

/**
 * Builds a rule that takes null or a text of at most `limit` characters; the cast only gives the
 * type guard the shape that `exact` works with.
 */
const words = (limit: number) =>
  ((value: unknown) => isNullableTextWithin(value, limit)) as Rule<string | null>;
const address = isSafeHttpUrl as Rule<string | null>;

const worker = exact({
  context_type: oneOf('worker'),
  context_id: text(1),
  id: text(1),
  opportunity_scope: opportunityScope,
  alias: words(120),
  full_name: words(160),
  job_title: words(160),
  professional_mode: words(120),
  professional_label: words(120),
  bio: words(500),
  location: words(160),
  categories: wholeList(text(0, 120), 12),
  profile_image: address,
  profile_image_asset_id: words(120),
  available: flag,
  available_contract: flag,
  weekly_demand_level: oneOf('none', 'high', 'very_high'),
});

/**
 * The logo's id arrives under two names and both must agree; two nulls agree as well. That lets
 * other code read either one.
 */
const company = also(
  exact({
    context_type: oneOf('company'),
    context_id: text(1),
    id: text(1),
    alias: words(120),
    name: words(180),
    description: words(700),
    city: words(160),
    industry: words(120),
    employee_count: words(120),
    logo_url: address,
    logo_asset_id: words(120),
    avatar_asset_id: words(120),
    website: address,
    is_verified: flag,
  }),
  ({ logo_asset_id, avatar_asset_id }) => logo_asset_id === avatar_asset_id,
);

/**
 * Derived from the rule, so a member added to or removed from it changes what the cards may read.
 */
export type PublicWorkerIdentity = Checked<typeof worker>;
export type PublicCompanyIdentity = Checked<typeof company>;

/**
 * The count must match the rows, no id may occur twice, and each `id` must equal its `context_id`.
 * Ids a, b, b with a count of 3 fail, because the set holds only 2. An empty list with a count of
 * 0 passes.
 */
const areIdentities = (rows: readonly { id: string; context_id: string }[], count: number) =>
  rows.length === count &&
  new Set(rows.map(({ id }) => id)).size === count &&
  rows.every(({ id, context_id }) => id === context_id);

/** Workers and companies that fit what somebody looks for. */
export const publicIdentitySearch = also(
  exact({
    ok: oneOf(true),
    workers: wholeList(worker, 20),
    companies: wholeList(company, 20),
    opportunity_scope: opportunityScope,
    counts: exact({ workers: integer(0), companies: integer(0) }),
    has_more: exact({ workers: flag, companies: flag }),
  }),
  ({ workers, companies, counts, opportunity_scope }) =>
    areIdentities(workers, counts.workers) &&
    areIdentities(companies, counts.companies) &&
    workers.every((row) => row.opportunity_scope === opportunity_scope),
);
/**
 * Beyond the shape of its rows, such a result has workers that all carry the scope of the reply;
 * company rows have no scope to compare.
 */
export type PublicIdentitySearchResult = Checked<typeof publicIdentitySearch>;

/** The reply, bare or in its `data`, as a copy that nobody else can change. */
export function parsePublicIdentitySearch(
  reply: unknown,
  scope: OpportunityScope,
): PublicIdentitySearchResult {
  const found = readReply(publicIdentitySearch, unwrapDataOrEmpty(reply));
  // Covers two cases at once: a reply that broke the rules gives no `found`, so the comparison is
  // with undefined, and a valid reply may answer for the other scope. Either one throws.
  if (found?.opportunity_scope !== scope) throw new Error('DIRECTORY_UNAVAILABLE');
  return structuredClone(found);
}

/**
 * The searcher may be named by `context_type` and `context_id` or by the `viewer_` pair; the first
 * part of the operation picks between them.
 */
export interface PublicSearchCommand extends Partial<ProfileTarget> {
  viewer_context_type?: ProfileTarget['context_type'];
  viewer_context_id?: string;
  expected_account_id?: string;
  opportunity_scope?: OpportunityScope;
  query?: string;
  /** "all" for any. */
  category?: string;
  industry?: string;
  /**
   * The reply rule above is set to lists of 20 for each kind, the number that the directory search
   * asks for.
   */
  limit?: number;
  worker_ids?: readonly string[];
  company_ids?: readonly string[];
}

const refusal = 'INVALID_SEARCH_CONTEXT';
const searcherId = text(1, 120, /\S/);
/**
 * `opportunity_scope` is absent because it has a part of its own, which fills in `career` when the
 * member is undefined.
 */
const filters = ['query', 'category', 'industry', 'limit', 'worker_ids', 'company_ids'];

export const publicSearch: Operation = {
  to: 'rpc',
  name: 'search_public_identities',
  refusal,
  members: 'any',
  parts: [
    part([], (command) => {
      // `??` gives way only to null and undefined, so an empty `context_type` is not replaced by
      // the viewer's. Type and id are chosen separately.
      const type = command.context_type ?? command.viewer_context_type;
      const id = command.context_id ?? command.viewer_context_id;
      // An id made only of blanks is refused by the `\S` pattern. Outer blanks are allowed here
      // and trimmed on the way out, so ` 42 ` is sent as `42`.
      if (!contextType(type) || !searcherId(id)) throw createBackendError(400, refusal);
      return { context_type: type, context_id: id.trim() };
    }),
    part([], ({ opportunity_scope = 'career' }) => ({ opportunity_scope })),
    ...filters.map((name) => given(name, anything, refusal)),
  ],
};

/** For mentions, which need little of each row and check it themselves. */
export const mentionSearch = call<PublicSearchCommand>(publicSearch).replies(
  record,
  'INVALID_MENTION_SEARCH',
);
