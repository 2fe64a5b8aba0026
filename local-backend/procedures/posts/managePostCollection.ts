/*
 * Saves and hides posts for the acting context and undoes both, by setting or clearing a mark of
 * the kind 'saved' or 'hidden'. A hidden entry can also be removed by its own id, which needs no
 * access to the post. The procedure is exported inside `withProfileSaves`.
 */
import { either, exact, oneOf, optional, uuid } from '#core/data/exact.ts';
import { hideReply, saveReply, unhideReply } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { markId, setMark } from '../../domain/posts/marks.ts';
import { withProfileSaves } from '../../domain/posts/visitors/commands.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('save', 'unsave', 'hide', 'unhide'),
  post_id: optional(uuid),
  /** Instead of the post, which may be out of reach by now. */
  hidden_id: optional(uuid),
});
const reply = either(saveReply, either(unhideReply, hideReply));

/** Only the context itself sees what it saves and hides, so nobody is told. */
const collection = defineProcedure({
  name: 'manage_post_collection',
  actor: 'context',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const { action, hidden_id } = payload;
    if (hidden_id) {
      // The context and the kind are part of the condition, so the id of somebody else's entry or
      // of a saved one deletes nothing. Such a call, like a repeated one, answers
      // `already_applied: true` with a null `post_id`.
      const entry = db.get<{ post_id: string }>(
        "DELETE FROM post_mark WHERE id = ? AND context_id = ? AND kind = 'hidden' RETURNING post_id",
        hidden_id,
        context.id,
      );
      return {
        success: true as const,
        hidden: false,
        hidden_entry_id: null,
        post_id: entry?.post_id ?? null,
        already_applied: !entry,
      };
    }
    const post_id = payload.post_id ?? refuse(400, 'post_required');
    const wanted = action === 'save' || action === 'hide';
    // Only setting a mark needs a readable post. Clearing one must also work after the post went
    // out of reach.
    if (wanted) readablePost(db, context, post_id);
    const kind = action === 'save' || action === 'unsave' ? 'saved' : 'hidden';
    // `setMark` tells whether anything changed, so saving a saved post gives `already_applied:
    // true`.
    const already_applied = !setMark(call, kind, post_id, wanted);
    const entryId = markId(call, kind, post_id);
    const done = { success: true as const, post_id, already_applied };
    return kind === 'saved'
      ? { ...done, saved: wanted, saved_entry_id: entryId }
      : { ...done, hidden: wanted, hidden_entry_id: entryId };
  },
});

export default withProfileSaves(collection);
