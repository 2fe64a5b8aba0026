/*
 * Checks a reply with a company's jobs, posts or reviews against the request behind it, and joins
 * pages into one list. readCompanyPublicContent calls validateCompanyPublicContent, which goes
 * from the envelope and its scope to the rows, the average and the cursor, and then makes sure of
 * a single job where one was asked for. A failed check throws under its own code, so a page is
 * returned whole or not at all. withNextPage adds such a page to the rows already shown.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  arranged,
  between,
  type Checked,
  checkReply,
  contextType,
  count,
  distinct,
  exact,
  flag,
  hash,
  having,
  integer,
  list,
  oneOf,
  opportunityScope,
  optional,
  record,
  type Rule,
  text,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { type JobRequest, jobRequest } from '#features/jobs/announcement/job.records.ts';
import { pagePost, type PostRecord } from '#features/posts/adapter/post.records.ts';

/**
 * Both the most rows that the envelope takes and the number on the posts' button, so a reply with
 * 21 rows is refused.
 */
export const contentPageSize = 20;
export const contentVersion = 'supabase-company-public-content-v1';
export const contentAction = oneOf('jobs', 'posts', 'reviews');
export type ContentAction = Checked<typeof contentAction>;

/** The grant under which a page was served: all pages of one list have the very same. */
const contentScope = exact({
  account_id: text(1),
  context_type: oneOf('company'),
  context_id: text(1),
  viewer_context_type: contextType,
  viewer_context_id: text(1),
  action: contentAction,
  public_preview: flag,
  grant_id: text(1),
  grant_version: hash,
  selection_version: hash,
});

/** It goes back as it came, so its date keeps its form. */
export const contentCursor = exact({
  scope: contentScope,
  id: text(1),
  date: also(text(), dateTime),
});
export type ContentCursor = Checked<typeof contentCursor>;

export interface ContentRequest {
  context_type: 'company';
  context_id: string;
  viewer_context_type: ContextType;
  viewer_context_id: string;
  action: ContentAction;
  expected_account_id: string;
  limit?: number;
  /**
   * True or absent; when it is absent, the scope of the reply must say false.
   */
  public_preview?: true;
  cursor?: ContentCursor | null;
  job_id?: string;
}

/**
 * Rows need only be records with distinct ids here, since the rest depends on the action and is
 * left to rowRules. The average and the cursor stay open too, until the count and the rows are
 * known.
 */
export const contentEnvelope = having({
  ok: oneOf(true),
  function_version: oneOf(contentVersion),
  action: contentAction,
  context_type: oneOf('company'),
  context_id: text(1),
  scope: contentScope,
  items: distinct(wholeList(record, contentPageSize), ({ id }) => id),
  summary: having({ count, average: optional(anything) }),
  has_more: flag,
  next_cursor: optional(anything),
});

const review = exact({
  id: text(1),
  rating: integer(1, 5),
  review_text: text(0, 2400),
  reviewed_at: dateTime,
  provenance: oneOf('native_receipt'),
  author: exact({ context_type: contextType, context_id: text(), name: text() }),
});

/**
 * Ties an action to its kind of row, for the type of a page.
 */
export interface ContentRows {
  jobs: JobRequest;
  posts: PostRecord;
  reviews: Checked<typeof review>;
}

export interface CompanyPublicContentPage<Action extends ContentAction = ContentAction> {
  items: ContentRows[Action][];
  summary: { count: number; average: number | null };
  has_more: boolean;
  next_cursor: ContentCursor | null;
}

/**
 * A missing object lacks them all, which lets a job without conditions through. `in` looks for the
 * name, so a member set to null still counts as there.
 */
const lacks = (row: object | null | undefined, names: readonly string[]) =>
  !row || !names.some((name) => name in row);
const writers = ['created_by_account_id', 'updated_by_account_id'];
const ofJobAuthors = [
  ...writers,
  'ccnl_snapshot',
  'publication_hash',
  'applications',
  'candidate_ids',
  'email',
  'phone',
];
/**
 * Looked for in a job's `conditions`, not in the job itself.
 */
const declarations = [
  'activation_acknowledged',
  'eligibility_reviewed',
  'autonomy_confirmed',
  'private_use',
  'rules_reviewed',
];
/** Its contract tells the path of an announcement that does not name it. */
const announcement = arranged(jobRequest, (job) => ({
  ...job,
  opportunity_scope: opportunityScope(job.opportunity_scope)
    ? job.opportunity_scope
    : job.contract_type === 'flash'
      ? 'flash'
      : 'career',
}));
const ofPostAuthors = [...writers, 'created_by', 'updated_by', 'create_hash', 'last_update_hash'];

/**
 * Built anew for each request, since the rules name the company that was asked for and posts
 * depend on the preview.
 */
