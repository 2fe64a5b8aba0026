/*
 * Gives an owner the published reviews of its own profile, one page at a time, together with their
 * summary. The scope names the account, context, grant and current selection; it goes out with the
 * reply and also into the paging.
 */
import { exact, integer, optional } from '#core/data/exact.ts';
import {
  profileReviewsPacket,
  reviewsPageSize,
} from '#features/profile/reviews/reviews.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { pageCursor } from '../../domain/cursors.ts';
import {
  publishedReviews,
  reviewGrantOf,
  reviewsSummaryOf,
  selectionVersionOf,
} from '../../domain/reviews.ts';

const request = exact({ ...actingMembers, limit: optional(integer(1, 50)), cursor: pageCursor });
const mode = 'owner_published' as const;

export default defineProcedure({
  name: 'get_profile_reviews',
  actor: 'context',
  accepts: request,
  check: profileReviewsPacket,
  handler({ db, account, context, payload: { limit = reviewsPageSize, cursor } }) {
    // Checked before anything is read, so other members of the context get 403.
    if (context.role !== 'owner') refuse(403, 'owner_required');
    const scope = {
      account_id: account.id,
      context_type: context.type,
      context_id: context.id,
      mode,
      ...reviewGrantOf(context),
      selection_version: selectionVersionOf(db, context.id),
    };
    // A request may ask for up to 50, but gets no more than reviewsPageSize, which is also the
    // size when no limit is given.
    const asked = { cursor, limit: Math.min(limit, reviewsPageSize), scope };
    return {
      success: true as const,
      function_version: 'supabase-profile-reviews-owner-v1' as const,
      mode,
      scope,
      summary: reviewsSummaryOf(db, context.id, context.id),
      ...publishedReviews(db, context.id, context.id, asked),
    };
  },
});
