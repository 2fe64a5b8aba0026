/*
 * Records that the acting party likes, has viewed or isn't interested in published content, and
 * answers with the item as it now stands. The handler writes only when the wanted state differs
 * from the stored mark, and then the expected revision must match.
 */
import { count, exact, flag, oneOf, uuid } from '#core/data/exact.ts';
import { interactionReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { type Call, publishedContent } from '../../domain/ephemeral/access.ts';
import { contentRecord, markOf } from '../../domain/ephemeral/records.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('like', 'view', 'not_interested'),
  command_id: uuid,
  id: uuid,
  active: flag,
  expected_revision: count,
});

/**
 * A first mark is stored with revision 1 and later changes add one, so like, unlike and like again
 * ends at 3.
 */
const setMark = `INSERT INTO ephemeral_mark VALUES (?1, ?2, ?3, ?4, 1, ?5, ?5)
  ON CONFLICT DO UPDATE SET active = ?4, revision = revision + 1, updated_at = ?5`;

const replyOf = (call: Call, id: string) => ({
  success: true,
  id,
  item: contentRecord(call, publishedContent(call, id)),
});

export default defineProcedure({
  name: 'manage_ephemeral_interaction',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'view',
  idempotency: ({ command_id }) => command_id,
  check: interactionReply,
  handler(call) {
    const { db, context, now, payload } = call;
    const { action, id, active, expected_revision } = payload;
    // Authors can like their own content, but their views and "not interested" are answered
    // without being stored.
    const isOwn = publishedContent(call, id).author_id === context.id;
    if (action === 'view' && !active) refuse(400, 'view_cannot_be_undone');
    const mark = markOf(call, id, action);
    // Two tabs that want the same both have their way, whatever revision they saw.
    if (mark.active !== active && (!isOwn || action === 'like')) {
      if (mark.revision !== expected_revision) refuse(409, 'interaction_changed');
      db.run(setMark, id, action, context.id, active, now);
    }
    return replyOf(call, id);
  },
  // Nothing of the first reply is kept: a repeated command builds a new one, with the item as it
  // is by then.
  remember: () => ({}),
  again: (call) => replyOf(call, call.payload.id),
});
