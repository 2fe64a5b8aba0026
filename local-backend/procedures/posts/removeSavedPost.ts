import { exact, uuid } from '#core/data/exact.ts';
import { savedPostRemoved } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { markId, setMark } from '../../domain/posts/marks.ts';

const command = exact({
  ...actingMembers,
  post_id: uuid,
  saved_entry_id: uuid,
});

/** From the list of saved posts: a post that was saved anew since the list was read stays. */
export default defineProcedure({
  name: 'remove_saved_post',
  actor: 'context',
  accepts: command,
  check: savedPostRemoved,
  handler(call) {
    const { post_id, saved_entry_id } = call.payload;
    const entryId = markId(call, 'saved', post_id);
    if (entryId && entryId !== saved_entry_id) refuse(409, 'saved_again');
    const already_applied = !setMark(call, 'saved', post_id, false);
    return { success: true as const, saved: false as const, post_id, already_applied };
  },
});
