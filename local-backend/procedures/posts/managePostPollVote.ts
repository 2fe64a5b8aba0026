/*
 * Reads the state of a post's poll and, when asked to, first stores the acting context's vote.
 * Both actions end in the same reply, counted afresh from the stored votes. A context has one vote
 * per post, which a later vote moves to another option. The procedure is exported inside
 * `withProfileVotes`.
 */
import { exact, integer, oneOf, optional, uuid } from '#core/data/exact.ts';
import { pollState } from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { readablePost } from '../../domain/posts/access.ts';
import { announceActivity } from '../../domain/posts/notices.ts';
import { withProfileVotes } from '../../domain/posts/visitors/commands.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('get', 'vote'),
  post_id: uuid,
  poll_key: optional(uuid),
  option_index: optional(integer(0, 5)),
});

const voting = defineProcedure({
  name: 'manage_post_poll_vote',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'get',
  check: pollState,
  handler(call) {
    const { db, context, payload } = call;
    const { action, post_id, option_index } = payload;
    const { poll: question, poll_key } = readablePost(db, context, post_id);
    if (!question || !poll_key) refuse(404, 'poll_not_found');
    const poll: { question: string; options: string[] } = JSON.parse(question);
    let isChanged = false;
    if (action === 'vote') {
      // A vote names the poll that it was meant for. If the poll was changed meanwhile, the same
      // index could stand for another answer, so the vote is refused with 409.
      if (payload.poll_key !== poll_key) refuse(409, 'poll_changed');
      // The command allows indexes 0 to 5 whatever the poll holds. With three options, index 3
      // gets that far and is refused here.
      if (option_index === undefined || !poll.options[option_index]) refuse(400, 'invalid_option');
      // Voting for the same option again touches no row, so `changes` is 0 and nothing is
      // announced. Moving from option 1 to option 2 gives 1.
      const changes = db.run(
        `INSERT INTO post_vote VALUES (?, ?, ?) ON CONFLICT DO UPDATE
         SET option_index = excluded.option_index WHERE option_index <> excluded.option_index`,
        post_id,
        context.id,
        option_index,
      );
      isChanged = changes > 0;
    }
    // `mine` is 1 for the option that holds this context's vote and 0 for the others.
    const votes = db.all<{ option_index: number; votes: number; mine: number }>(
      `SELECT option_index, count(*) AS votes, max(context_id = ?) AS mine
       FROM post_vote WHERE post_id = ? GROUP BY option_index`,
      context.id,
      post_id,
    );
    // Options without votes have no row and are filled with 0. With two votes for option 0 and one
    // for option 2 out of three, the counts are [2, 0, 1] and the total is 3.
    const counts = poll.options.map(
      (_option, index) => votes.find((one) => one.option_index === index)?.votes ?? 0,
    );
    return {
      success: true as const,
      post_id,
      poll_key,
      poll,
      counts,
      total: counts.reduce((sum, count) => sum + count, 0),
      viewer_option: votes.find(({ mine }) => mine)?.option_index ?? null,
      change_id: isChanged ? announceActivity(call, post_id) : null,
    };
  },
});

export default withProfileVotes(voting);
