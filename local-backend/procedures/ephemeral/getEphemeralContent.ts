/*
 * Reads stories and reels for the acting context: one by its id, a page of those on show, or a
 * page of drafts. The list query yields only ids and dates; each id is then loaded by
 * `visibleContent` and turned into a record, as is done for a single one.
 */
import {
  type Checked,
  contextType,
  either,
  exact,
  flag,
  integer,
  maybe,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import { contentPage, detailReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { day } from '../../core/clock.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readTextPage } from '../../domain/cursors.ts';
import {
  type Call,
  isVisible,
  type StoredContent,
  viewerOf,
  visibleContent,
} from '../../domain/ephemeral/access.ts';
import { contentRecord, contentRecords } from '../../domain/ephemeral/records.ts';

const question = exact({
  ...actingMembers,
  action: oneOf('list', 'detail', 'drafts'),
  kind: oneOf('story', 'reel'),
  id: maybe(uuid),
  target_context_type: optional(contextType),
  target_context_id: optional(text(1, 120)),
  limit: optional(integer(1, 50)),
  cursor: maybe(text(1, 2048)),
  include_archived: maybe(flag),
  highlights_only: optional(flag),
});
const reply = either(contentPage, detailReply);

/** A new highlight is also among the day's stories; afterwards only among the highlights. */
const latest = `SELECT id, ifnull(published_at, updated_at) AS created_at FROM ephemeral_content
  WHERE ${isVisible} AND kind = ?5 AND author_id = ifnull(?6, author_id)
    AND state IN (SELECT value FROM json_each(?7))
    AND iif(?8, lifetime = 'highlight', lifetime <> 'highlight' OR ifnull(published_at, '9') > ?9)
    AND id NOT IN (SELECT content_id FROM ephemeral_mark
      WHERE kind = 'not_interested' AND context_id = ?1 AND active)`;

/**
 * Content without a published_at is compared as '9', which sorts after a date such as 2025-03-01,
 * so drafts are not dropped by the limit of one day.
 */
function readList(call: Call, asked: Checked<typeof question>) {
  const { action, kind, target_context_id: id, cursor, limit = 40 } = asked;
  const shown = asked.include_archived ? ['published', 'archived'] : ['published'];
  // The order is tied to the numbers in `latest`: viewerOf fills ?1 to ?4, then come kind, author,
  // states and the highlights flag as ?5 to ?8, and the time one day ago as ?9. A null author
  // matches everyone's content.
  const scope = [kind, id, action === 'drafts' ? ['draft'] : shown, asked.highlights_only === true];
  const values = [...viewerOf(call), ...scope, call.clock.after(-day)];
  // The time limit stays out of the scope, since it moves with every call while the scope is the
  // same from page to page.
  const paging = { cursor, limit, scope: { scope } };
  const { items, next_cursor } = readTextPage(call.db, latest, values, paging);
  const contents: StoredContent[] = items.map((item) => visibleContent(call, item.id));
  return { items: contentRecords(call, contents), next_cursor };
}

export default defineProcedure({
  name: 'get_ephemeral_content',
  actor: 'context',
  accepts: question,
  check: reply,
  handler(call) {
    const { action, id, kind } = call.payload;
    const answer = { success: true, server_time: call.now };
    if (action !== 'detail') return { ...answer, ...readList(call, call.payload) };
    const content = visibleContent(call, id ?? refuse(400, 'id_required'));
    // The id alone finds content of either kind, so a reel asked for as a story is answered as not
    // found.
    if (content.kind !== kind) refuse(404, 'content_not_found');
    return { ...answer, item: contentRecord(call, content) };
  },
});
