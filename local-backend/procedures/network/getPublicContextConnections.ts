/*
 * Shows a visitor whom a given profile is connected with. The handler first settles whether the
 * account may see the profile at all, and refuses with the same 404 whether it is closed or kept
 * apart. It then reads the ids of all the connections this visitor may see and cuts the page out
 * of them in memory, so the count covers the whole list while cards are loaded for the page alone.
 */
import { contextType, exact, flag, integer, optional, text } from '#core/data/exact.ts';
import { publicConnectionsPage } from '#features/network/connections/networkList.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { companySightOf } from '../../domain/companies/sight.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { identityCards } from '../../domain/identities.ts';
import { isApart } from '../../domain/network.ts';
import { networkCard } from '../../domain/networkLists.ts';
import { sightOf } from '../../domain/workers/sight.ts';

const question = exact({
  context_type: contextType,
  context_id: text(1, 120),
  include_list: optional(flag),
  limit: optional(integer(1, 30)),
  offset: optional(integer(0)),
});

/** Leaves out whom the account `?2` is kept apart from, and workers whose profile is not public. */
const shown = `SELECT other_id FROM network_circle WHERE context_id = ?1
    AND other_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?2)
    AND other_id NOT IN (SELECT id FROM worker WHERE NOT is_public)
  ORDER BY ifnull((SELECT full_name FROM worker WHERE id = other_id),
    (SELECT name FROM company WHERE id = other_id)), other_id`;

export default defineProcedure({
  name: 'get_public_context_connections',
  // The payload names the profile that is looked at, so the visitor is known by the account alone.
  actor: 'account',
  accepts: question,
  check: publicConnectionsPage,
  handler({ db, account, payload }) {
    const { context_type: type, context_id: id, limit = 30, offset = 0 } = payload;
    const own = contextsOf(db, account.id);
    const isOwn = own.some((one) => one.type === type && one.id === id);
    // Being one's own profile outweighs being kept apart, so an account still reaches its own
    // contexts.
    const isApartFromIt = isApart(db, account.id, id) && !isOwn;
    // A company is open to its own people even when it is not operating. A worker is open as soon
    // as one viewer may see them: null asks as nobody in particular, then each context of the
    // account is tried.
    const isOpen =
      type === 'company'
        ? isOwn || companySightOf(db, null, id)?.isOperating
        : [null, ...own].some((viewer) => sightOf(db, viewer, id));
    if (isApartFromIt || !isOpen) refuse(404, 'profile_not_found');

    const all = db.all<{ other_id: string }>(shown, id, account.id).map((row) => row.other_id);
    const ids = payload.include_list === false ? [] : all.slice(offset, offset + limit);
    const cards = identityCards(db, ids);
    const next = offset + ids.length;
    // With 45 ids and a limit of 30, offset 0 gives next_offset 30; offset 30 gives 15 ids, next
    // is 45 and the list ends with null. The length test matters when include_list is false: next
    // would stay 0, below 45, and promise a page that brings the client no further.
    const has_more = ids.length > 0 && next < all.length;
    return {
      count_exact: true as const,
      connectionCount: all.length,
      connections: ids.map((one) => networkCard(cards.get(one)!)),
      pagination: { has_more, limit, offset, next_offset: has_more ? next : null },
    };
  },
});
