/*
 * Declares the Radar's questions, commands and replies, and binds them into the calls in
 * followCalls. A reply is first checked for its shape and then against what was asked: same view,
 * same context, a cursor that moves on. Only then does rowsOf turn the list belonging to the view
 * into rows of one form. Changes are held to less: a plain yes is enough, as long as nothing in
 * the reply contradicts it.
 */
import { call, echoes } from '#backend/call.records.ts';
import { context, passed } from '#backend/commandParts.records.ts';
import { byAction, needed, rpc, unsent, together } from '#backend/operation.records.ts';
import {
  also,
  anything,
  type Checked,
  contextIdText,
  contextType,
  count,
  either,
  flag,
  having,
  ifGiven,
  list,
  maybe,
  oneOf,
  optional,
  record,
  text,
} from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { targetParts } from '../connections/block.records.ts';
import type { Target } from '../connections/connection.records.ts';
import {
  identityCardMembers,
  type NetworkIdentityCard,
} from '../connections/identityCard.records.ts';
import { cursorPart } from '../connections/networkList.records.ts';

/* Whom a context keeps an eye on, and who keeps an eye on it: "Radar" on the Network page. */

export const radarView = oneOf('inbound', 'talents', 'companies', 'peers');
export type RadarView = Checked<typeof radarView>;

/**
 * Some cards carry their name as full_name. It is accepted here and folded into name by rowsOf, so
 * it goes no further.
 */
const identity = having({ ...identityCardMembers, full_name: maybe(text()) });
/**
 * Optional, so that a missing list can be told from an empty one: rowsOf rejects the first and
 * gives no rows for the second.
 */
const rows = optional(
  list(having({ radar_id: maybe(text(1)), target: maybe(identity), company: maybe(identity) })),
);
/**
 * Shared by both reading replies. The context members are loose on purpose of shape alone; isAbout
 * compares their values with the question, and also judges next_cursor.
 */
const echo = {
  success: oneOf(true),
  view: radarView,
  // The acting context, wherever the reply names one.
  context: maybe(record),
  context_type: optional(anything),
  context_id: optional(anything),
  pagination: maybe(having({ has_more: maybe(flag), next_cursor: optional(anything) })),
};

/**
 * Every list is optional because a reply need only bring the one its view uses. Which one that is
 * depends on the asking context too, so the check is left to rowsOf.
 */
export const radarNetworkRead = having({
  ...echo,
  talent_radar: rows,
  watched_companies: rows,
  outgoing: rows,
  inbound: optional(
    having({
      visible_profiles: rows,
      limited_profiles: rows,
      visible_companies: rows,
      limited_companies: rows,
    }),
  ),
});
export type RadarNetworkRead = Checked<typeof radarNetworkRead>;

export interface RadarRow {
  radar_id: string | null;
  identity: NetworkIdentityCard;
}

/** Each view has a list of its own in the reply. Null when that one is missing. */
function rowsOf(read: RadarNetworkRead, type: ContextType): RadarRow[] | null {
  // The default lets a reply without an inbound block fall through as two missing lists, giving
  // null instead of throwing.
  const { view, inbound = {} } = read;
  // An inbound view joins two lists, visible before limited. Otherwise a worker reads outgoing for
  // whichever view was asked, while a company has one list for talents and another for watched
  // companies.
  const lists =
    type === 'worker'
      ? view === 'inbound'
        ? [inbound.visible_companies, inbound.limited_companies]
        : [read.outgoing]
      : view === 'inbound'
        ? [inbound.visible_profiles, inbound.limited_profiles]
        : [view === 'talents' ? read.talent_radar : read.watched_companies];
  // One missing list is enough to give up: with visible_companies present and limited_companies
  // absent, the result is null, not half the followers.
  if (lists.includes(undefined)) return null;
  return lists
    .flatMap((found) => found!)
    .map(({ radar_id = null, target, company }) => {
      // An entry with neither target nor company still becomes a row, with a card that has no
      // members but an undefined name. An empty name gives way to full_name just as a missing one
      // does.
      const { full_name, ...card } = target ?? company ?? {};
      return { radar_id, identity: { ...card, name: card.name || full_name } };
    });
}

export const radarVisibilityList = having({
  ...echo,
  /** Those who follow without showing who they are. */
  private_entries: list(
    having({
      radar_id: maybe(text(1)),
      request_status: maybe(text()),
      private_label: maybe(text()),
    }),
  ),
  requests: list(
    having({
      radar_id: maybe(text(1)),
      role: maybe(text()),
      status: maybe(text()),
      can_share_after_reject: maybe(flag),
      requester_name: maybe(text()),
    }),
  ),
});
export type RadarVisibilityList = Checked<typeof radarVisibilityList>;

/**
 * Two forms of yes are accepted, and either alone will do.
 */
export const radarDone = either(having({ success: oneOf(true) }), having({ ok: oneOf(true) }));
/**
 * A status question must be answered with the flag itself; a bare success would not say how things
 * stand.
 */
export const radarFollowStatus = having({ is_in_radar: flag });
/** A change says how things stand now, or only that it was done. */
const radarFollowed = <const Is extends boolean>(is: Is) =>
  also(
    having({
      is_in_radar: ifGiven(oneOf(is)),
      success: ifGiven(oneOf(true)),
      ok: ifGiven(oneOf(true)),
    }),
    (reply) => reply.is_in_radar === is || Boolean(reply.success ?? reply.ok),
  );
