/*
 * Lists and counts what stands between one context and others. The `ties` query merges connections
 * and the context's own blocks into rows of one shape, seen from that context's side.
 * `listConnections` filters and pages these rows, then adds cards, allowed actions and
 * conversations; `summarizeNetwork` counts the same rows, so both agree on what belongs to which
 * view.
 */
import { plain } from '#core/data/plain.ts';
import type { NetworkIdentityCard } from '#features/network/connections/identityCard.records.ts';
import type {
  ListQuestion,
  NetworkConnection,
} from '#features/network/connections/networkList.records.ts';
import { day } from '../core/clock.ts';
import type { Database, Value } from '../core/database.ts';
import type { Tools } from '../core/tools.ts';
import { type Context, mayAct, type Party } from './contexts.ts';
import { readTextPage } from './cursors.ts';
import { isWatching } from './follows.ts';
import { type IdentityCard, identityCards } from './identities.ts';
import { conversationBetween } from './chat/ties.ts';
import { openSignalCount } from './radar/signals.ts';

export const networkCard = (card: IdentityCard): NetworkIdentityCard => ({
  context_type: card.type,
  context_id: card.id,
  id: card.id,
  name: card.name,
  alias: card.alias,
  avatar: null,
  avatar_asset_id: card.avatarAssetId,
  label: card.label,
  job_title: card.headline,
});

/** SQL: name and alias of the context in `column` hold the words of `parameter`. */
export const isNamed = (column: string, parameter: string) => `(${parameter} = '' OR finds(
  ${parameter}, concat_ws(' ', (SELECT full_name FROM worker WHERE worker.id = ${column}),
    (SELECT name FROM company WHERE company.id = ${column}),
    '@' || (SELECT alias FROM alias WHERE alias.context_id = ${column}))))`;

/** Empty where somebody typed nothing but blanks. */
export const searchText = (search = '') => plain(search);

/** How the lists of the network are paged. */
export function readNetworkPage<T extends { id: string; created_at: string }>(
  db: Database,
  sql: string,
  values: readonly Value[],
  asked: { cursor?: string | null; limit?: number; scope: object },
) {
  // The default is filled in here so that `pagination` can report the limit that was really used.
  const { cursor, limit = 30, scope } = asked;
  const { items, ...page } = readTextPage<T>(db, sql, values, { cursor, limit, scope });
  return { items, pagination: { ...page, limit } };
}

interface Tie {
  /**
   * For a block this is the blocked party's id, not that of a connection, and the revision is a
   * constant 0.
   */
  id: string;
  view: keyof typeof byView;
  other_type: Party['type'];
  other_id: string;
  is_mine: number;
  revision: number;
  /**
   * For an accepted connection the time of acceptance, otherwise that of the request or the block.
   * Paging and the weekly count both go by it.
   */
  created_at: string;
}

/** Everything of the context `?1`, each with the time since which it stands as it does. */
const ties = `
  SELECT id, iif(status = 'accepted', status, iif(asker_id = ?1, 'sent', 'received')) AS view,
      iif(asker_id = ?1, asked_type, asker_type) AS other_type,
      iif(asker_id = ?1, asked_id, asker_id) AS other_id,
      asker_id = ?1 AS is_mine, revision, ifnull(accepted_at, created_at) AS created_at
    FROM network_connection
    WHERE (asker_id = ?1 OR asked_id = ?1) AND status IN ('pending', 'accepted')
  UNION ALL
  SELECT blocked_id, 'blocked', blocked_type, blocked_id, 1, 0, created_at
    FROM network_block WHERE blocker_id = ?1`;

/**
 * Requests sent and received share the status `pending` and differ in what may be done: only the
 * receiver can accept or reject, only the sender can cancel.
 */
const byView = {
  accepted: { status: 'accepted', actions: ['remove'] },
  received: { status: 'pending', actions: ['accept', 'reject'] },
  sent: { status: 'pending', actions: ['cancel'] },
  blocked: { status: 'blocked', actions: [] },
} as const;

