/*
 * Lists, creates and deletes comments under a reel. The handler loads the published content and
 * refuses anything but a reel; a list then goes out as a page, while both writes return an id from
 * which `receiptOf` builds the reply. Writes carry a command_id, and a repeated one is answered by
 * `again` from the id that `remember` kept.
 */
import {
  also,
  characters,
  type Checked,
  either,
  exact,
  integer,
  maybe,
  oneOf,
  optional,
  uuid,
} from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { isBlank } from '#core/data/visible.ts';
import type { CommentRow } from '#features/ephemeral/adapter/content.records.ts';
import {
  commentPage,
  commentReceipt,
} from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { type Call, publishedContent, type StoredContent } from '../../domain/ephemeral/access.ts';
import { authorRecord, countComments, isHeard } from '../../domain/ephemeral/records.ts';
import { identityCard } from '../../domain/identities.ts';

const ofReel = { ...actingMembers, content_id: uuid };
const listing = exact({
  ...ofReel,
  action: oneOf('list'),
  limit: optional(integer(1, 50)),
  cursor: maybe(uuid),
});
/**
 * The text must arrive trimmed: one with a space at its end is refused, not shortened.
 */
const creation = exact({
  ...ofReel,
  action: oneOf('create'),
  command_id: uuid,
  request_id: uuid,
  text: also(characters(1, 500), (words) => words === words.trim() && !isBlank(words)),
  parent_id: maybe(uuid),
});
const deletion = exact({
  ...ofReel,
  action: oneOf('delete'),
  command_id: uuid,
  id: uuid,
  expected_revision: integer(1),
});
const command = either(listing, either(creation, deletion));
const reply = either(commentPage, commentReceipt);

type Stored = Omit<CommentRow, 'revision'> & { context_type: ContextType; context_id: string };

/**
 * The rights depend on who is looking: one's own comment can be deleted but not reported or
 * blocked, and the reel's author can delete any comment under it. Without `mayAct` all three are
 * false.
 */
function commentRecord({ db, context }: Call, reel: StoredContent, comment: Stored): CommentRow {
  const isOwn = comment.context_id === context.id;
  return {
    ...comment,
    revision: 1,
    author: authorRecord(identityCard(db, comment.context_type, comment.context_id) ?? undefined),
    can_delete: mayAct(context) && (isOwn || reel.author_id === context.id),
    can_report: mayAct(context) && !isOwn,
    can_block: mayAct(context) && !isOwn,
  };
}

/**
 * The search stays under this reel, so the id of a comment on another reel finds nothing, and
 * neither does one that `isHeard` excludes for this context.
 */
const findComment = ({ db, context }: Call, reel: StoredContent, id: string) =>
  db.get<Stored>(
    `SELECT * FROM ephemeral_comment WHERE content_id = ?2 AND id = ?3 AND ${isHeard}`,
    context.id,
    reel.id,
    id,
  );

/** The newest comments, in the order in which they were written; the cursor leads to older ones. */
function listComments(
  call: Call,
  reel: StoredContent,
  { limit = 50, cursor }: Checked<typeof listing>,
) {
  // Rows are read backwards, with one beyond the limit as a probe. Of comments 1 to 5 with a limit
  // of 2, the rows 5, 4 and 3 are read, the page shows 4 and 5, and 4 becomes the cursor.
  const found = call.db.all<Stored>(
    `SELECT * FROM ephemeral_comment WHERE content_id = ?2 AND ${isHeard}
       AND (?3 IS NULL OR rowid < (SELECT rowid FROM ephemeral_comment WHERE id = ?3))
     ORDER BY rowid DESC LIMIT ?4`,
    call.context.id,
    reel.id,
    cursor,
    limit + 1,
  );
  const items = found.slice(0, limit).map((comment) => commentRecord(call, reel, comment));
  // Taken before the order is reversed, while the last item is still the oldest of the page.
  const next_cursor = found.length > limit ? items.at(-1)!.id : null;
  return { success: true, items: items.toReversed(), next_cursor, server_time: call.now };
}

function createComment(call: Call, reel: StoredContent, sent: Checked<typeof creation>): string {
  const { db, context, now } = call;
  const { request_id, text, parent_id } = sent;
  // A second guard beside the command_id: the same request_id from the same context gives back the
  // comment already written if reel and text agree, and a conflict otherwise.
  const sql = 'SELECT * FROM ephemeral_comment WHERE context_id = ? AND request_id = ?';
  const earlier = db.get<Stored>(sql, context.id, request_id);
  if (earlier) {
    const isSame = earlier.content_id === reel.id && earlier.text === text;
    return isSame ? earlier.id : refuse(409, 'request_id_reused');
  }
  // A parent has to be under the same reel and within the writer's own view.
  if (parent_id && !findComment(call, reel, parent_id)) refuse(404, 'comment_not_found');
  const id = newId();
  const author = { context_type: context.type, context_id: context.id };
  const comment = { id, content_id: reel.id, parent_id, request_id, text, created_at: now };
  db.insert('ephemeral_comment', { ...comment, ...author });
  return id;
}

function deleteComment(call: Call, reel: StoredContent, { id }: Checked<typeof deletion>): string {
  const comment = findComment(call, reel, id) ?? refuse(404, 'comment_not_found');
  // The right is taken from the record that clients receive, so the button they show and the rule
  // applied here cannot drift apart.
  if (!commentRecord(call, reel, comment).can_delete) refuse(403, 'not_allowed');
  call.db.run('DELETE FROM ephemeral_comment WHERE id = ?', id);
  return id;
}

/**
 * After a deletion nothing is found and `item` is null. The same holds when a creation is repeated
 * after its comment has gone.
 */
function receiptOf(call: Call, reel: StoredContent, id: string) {
  const comment = findComment(call, reel, id);
  const item = comment ? commentRecord(call, reel, comment) : null;
  return { success: true, id, item, comments_count: countComments(call, reel.id) };
}

export default defineProcedure({
  name: 'manage_ephemeral_comment',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'list',
  idempotency: (payload) => ('command_id' in payload ? payload.command_id : null),
  check: reply,
  handler(call) {
    const { payload } = call;
    const reel = publishedContent(call, payload.content_id);
    if (reel.kind !== 'reel') refuse(400, 'stories_have_no_comments');
    if (payload.action === 'list') return listComments(call, reel, payload);
    const id =
      payload.action === 'create'
        ? createComment(call, reel, payload)
        : deleteComment(call, reel, payload);
    return receiptOf(call, reel, id);
  },
  // Only the id is kept, so a repeated command shows the comment and the count as they are now,
  // not as they were in the first reply.
  remember: (first) => ({ id: 'id' in first ? first.id : '' }),
  again: (call) => receiptOf(call, publishedContent(call, call.payload.content_id), call.first.id),
});