export const radarFollowCount = having({ count: maybe(count) });

export interface RadarQuestion extends ProfileTarget {
  view: RadarView;
  search?: string;
  limit?: number;
  /**
   * Left out or null for a first page. A reply that hands this same cursor back is refused by
   * isAbout.
   */
  cursor?: string | null;
}
export type VisibilityAction = 'request' | 'approve' | 'reject' | 'share_after_reject';
/**
 * The ProfileTarget part is the acting context, and the other side is known only through radar_id.
 */
export type VisibilityCommand = ProfileTarget & { action: VisibilityAction; radar_id: string };
/**
 * The target is the profile being followed; the acting context goes into the follower members.
 */
export interface FollowCommand extends Target {
  action: 'count' | 'status' | 'add' | 'remove';
  /** A count needs none. */
  follower_context_type?: ContextType;
  follower_context_id?: string;
}

type RadarReply = RadarNetworkRead | RadarVisibilityList;

/** Null at the end. */
export const nextCursorOf = ({ pagination }: Pick<RadarReply, 'pagination'>) =>
  (pagination?.has_more ? (pagination.next_cursor as string | null) : null) ?? null;

/**
 * A context member that is missing or null counts as agreeing, but one that differs sinks the
 * reply. Asked for 'c1', a reply with context.id 'c2' fails even if its context_id is 'c1'.
 */
function isAbout(reply: RadarReply, sent: RadarQuestion): boolean {
  const next = nextCursorOf(reply);
  // The cursor is typed by a cast in nextCursorOf, so its value is tested here. It must also
  // differ from the one sent: asking with 'a' and getting 'a' again would fetch the same page
  // without end.
  return (
    [reply.context?.type, reply.context_type].every(
      (one) => (one ?? sent.context_type) === sent.context_type,
    ) &&
    [reply.context?.id, reply.context_id].every(
      (one) => (one ?? sent.context_id) === sent.context_id,
    ) &&
    (next === null || (text(1)(next) && next !== sent.cursor))
  );
}

const badContext = 'INVALID_CONTEXT';
const badReply = 'INVALID_RADAR_REPLY';
/**
 * Both reads take these same parts, so one question with its view, search and limit can be put to
 * either.
 */
const question = [
  ...context(badContext),
  passed('view', 'search', 'limit'),
  cursorPart(badContext),
];
const follower = [
  needed('follower_context_type', contextType, badContext),
  needed('follower_context_id', contextIdText, badContext),
];
const asFollower = rpc('manage_follow_radar', badContext, [...targetParts, ...follower]);
/**
 * Only count takes the follower parts through unsent(together(...)), in place of two needed ones;
 * the other actions demand both members.
 */
export const followOperation = byAction(
  {
    count: { ...asFollower, parts: [...targetParts, unsent(together(...follower))] },
    status: asFollower,
    add: asFollower,
    remove: asFollower,
  },
  'INVALID_ACTION',
);

/**
 * The four changes name one entry. The list action keeps the rpc but swaps the parts, as it has no
 * radar_id to give.
 */
const onEntry = rpc('manage_radar_visibility', badContext, [
  ...context(badContext),
  passed('radar_id'),
]);
const visibility = call<(RadarQuestion & { action: 'list' }) | VisibilityCommand>(
  byAction(
    {
      list: { ...onEntry, parts: question },
      request: onEntry,
      approve: onEntry,
      reject: onEntry,
      share_after_reject: onEntry,
    },
    'INVALID_ACTION',
  ),
).repliesByAction(
  {
    list: radarVisibilityList,
    request: radarDone,
    approve: radarDone,
    reject: radarDone,
    share_after_reject: radarDone,
  },
  badReply,
);
/**
 * Each change is bound to the outcome it should have, true after add and false after remove, so a
 * reply stating the opposite is refused even when it reports success.
 */
const follow = call<FollowCommand>(followOperation).repliesByAction(
  {
    count: radarFollowCount,
    status: radarFollowStatus,
    add: radarFollowed(true),
    remove: radarFollowed(false),
  },
  badReply,
);

/**
 * In getRadarNetwork the last where rejects a reply whose list is missing, which is what makes the
 * assertion in gives hold. For visibility only read is replaced, and its extra test touches
 * nothing but 'list': changes carry no view to compare. The cast keeps the per-action reply types
 * for callers.
 */
export const followCalls = {
  getRadarNetwork: call<RadarQuestion & { include_summary?: boolean }>(
    rpc('get_radar_network', badContext, [...question, passed('include_summary')]),
  )
    .replies(radarNetworkRead, badReply)
    .where(echoes('view'))
    .where((read, sent) => isAbout(read, sent) && rowsOf(read, sent.context_type) !== null)
    .gives((read, sent) => ({
      rows: rowsOf(read, sent.context_type)!,
      next_cursor: nextCursorOf(read),
    })),
  manageRadarVisibility: {
    ...visibility,
    read: visibility.where(
      (reply, sent) =>
        sent.action !== 'list' ||
        (radarVisibilityList(reply) && reply.view === sent.view && isAbout(reply, sent)),
    ).read,
  } as typeof visibility,
  manageFollowRadar: follow,
};