function rowRules({ context_id, public_preview }: ContentRequest) {
  const byCompany = { author_context_type: oneOf('company'), author_context_id: oneOf(context_id) };
  // When `c1` was asked for, an announcement by `c2`, one that is not `aperta` or one that hides
  // its pay is refused.
  const openJob = having({
    ...byCompany,
    status: oneOf('aperta'),
    description: text(),
    compensation_visible: oneOf(true),
  });
  // A preview takes `public` posts alone; otherwise those for followers pass as well. `can_edit`
  // must be false in both cases.
  const sharedPost = having({
    ...byCompany,
    status: oneOf('approved'),
    can_edit: oneOf(false),
    privacy: public_preview ? oneOf('public') : oneOf('public', 'followers'),
    media: list(anything),
  });
  // Typed by action, so a new action does not compile until it has a rule and a code.
  const rules: Record<ContentAction, [Rule<ContentRows[ContentAction]>, code: string]> = {
    jobs: [
      also(
        announcement,
        (job) => lacks(job, ofJobAuthors) && lacks(job.conditions, declarations) && openJob(job),
      ),
      'INVALID_COMPANY_PUBLIC_JOB',
    ],
    posts: [
      also(pagePost, (row) => lacks(row, ofPostAuthors) && sharedPost(row)),
      'INVALID_COMPANY_PUBLIC_POST',
    ],
    reviews: [review, 'INVALID_COMPANY_PUBLIC_REVIEW'],
  };
  return rules;
}

/**
 * Sensitive to the order of keys: the same values in another order count as different. That suits
 * a scope which goes back as it came.
 */
const isSameText = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
const broken = (code: string) => createBackendError(503, code);

/** A next page must come under the scope of the cursor that asked for it. */
export function validateCompanyPublicContent(
  data: unknown,
  asked: ContentRequest,
): CompanyPublicContentPage {
  // An absent preview is compared as false, so the scope of a preview does not pass for an
  // ordinary request, nor the reverse.
  const granted = having({
    account_id: oneOf(asked.expected_account_id),
    context_id: oneOf(asked.context_id),
    viewer_context_type: oneOf(asked.viewer_context_type),
    viewer_context_id: oneOf(asked.viewer_context_id),
    action: oneOf(asked.action),
    public_preview: oneOf(asked.public_preview === true),
  });
  // The count may exceed the rows, as it can cover further pages, but 20 rows with a count of 19
  // fail. Once there is a cursor, a page under another grant is refused.
  const asAsked = also(
    contentEnvelope,
    ({ action, context_id, scope, items, summary }) =>
      action === asked.action &&
      context_id === asked.context_id &&
      summary.count >= items.length &&
      (!asked.cursor || isSameText(scope, asked.cursor.scope)) &&
      granted(scope),
  );
  const page = checkReply(asAsked, data, 'INVALID_COMPANY_CONTENT_RECEIPT');

  const [rule, code] = rowRules(asked)[asked.action];
  // The id comes first, so a row without one fails under the general code and not that of its
  // action. What checkReply returns is kept, which for jobs includes the opportunity_scope filled
  // in above.
  const items = page.items.map((row) => {
    if (!isRecord(row) || !text(1)(row.id)) throw broken('INVALID_COMPANY_CONTENT_ROW');
    return checkReply(rule, row, code);
  });

  // No reviews have no mean: a count of 0 demands null, and an average of 0 is refused. Three
  // reviews with 4.3 pass.
  const mean: Rule<number | null> = page.summary.count === 0 ? oneOf(null) : between(1, 5);
  // For jobs and posts the average in the reply is not looked at, and null takes its place.
  const average =
    asked.action === 'reviews'
      ? checkReply(mean, page.summary.average, 'INVALID_COMPANY_REVIEW_SUMMARY')
      : null;

  // If more follows, the cursor must name the last row and carry this page's scope: rows that end
  // with `r20` need `r20`. An empty page has no last row, so it cannot claim more.
  const cursor: Rule<ContentCursor | null> = page.has_more
    ? also(
        contentCursor,
        ({ scope, id }) => id === items.at(-1)?.id && isSameText(scope, page.scope),
      )
    : oneOf(null);
  const next_cursor = checkReply(cursor, page.next_cursor, 'INVALID_COMPANY_CONTENT_CURSOR');
  // The spread comes first, so that the checked rows, average and cursor replace the raw ones.
  return { ...page, items, summary: { count: page.summary.count, average }, next_cursor };
}

/** Whoever asked for one job gets exactly that one. */
export function readCompanyPublicContent(data: unknown, asked: ContentRequest) {
  const page = validateCompanyPublicContent(data, asked);
  const isThatJob = page.items.length === 1 && page.items[0]!.id === asked.job_id;
  // Tested only when a job was named, since isThatJob is false for an ordinary list.
  if (asked.job_id && !isThatJob) throw broken('INVALID_COMPANY_JOB_DETAIL');
  return page;
}

/** The rows read so far with those of the next page, which says how the list goes on. */
export function withNextPage<Page extends CompanyPublicContentPage>(shown: Page, next: Page): Page {
  // Ids are already distinct within a page; this finds one repeated across pages. With `r1` and
  // `r2` shown, a page of `r2` and `r3` throws, and `shown` stays as it was.
  const ids = new Set(shown.items.map(({ id }) => id));
  if (next.items.some(({ id }) => ids.has(id))) throw broken('COMPANY_CONTENT_DUPLICATE');
  // Count, has_more and cursor come from the later page, so the next request goes on from its end.
  return { ...next, items: [...shown.items, ...next.items] };
}
