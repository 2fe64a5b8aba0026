import { exact, uuid } from '#core/data/exact.ts';
import { savedPostRemoved } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { markId } from '../../domain/posts/marks.ts';

const command = exact({
  ...actingMembers,
  post_id: uuid,
  saved_entry_id: uuid,
});

/**
 * From the list of saved posts: a post that was saved anew since the list was read stays. By its entry, which may
 * have passed from a repost to the post that this shows.
 */
export default defineProcedure({
  name: 'remove_saved_post',
  actor: 'context',
  accepts: command,
  check: savedPostRemoved,
  handler(call) {
    const { post_id, saved_entry_id } = call.payload;
    const isRemoved =
      call.db.run(
        "DELETE FROM post_mark WHERE id = ? AND context_id = ? AND kind = 'saved'",
        saved_entry_id,
        call.context.id,
      ) > 0;
    if (!isRemoved && markId(call, 'saved', post_id)) refuse(409, 'saved_again');
    return { success: true as const, saved: false as const, post_id, already_applied: !isRemoved };
  },
});
