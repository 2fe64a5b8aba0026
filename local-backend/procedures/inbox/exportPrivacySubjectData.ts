/*
 * Hands the owner of a context the packet for one of their own privacy requests. The handler
 * checks the role first, then finds the request through ownRequest, and builds the packet only
 * while that request is an export still in status 'requested'.
 */
import { exact, oneOf, text } from '#core/data/exact.ts';
import { exportReply } from '#features/settings/privacy/privacy.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { partialPacket } from '../../domain/privacy/packet.ts';
import { ownRequest } from '../../domain/privacy/requests.ts';

const command = exact({ ...actingMembers, action: oneOf('export_data'), request_id: text(1, 120) });

export default defineProcedure({
  name: 'export_privacy_subject_data',
  actor: 'context',
  accepts: command,
  check: exportReply,
  handler(call) {
    if (call.context.role !== 'owner') refuse(403, 'not_allowed');
    const { request_type, status } = ownRequest(call, call.payload.request_id);
    // A cancelled export and an open deletion request both end here with 409.
    if (request_type !== 'export' || status !== 'requested') refuse(409, 'request_not_open');
    return { ok: true as const, packet: partialPacket(call) };
  },
});
