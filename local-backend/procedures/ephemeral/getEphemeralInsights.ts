/*
 * Shows an author who viewed and who liked one of their stories or reels. Once the author is
 * confirmed, `peopleOf` runs for each kind of mark and joins the marks to identity cards, while
 * the totals are counted separately and are not bound by the limit. There is no second page: the
 * cursor can only be null, and `has_more` just tells that the list was cut.
 */
import { exact, integer, oneOf, optional, uuid } from '#core/data/exact.ts';
import { insightsReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, mayAct } from '../../domain/contexts.ts';
import { type Call, visibleContent } from '../../domain/ephemeral/access.ts';
import { countMarks, isInReach, type MarkKind } from '../../domain/ephemeral/records.ts';
import { identityCards } from '../../domain/identities.ts';

const question = exact({
  ...actingMembers,
  id: uuid,
  limit: optional(integer(1, 50)),
  cursor: optional(oneOf(null)),
});

function peopleOf({ db, context }: Call, contentId: string, kind: MarkKind, limit: number) {
  // One mark more than the limit is read as a probe: with a limit of 50, a 51st row sets `hasMore`
  // and is not returned.
  const marks = db.all<{ context_id: string; created_at: string; updated_at: string }>(
    `SELECT * FROM ephemeral_mark WHERE content_id = ?2 AND kind = ?3 AND active AND ${isInReach}
     ORDER BY updated_at DESC LIMIT ?4`,
    context.id,
    contentId,
    kind,
    limit + 1,
  );
  const ids = marks.map(({ context_id }) => context_id);
  const cards = identityCards(db, ids);
  // Someone without an identity card stays in the list, with type, name and avatar undefined. The
  // mark's creation is given as the first viewing only for views; likes get null.
  const people = marks.slice(0, limit).map(({ context_id, created_at, updated_at }) => ({
    id: context_id,
    context_id,
    context_type: cards.get(context_id)?.type,
    display_name: cards.get(context_id)?.name,
    avatar_asset_id: cards.get(context_id)?.avatarAssetId,
    first_viewed_at: kind === 'view' ? created_at : null,
    created_date: created_at,
    updated_date: updated_at,
  }));
  return { people, hasMore: marks.length > limit };
}

/** Only the author learns who watched. */
export default defineProcedure({
  name: 'get_ephemeral_insights',
  actor: 'context',
  accepts: question,
  check: insightsReply,
  handler(call) {
    const { context, payload } = call;
    const { id, limit = 50 } = payload;
    // Being the author is not enough: the context must also pass `mayAct`, or it gets the same
    // refusal as a stranger.
    if (visibleContent(call, id).author_id !== context.id || !mayAct(context)) {
      refuse(403, 'not_allowed');
    }
    const views = peopleOf(call, id, 'view', limit);
    const likes = peopleOf(call, id, 'like', limit);
    return {
      success: true,
      views_count: countMarks(call, id, 'view'),
      likes_count: countMarks(call, id, 'like'),
      views: views.people,
      likes: likes.people,
      has_more: { views: views.hasMore, likes: likes.hasMore },
    };
  },
});
