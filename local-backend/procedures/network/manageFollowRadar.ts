/*
 * Counts the followers of a profile, tells whether a context follows it, and adds or removes that
 * follow. The checks run from the widest to the narrowest: the profile must be in sight, then a
 * count or a status is answered, and only a change goes on to need a role that may act.
 * Notifications are hinted to both sides when the follow really changed.
 */
import {
  contextType,
  count,
  exact,
  flag,
  having,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingContext, mayAct } from '../../domain/contexts.ts';
import { followerCount, isFollowing } from '../../domain/follows.ts';
import { identityCard } from '../../domain/identities.ts';
import { isApart } from '../../domain/network.ts';
import { sightOf } from '../../domain/workers/sight.ts';

const command = exact({
  action: oneOf('count', 'status', 'add', 'remove'),
  target_context_type: contextType,
  target_context_id: text(1, 120),
  follower_context_type: optional(contextType),
  follower_context_id: optional(text(1, 120)),
});
const reply = having({ success: oneOf(true), is_in_radar: optional(flag), count: optional(count) });

export default defineProcedure({
  name: 'manage_follow_radar',
  // The acting context has other names here, and a count has none: the handler proves it.
  actor: 'account',
  accepts: command,
  check: reply,
  handler({ db, account, payload, now, hint }) {
    const { action, target_context_type: type, target_context_id: id } = payload;
    // A count is asked by the account itself, so there is no follower, and the checks below fall
    // back to the account's id and to a viewer of null.
    const follower =
      action === 'count'
        ? null
        : actingContext(db, account.id, payload.follower_context_type, payload.follower_context_id);
    const isInSight =
      identityCard(db, type, id) &&
      !isApart(db, (follower ?? account).id, id) &&
      (type === 'company' || sightOf(db, follower, id));
    // Whom one can no longer see can still be taken off the Radar.
    if (!isInSight && action !== 'remove') refuse(404, 'profile_not_found');
    if (!follower) return { success: true as const, count: followerCount(db, id) };

    const wasFollowing = isFollowing(db, follower.id, id);
    // Answered before the role is checked, so a member who may not act for the company can still
    // read whether it follows the profile.
    if (action === 'status') return { success: true as const, is_in_radar: wasFollowing };
    if (!mayAct(follower)) refuse(403, 'role_not_allowed');
    if (follower.id === id) refuse(400, 'own_profile');
    if (action === 'remove') {
      // Deletes nothing if there was no follow, so a repeated 'remove' succeeds like the first. A
      // repeated 'add' skips the insert below and leaves the one row with its id.
      db.run('DELETE FROM network_follow WHERE follower_id = ? AND target_id = ?', follower.id, id);
    } else if (!wasFollowing) {
      db.insert('network_follow', {
        id: newId(),
        follower_type: follower.type,
        follower_id: follower.id,
        target_type: type,
        target_id: id,
        created_at: now,
      });
    }
    // True only for a real change: 'add' while not following compares false with true and hints,
    // 'add' while already following compares true with true and stays quiet.
    if (wasFollowing !== (action === 'add')) {
      hint(notifications, follower.id);
      hint(notifications, id);
    }
    return { success: true as const, is_in_radar: action === 'add' };
  },
});
