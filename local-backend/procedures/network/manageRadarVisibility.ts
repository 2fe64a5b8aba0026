/*
 * Lets someone followed by a hidden follower ask who it is, and lets the follower answer. Each
 * request is a small state machine kept in the follow's request_status: the steps table says who
 * may take a step, from which status and to which. 'list' shows both sides of it, the hidden
 * followers one may ask and the requests concerning one's own follows. Requests send a
 * notification; answers only refresh the screens.
 */
import { type Checked, either, exact, oneOf, text } from '#core/data/exact.ts';
import {
  radarDone,
  radarVisibilityList,
  type RadarVisibilityList,
  type VisibilityAction,
} from '#features/network/follows/follows.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers, type Party } from '../../domain/contexts.ts';
import {
  type Follow,
  followedType,
  isWatching,
  privateLabel,
  radarQuestion,
} from '../../domain/follows.ts';
import { identityCard } from '../../domain/identities.ts';
import { isNamed, readNetworkPage, searchText } from '../../domain/networkLists.ts';
import { notify } from '../../domain/notifications.ts';

const question = exact({ ...radarQuestion, action: oneOf('list') });
const command = either(
  question,
  exact({
    ...actingMembers,
    action: oneOf('request', 'approve', 'reject', 'share_after_reject'),
    radar_id: text(1, 120),
  }),
);
const reply = either(radarVisibilityList, radarDone);

type Status = Follow['request_status'];
/**
 * 'by' names the column that must hold the acting context: the target asks, the follower answers.
 * A request starts from null, so a rejected one cannot be asked again, while the follower may
 * still change their mind through 'share_after_reject'.
 */
const steps: Record<VisibilityAction, { by: keyof Follow; from: Status; to: Status }> = {
  request: { by: 'target_id', from: null, to: 'pending' },
  approve: { by: 'follower_id', from: 'pending', to: 'approved' },
  reject: { by: 'follower_id', from: 'pending', to: 'rejected' },
  share_after_reject: { by: 'follower_id', from: 'rejected', to: 'approved' },
};

/** Requests to answer stand beside whom they are about, and in the view that opens first. */
const entries = `SELECT * FROM network_follow_seen WHERE is_hidden AND (
  target_id = ?1 AND ?3 = 'inbound' AND ?2 = '' AND ${isWatching}
  OR follower_id = ?1 AND request_status IS NOT NULL AND (?3 = 'inbound' OR target_type = ?4)
    AND ${isNamed('target_id', '?2')})`;

/**
 * Returns hidden followers and requests from a single paged query. The order of the values
 * matters, as the query refers to them by number: ?1 the context, ?2 the search, ?3 the view, ?4
 * the followed type.
 */
function list(
  db: Database,
  { type, id }: Party,
  asked: Checked<typeof question>,
): RadarVisibilityList {
  const { view, cursor, limit } = asked;
  const search = searchText(asked.search);
  const values = [id, search, view, followedType(view)];
  const page = readNetworkPage<Follow>(db, entries, values, {
    cursor,
    limit,
    scope: { view, search },
  });
  // The page is split by which end of the follow the context is on. Limit and cursor count both
  // kinds together, so a limit of 10 may bring 3 private entries and 7 requests, or leave one list
  // empty.
  return {
    success: true,
    view,
    context: { type, id },
    private_entries: page.items
      .filter(({ target_id }) => target_id === id)
      .map((follow) => ({
        radar_id: follow.id,
        request_status: follow.request_status,
        private_label: privateLabel(follow),
      })),
    requests: page.items
      .filter(({ follower_id }) => follower_id === id)
      .map((follow) => ({
        radar_id: follow.id,
        role: 'responder',
        status: follow.request_status!,
        can_share_after_reject: follow.request_status === 'rejected',
        requester_name: identityCard(db, follow.target_type, follow.target_id)?.name,
      })),
    pagination: page.pagination,
  };
}

export default defineProcedure({
  name: 'manage_radar_visibility',
  actor: 'context',
  // Members of any role may look at the list, while asking and answering need one that may act for
  // the context.
  anyRole: ({ action }) => action === 'list',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload, hint } = call;
    if (payload.action === 'list') return list(db, context, payload);

    const { by, from, to } = steps[payload.action];
    const follow = db.get<Follow>(
      'SELECT * FROM network_follow_seen WHERE id = ?',
      payload.radar_id,
    );
    // An unknown id and an entry where the context stands on the wrong side give the same 404, so
    // a reply does not reveal whether the entry exists. A target that tries to approve its own
    // request ends here.
    if (follow?.[by] !== context.id) refuse(404, 'radar_entry_not_found');
    // The command has no id: sent again after a lost reply, it finds its work done.
    if (follow.request_status === to) return { success: true as const };
    // Approving before anything was asked finds null where 'pending' is needed and gets 409. A
    // follower who is no longer hidden has nothing left to answer, so that is refused as well.
    if (follow.request_status !== from || !follow.is_hidden) refuse(409, 'radar_entry_changed');

    // The row was read from network_follow_seen, which supplies is_hidden, but the status is
    // written to network_follow itself.
    db.update('network_follow', follow.id, { request_status: to });
    // Only a request reaches 'pending', so this branch addresses the follower. The target's name
    // may appear in the message, since the follower chose whom to follow; the follower's own name
    // stays out of it.
    if (to === 'pending') {
      notify(call, {
        to: { type: follow.follower_type, id: follow.follower_id },
        by: context,
        type: 'radar_visibility_request',
        title: 'Richiesta di visibilità',
        message: `${identityCard(db, context.type, context.id)!.name} chiede di sapere chi sei. Rispondi dal Radar del tuo Network.`,
        entity: { type: 'connection', id: follow.id },
        metadata: { connection_id: follow.id },
      });
    } else hint(notifications, follow.target_id);
    hint(notifications, context.id);
    return { success: true as const };
  },
});