/** One page of a context's own network, newest first. */
export function listConnections(db: Database, context: Context, question: ListQuestion) {
  const { view = 'accepted', cursor, limit } = question;
  const search = searchText(question.search);
  // `active` takes in accepted, received and sent ties, leaving out blocks. View and search are
  // part of the cursor's scope, as each combination is a different list.
  const { items, pagination } = readNetworkPage<Tie>(
    db,
    `SELECT * FROM (${ties})
     WHERE (view = ?2 OR ?2 = 'active' AND view <> 'blocked') AND ${isNamed('other_id', '?3')}`,
    [context.id, view, search],
    { cursor, limit, scope: { view, search } },
  );
  // Cards are fetched for the whole page at once; a party without one still gets its row, with
  // `other` null.
  const cards = identityCards(
    db,
    items.map(({ other_id }) => other_id),
  );
  const rows = items.map((tie): NetworkConnection => {
    const card = cards.get(tie.other_id);
    return {
      id: tie.id,
      status: byView[tie.view].status,
      direction: tie.is_mine ? 'outgoing' : 'incoming',
      revision: tie.revision,
      allowed_actions: mayAct(context) ? [...byView[tie.view].actions] : [],
      other_context_type: tie.other_type,
      other_context_id: tie.other_id,
      other: card ? networkCard(card) : null,
      conversation_id: conversationBetween(db, context.id, tie.other_id),
    };
  });
  return { items: rows, pagination };
}

/** Monday's midnight for somebody whose clock is that many minutes behind UTC. */
function weekStart(now: string, minutesBehind: number): string {
  // Positive west of Greenwich: 300 for UTC-5, -60 for UTC+1.
  const shift = minutesBehind * 60_000;
  // Shifted so that the UTC getters and setters read and set the local clock.
  const local = new Date(Date.parse(now) - shift);
  // Adding 6 modulo 7 turns Sunday's 0 into six days back and Monday's 1 into none. Wednesday
  // 02:00 UTC at 300 minutes behind is Tuesday 21:00 locally, so it goes back one day and the
  // result is Monday 05:00 UTC.
  const monday = local.setUTCHours(0, 0, 0, 0) - ((local.getUTCDay() + 6) % 7) * day;
  return new Date(monday + shift).toISOString();
}

export function summarizeNetwork({ db, now }: Tools, { type, id }: Party, question: ListQuestion) {
  // Without the flag no count is run at all.
  if (!question.include_summary) return { counts: null, counts_exact: null, insights: null };
  // A missing offset makes the week start at Monday's midnight in UTC.
  const week_start = weekStart(now, question.timezone_offset_minutes ?? 0);
  type Figures = Record<Tie['view'] | 'total' | 'connected' | 'followed', number>;
  // A request made weeks ago but accepted since Monday counts as `connected`, because `created_at`
  // then holds the acceptance. The aggregate gives a row of zeros for an empty network, so the
  // assertion holds.
  const figures = db.get<Figures>(
    `SELECT count(*) AS total,
       count(*) FILTER (WHERE view = 'accepted') AS accepted,
       count(*) FILTER (WHERE view = 'received') AS received,
       count(*) FILTER (WHERE view = 'sent') AS sent,
       count(*) FILTER (WHERE view = 'blocked') AS blocked,
       count(*) FILTER (WHERE view = 'accepted' AND created_at >= ?2) AS connected,
       (SELECT count(*) FROM network_follow WHERE target_id = ?1 AND created_at >= ?2
         AND ${isWatching}) AS followed
     FROM (${ties})`,
    id,
    week_start,
  )!;
  const { total, accepted, received, sent, blocked } = figures;
  // `total` includes the blocks, so it can exceed what the `active` view lists. The figures are
  // counted over all rows, not over a page, and are therefore marked exact.
  return {
    counts: { total, accepted, pending_incoming: received, pending_outgoing: sent, blocked },
    counts_exact: {
      total: true,
      accepted: true,
      pending_incoming: true,
      pending_outgoing: true,
      blocked: true,
    },
    insights: {
      connections_this_week: figures.connected,
      radar_this_week: figures.followed,
      opportunities_to_review: openSignalCount(db, { type, id }),
      week_start,
    },
  };
}
