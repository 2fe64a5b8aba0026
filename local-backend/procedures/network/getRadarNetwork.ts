/*
 * Reads one page of the Radar for the acting context: who follows it in the 'inbound' view, whom
 * it follows in the others. Rows come from one of two queries, get their identity cards in one go,
 * and are split into visible and hidden entries. The reply's field names then depend on the view
 * and on whether a worker or a company is asking.
 */
import { exact, flag, optional } from '#core/data/exact.ts';
import { radarNetworkRead } from '#features/network/follows/follows.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import {
  type Follow,
  followedType,
  isWatching,
  privateLabel,
  radarQuestion,
} from '../../domain/follows.ts';
import { identityCards } from '../../domain/identities.ts';
import { isNamed, networkCard, readNetworkPage, searchText } from '../../domain/networkLists.ts';

const question = exact({ ...radarQuestion, include_summary: optional(flag) });

/** A search never finds a hidden follower: trying names would tell who it is. */
const inbound = `SELECT * FROM network_follow_seen
  WHERE target_id = ?1 AND ${isWatching} AND (?2 = '' OR NOT is_hidden) AND ${isNamed('follower_id', '?2')}`;
const outgoing = `SELECT * FROM network_follow
  WHERE follower_id = ?1 AND ${isNamed('target_id', '?2')} AND target_type = ?3`;

export default defineProcedure({
  name: 'get_radar_network',
  actor: 'context',
  accepts: question,
  check: radarNetworkRead,
  handler({ db, context, payload }) {
    const { view, cursor, limit } = payload;
    const search = searchText(payload.search);
    const isInbound = view === 'inbound';
    const { items, pagination } = readNetworkPage<Follow>(
      db,
      isInbound ? inbound : outgoing,
      [context.id, search, followedType(view)],
      { cursor, limit, scope: { view, search } },
    );
    // The end of the follow that is not the acting context, and so the one to show: the follower
    // when inbound, the target otherwise.
    const otherOf = (follow: Follow) => (isInbound ? follow.follower_id : follow.target_id);
    const cards = identityCards(db, items.map(otherOf));
    const visible = items
      .filter(({ is_hidden }) => !is_hidden)
      .map((follow) => ({ radar_id: follow.id, target: networkCard(cards.get(otherOf(follow))!) }));
    // A hidden follower goes out with the follow's id and a private label alone. Their card was
    // loaded with the others, but must not reach the reply. The radar_id is what
    // manage_radar_visibility takes to ask them who they are.
    const limited = items
      .filter(({ is_hidden }) => is_hidden)
      .map((follow) => ({
        radar_id: follow.id,
        target: { identity_limited: true, private_label: privateLabel(follow) },
      }));

    const ofWorker = isInbound
      ? { inbound: { visible_companies: visible, limited_companies: limited } }
      : { outgoing: visible };
    // For a company that looks outward the key itself varies: the 'companies' view fills
    // watched_companies, another outgoing view talent_radar. A worker's reply has one outgoing key
    // for both.
    const ofCompany = isInbound
      ? { inbound: { visible_profiles: visible, limited_profiles: limited } }
      : { [view === 'companies' ? 'watched_companies' : 'talent_radar']: visible };
    return {
      success: true as const,
      view,
      context: { type: context.type, id: context.id },
      ...(context.type === 'worker' ? ofWorker : ofCompany),
      pagination,
    };
  },
});
