/*
 * Reads one page of a company's jobs, posts or reviews for a viewer. The handler asks for sight of
 * the company, refuses sections that are not shown and cursors from another scope, and then calls
 * the reader that `lists` keeps under the action's name. Each reader returns items, a summary and
 * `last`, the row after which the next page begins. From `last` the handler builds the next
 * cursor, and the scope travels inside it to be compared on the next call.
 */
import { isDeepStrictEqual } from 'node:util';
import { type Checked, exact, integer, maybe, oneOf, optional, text } from '#core/data/exact.ts';
import {
  contentAction,
  contentCursor,
  contentEnvelope,
  contentPageSize,
  contentVersion,
} from '#features/company-profile/content/content.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { digestOf } from '../../core/signing.ts';
import type { Tools } from '../../core/tools.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { visitingMembers } from '../../domain/companies/targets.ts';
import type { Context } from '../../domain/contexts.ts';
import { publicJobRecords } from '../../domain/jobs/announcements.ts';
import { openJobsOf } from '../../domain/jobs/search.ts';
import { isReadable } from '../../domain/posts/access.ts';
import { postRecords } from '../../domain/posts/records.ts';
import { publishedReviews, reviewsSummaryOf } from '../../domain/reviews.ts';

const asked = exact({
  context_type: oneOf('company'),
  context_id: text(1, 120),
  ...visitingMembers,
  action: contentAction,
  limit: integer(1, contentPageSize),
  cursor: maybe(contentCursor),
  job_id: optional(text(1, 120)),
});
type Call = Tools & { context: Context; payload: Checked<typeof asked> };

interface Entry {
  id: string;
  created_at: string;
}

/** Of entries that are newest first, those behind the cursor: a new one neither repeats nor hides any. */
function pageOf<T extends Entry>(entries: T[], { cursor, limit }: Call['payload']) {
  // The id settles ties between equal dates: with a cursor at 10:00 and id m, a row of 10:00 with
  // id k is still to come, while one with id p has been shown. Entries must therefore be sorted by
  // date and id, both descending.
  const rest = entries.filter(
    ({ id, created_at: at }) =>
      !cursor || at < cursor.date || (at === cursor.date && id < cursor.id),
  );
  // `last` is set only when something is left over: of 4 rows with a limit of 3 the third leads
  // on, while exactly 3 rows end the list.
  const rows = rest.slice(0, limit);
  return { rows, last: rest.length > limit ? rows.at(-1) : undefined };
}

const lists = {
  jobs(call: Call) {
    const { context_id, job_id } = call.payload;
    // Without a job_id each id is compared with itself and every job passes; with one, both the
    // items and the count shrink to that job or to nothing.
    const jobs = openJobsOf(call, context_id).filter(({ id }) => id === (job_id ?? id));
    const { rows, last } = pageOf(jobs, call.payload);
    return { items: publicJobRecords(call, rows), summary: { count: jobs.length }, last };
  },
  posts(call: Call) {
    const { db, context, payload } = call;
    // On its own page a company reads as nobody in particular, so only what is public.
    const reader = context.id === payload.context_id ? null : context;
    const posts = db.all<Entry>(
      `SELECT id, created_at FROM post WHERE author_id = ?2 AND ${isReadable}
       ORDER BY created_at DESC, id DESC`,
      reader?.id,
      payload.context_id,
    );
    const { rows, last } = pageOf(posts, payload);
    const ids = rows.map(({ id }) => id);
    return { items: postRecords(call, reader, ids), summary: { count: posts.length }, last };
  },
  reviews({ db, context: reader, payload: { context_id, cursor, limit } }: Call) {
    // This query does its own paging, so pageOf is not needed and only the cursor's field names
    // are translated on the way in and out.
    const { items, next_cursor: next } = publishedReviews(db, context_id, reader.id, {
      limit,
      scope: {},
      cursor: cursor && { scope: {}, created_date: cursor.date, id: cursor.id },
    });
    const last = next && { id: next.id, created_at: next.created_date };
    return { items, summary: reviewsSummaryOf(db, context_id, reader.id), last };
  },
};

export default defineProcedure({
  name: 'get_company_public_content',
  actor: 'viewer',
  accepts: asked,
  check: contentEnvelope,
  handler(call) {
    const { db, account, context, payload } = call;
    const { context_type, context_id, action, cursor, public_preview = false } = payload;
    const { sections, standing } = requireCompanySight(db, context, context_id, public_preview);
    if (!sections[action]) refuse(404, 'section_not_found');
    // A job_id asks for one single job, so it fits neither another section nor a cursor.
    if (payload.job_id && (action !== 'jobs' || cursor)) refuse(400, 'invalid_job_detail');

    // Clients compare it as text from page to page: nothing in it may follow the rows.
    const scope = {
      account_id: account.id,
      context_type,
      context_id,
      viewer_context_type: context.type,
      viewer_context_id: context.id,
      action,
      public_preview,
      grant_id: context.id,
      grant_version: context.authorityVersion,
      selection_version: digestOf(standing),
    };
    // A cursor holds only under the scope it was made in: if the grant's version has changed since
    // the last page, the client gets 409 and has to start again without a cursor.
    if (cursor && !isDeepStrictEqual(cursor.scope, scope)) refuse(409, 'content_scope_changed');

    const { items, summary, last } = lists[action](call);
    return {
      ok: true,
      function_version: contentVersion,
      action,
      context_type,
      context_id,
      scope,
      items,
      summary,
      has_more: Boolean(last),
      next_cursor: last ? { scope, id: last.id, date: last.created_at } : null,
    } as const;
  },
});
