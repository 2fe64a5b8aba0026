/*
 * Holds what can be asked about connections and what a reply must look like, for three kinds of
 * reader: the network list with its commands, those who need little more than its counts, and
 * visitors of a profile. One set of rules describes the question for the first two. A reply must
 * fit its record and then agree with what was sent, so the list controller can follow cursors
 * without testing them again.
 */
import { call, echoes } from '#backend/call.records.ts';
import { actor, context, passed } from '#backend/commandParts.records.ts';
import { always, given, part, rpc, together } from '#backend/operation.records.ts';
import {
  also,
  characters,
  type Checked,
  contextIdText,
  contextType,
  count,
  distinct,
  exact,
  flag,
  having,
  integer,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { writeAccess } from './connection.records.ts';
import {
  cardProfilePath,
  identityCardMembers,
  networkIdentityCard,
} from './identityCard.records.ts';

/**
 * The views a store can show. `active` is not among them; `listedView` adds it for a question.
 */
export const networkViews = ['accepted', 'received', 'sent', 'blocked'] as const;
export type NetworkView = (typeof networkViews)[number];
/** `active` is everything but the blocked. */
export const listedView = oneOf('active', ...networkViews);

/**
 * A row carries what a command on it needs: `revision` becomes the expected one, and
 * `allowed_actions` decides which actions the store will send. `removed` is no status here, so a
 * row that has it does not fit.
 */
const connection = exact({
  id: contextIdText,
  status: oneOf('pending', 'accepted', 'blocked', 'rejected', 'cancelled'),
  /** Incoming: the other party asked. */
  direction: oneOf('incoming', 'outgoing'),
  revision: count,
  allowed_actions: distinct(wholeList(oneOf('request', 'accept', 'reject', 'cancel', 'remove'))),
  other_context_type: contextType,
  other_context_id: contextIdText,
  other: nullable(networkIdentityCard),
  conversation_id: nullable(contextIdText),
  created_at: maybe(text()),
  accepted_at: maybe(text()),
});
export type NetworkConnection = Checked<typeof connection>;

/**
 * Gives the figures and the flags that say whether each is exact the same keys, so the two can be
 * read side by side.
 */
const forEachCount = <T>(rule: Rule<T>) =>
  exact({
    total: rule,
    accepted: rule,
    pending_incoming: rule,
    pending_outgoing: rule,
    blocked: rule,
  });

const insights = exact({
  connections_this_week: nullable(count),
  radar_this_week: nullable(count),
  opportunities_to_review: nullable(count),
  week_start: maybe(text()),
  /** False marks a figure as a lower bound. */
  exact: maybe(mapOf(flag)),
});
export type NetworkInsights = Checked<typeof insights>;

/**
 * The two must agree: more rows without a cursor are refused, and so is a cursor on the last page.
 * The list controller relies on it, since a null cursor would make it read the first page again.
 */
const pagination = also(
  exact({ has_more: flag, next_cursor: nullable(text(1)), limit: integer(1, 50) }),
  ({ has_more, next_cursor }) => has_more === (next_cursor !== null),
);

/** A page of one view, with what a command on its rows must name. Only the first has the summary. */
export const networkCommandsPage = exact({
  ok: oneOf(true),
  context_type: contextType,
  context_id: contextIdText,
  items: distinct(wholeList(connection, 50), ({ id }) => id),
  counts: nullable(forEachCount(count)),
  counts_exact: nullable(forEachCount(flag)),
  insights: nullable(insights),
  pagination,
  write_access: writeAccess,
});
export type NetworkCommandsPage = Checked<typeof networkCommandsPage>;
/**
 * All three may be null, as on later pages, so the list keeps those of its first page.
 */
export type NetworkSummary = Pick<NetworkCommandsPage, 'counts' | 'counts_exact' | 'insights'>;

/**
 * The same list for those who only read. The header's dot needs no more than this; the chat checks the
 * rows itself.
 */
export const contextNetworkPage = having({
  success: oneOf(true),
  context: having({ type: contextType, id: contextIdText }),
  view: listedView,
  counts: maybe(having({ pending_incoming: maybe(count), accepted: maybe(count) })),
  counts_exact: maybe(having({ pending_incoming: maybe(flag), accepted: maybe(flag) })),
});
export type ContextNetworkPage = Checked<typeof contextNetworkPage>;

/** Whom a profile is connected with, for its visitors. */
export const publicConnectionsPage = also(
  having({
    count_exact: oneOf(true),
    connectionCount: count,
    connections: wholeList(
      also(having(identityCardMembers), (card) => cardProfilePath(card) !== null),
      30,
    ),
    pagination: having({
      has_more: flag,
      limit: integer(1, 30),
      offset: count,
      next_offset: nullable(count),
    }),
  }),
  ({ connectionCount, connections: { length }, pagination: { has_more, offset, next_offset } }) =>
    connectionCount >= length &&
    (has_more ? length > 0 && next_offset === offset + length : next_offset === null),
);
export type PublicConnectionsPage = Checked<typeof publicConnectionsPage>;

/** What a list of connections can be asked for. */
export const listQuestion = {
  view: optional(listedView),
  search: optional(characters(0, 80)),
  limit: optional(integer(1, 50)),
  cursor: maybe(text()),
  include_summary: optional(flag),
  timezone_offset_minutes: optional(integer(-840, 840)),
};
/**
 * Derived from the rules above, so a question has no member without a rule.
 */
export type ListQuestion = {
  [Name in keyof typeof listQuestion]?: Checked<(typeof listQuestion)[Name]>;
};

/** A first page has no cursor, and null is never sent for it. */
export const cursorPart = (code: string) =>
  together(
    part(['cursor'], (command, sent) =>
      command.cursor === null ? {} : given('cursor', text(), code).read(command, sent),
    ),
  );

const badRead = 'INVALID_NETWORK_READ';
const { cursor: _, ...filters } = listQuestion;

/**
 * The parts follow from `filters`: a rule added to `listQuestion` is used here, and its name
 * passed on by `getContextNetwork`, without a change to either.
 */
export const readList = rpc('get_network_commands', 'INVALID_NETWORK_COMMAND', [
  always({ action: 'list' }),
  ...actor('INVALID_NETWORK_COMMAND'),
  ...Object.entries(filters).map(([name, rule]) => given(name, rule, badRead)),
  cursorPart(badRead),
]);

const badContext = 'INVALID_CONTEXT';

/**
 * Each call ties the reply to its question. Where no limit was sent, a page of the commands' list
 * must say 30 and hold no more rows than that. A next cursor equal to the one sent is refused,
 * because reading on would bring the same page again and again. Whoever asks for the summary must
 * get all three parts of it. For visitors the offset must match, with 0 where none was sent.
 */
export const networkListCalls = {
  getNetworkCommands: call<Acting & ListQuestion>(readList)
    .replies(networkCommandsPage, 'INVALID_NETWORK_PAGE')
    .where(echoes('context_type', 'context_id'))
    .where(
      (page, { limit = 30, cursor, include_summary }) =>
        page.items.length <= limit &&
        page.pagination.limit === limit &&
        !(cursor && page.pagination.next_cursor === cursor) &&
        (!include_summary || Boolean(page.counts && page.counts_exact && page.insights)),
    ),
  getContextNetwork: call<ProfileTarget & ListQuestion>(
    rpc('get_context_network', badContext, [
      ...context(badContext),
      passed(...Object.keys(filters)),
      cursorPart(badRead),
    ]),
  )
    .replies(contextNetworkPage, 'INVALID_NETWORK_SUMMARY')
    .where(
      ({ context: { type, id }, view }, sent) =>
        type === sent.context_type && id === sent.context_id && view === (sent.view ?? view),
    ),
  /** The context is the profile that is looked at, not the one who looks. */
  getPublicConnections: call<
    ProfileTarget & { include_list?: boolean; limit?: number; offset?: number }
  >(
    rpc('get_public_context_connections', badContext, [
      ...context(badContext),
      part(['include_list'], ({ include_list }) => ({ include_list: include_list !== false })),
      passed('limit', 'offset'),
    ]),
  )
    .replies(publicConnectionsPage, 'INVALID_PUBLIC_CONNECTIONS')
    .where((page, { offset = 0 }) => page.pagination.offset === offset),
};
