/*
 * Changes the connection between the acting context and another profile: a request, its
 * acceptance, rejection or cancellation, or the removal of a connection. The client sends the
 * revision and the write version it last saw, and the change goes through only if both still hold
 * and the current status allows the action. The tie is changed first; announcements, notices and
 * hints follow from the new state. A repeated mutation id gets the first receipt back.
 */
import { contextType, either, exact, hash, integer, oneOf, text, uuid } from '#core/data/exact.ts';
import type { NoticeType } from '#core/routing/notificationLinks.ts';
import {
  type ConnectionAction,
  connectionEnds,
  connectionReceipt,
  connectionStarts,
} from '#features/network/connections/connection.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { endAnsweredQuestions } from '../../domain/follows.ts';
import { identityCard, isPresent } from '../../domain/identities.ts';
import { changeTie, otherSide, tieBetween } from '../../domain/network.ts';
import { notify } from '../../domain/notifications.ts';
import { announceBetween } from '../../domain/posts/notices.ts';
import { announceProofsBetween } from '../../domain/proofs/parties.ts';

const unchanged = {
  ...actingMembers,
  expected_revision: integer(0),
  expected_write_version: hash,
  mutation_id: uuid,
};
/**
 * A request names a profile, since there may be no connection yet. The other actions name the
 * connection, and the handler finds the other side from it.
 */
const command = either(
  exact({
    ...unchanged,
    action: oneOf('request'),
    target_context_type: contextType,
    target_context_id: text(1, 120),
  }),
  exact({
    ...unchanged,
    action: oneOf('accept', 'reject', 'cancel', 'remove'),
    connection_id: uuid,
  }),
);

/** Who is turned down or left sees it on their screen, and gets no notice of it. */
const notices: Partial<Record<ConnectionAction, [type: NoticeType, title: string, did: string]>> = {
  request: ['connection_request', 'Richiesta di collegamento', 'vuole collegarsi con te.'],
  accept: ['connection_accepted', 'Nuovo collegamento', 'ha accettato la tua richiesta.'],
};

export default defineProcedure({
  name: 'manage_network_command',
  actor: 'context',
  accepts: command,
  // Ties a resend to its first run. Without it, a retry after a lost reply would meet the revision
  // its own first run had raised, and be refused with 409.
  idempotency: ({ mutation_id }) => mutation_id,
  check: connectionReceipt,
  handler(call) {
    const { db, context, payload } = call;
    const { action, mutation_id, expected_write_version: version } = payload;
    // Whichever way the other side is found, it ends up as a type and an id, so the checks and the
    // change below are the same for all actions. An unknown connection gives the same 404 as an
    // unknown profile.
    const other =
      payload.action === 'request'
        ? { type: payload.target_context_type, id: payload.target_context_id }
        : otherSide(db, context, payload.connection_id);
    if (!other || !identityCard(db, other.type, other.id)) refuse(404, 'profile_not_found');
    // A page that was open before may still offer it. Nobody is left who could answer.
    if (action === 'request' && !isPresent(db, other.id)) refuse(404, 'profile_not_found');
    if (other.id === context.id) refuse(400, 'own_profile');
    const tie = tieBetween(db, context, other);
    // If two screens both read revision 4, the first command passes and moves the tie to 5; the
    // second still expects 4 and gets 409, and has to read again. The version does the same for
    // the acting context's authority.
    const isUnchanged =
      tie.status === connectionStarts[action] &&
      tie.revision === payload.expected_revision &&
      version === context.authorityVersion;
    if (!isUnchanged) refuse(409, 'connection_changed');

    const status = connectionEnds[action];
    const revision = tie.revision + 1;
    // The returned id goes into the receipt and the notice, because a request comes without a
    // connection id of its own.
    const connection_id = changeTie(call, context, other, { status, revision });
    announceProofsBetween(call, context, other);
    if (action === 'accept' || action === 'remove') announceBetween(call, context, other);
    for (const { id } of [context, other]) endAnsweredQuestions(db, id);
    const notice = notices[action];
    if (notice) {
      // The title and the end of the message come from the table above; the sender's name is put
      // in front, as in '<name> vuole collegarsi con te.' A new entry there has to read well after
      // a name.
      const [type, title, did] = notice;
      notify(call, {
        to: other,
        by: context,
        type,
        title,
        message: `${identityCard(db, context.type, context.id)!.name} ${did}`,
        entity: { type: 'connection', id: connection_id },
        metadata: { connection_id },
      });
    } else call.hint(notifications, other.id);
    call.hint(notifications, context.id);
    return {
      ok: true as const,
      context_type: context.type,
      context_id: context.id,
      connection_id,
      status,
      revision,
      mutation_id,
      already_applied: false,
      write_access: { can_manage: true, version },
    };
  },
  // Keeps the first receipt as it was, status and revision included, even if the connection has
  // moved on since; already_applied is the one field that differs.
  again: ({ first }) => ({ ...first, already_applied: true }),
});
