/*
 * Serves both sides of a company's inbound requests under one name. The member `workerProfileId`
 * decides the path: a payload without it goes to the inventory in the account's name, while one
 * with it acts as that worker, who either creates a request or asks for the receipt of an earlier
 * one.
 */
import { either, exact, oneOf } from '#core/data/exact.ts';
import { inboundInventory } from '#features/company-management/inbound/inbound.records.ts';
import { inboundRequestReceipt } from '#features/company-profile/requests/request.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { inventoryCommand, manageInventory } from '../../domain/companies/inbox.ts';
import {
  findSentRequest,
  newRequest,
  senderMembers,
  sendRequest,
} from '../../domain/companies/requests.ts';
import { actingContext } from '../../domain/contexts.ts';

const ofSender = either(newRequest, exact({ ...senderMembers, action: oneOf('receipt') }));
const command = either(ofSender, inventoryCommand);
const reply = either(inboundRequestReceipt, inboundInventory);

export default defineProcedure({
  name: 'manage_company_inbound_requests',
  actor: 'account',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, account, payload } = call;
    if (!('workerProfileId' in payload)) return manageInventory(call, account.id, payload);
    const worker = actingContext(db, account.id, 'worker', payload.workerProfileId);
    const found =
      payload.action === 'create'
        ? sendRequest(call, worker, payload)
        : findSentRequest(db, worker.id, payload.client_request_id);
    // A receipt is looked up by worker and client_request_id, without the company. If the request
    // found belongs to another company than the payload names, the list stays empty, just as when
    // nothing is found.
    return {
      ok: true as const,
      scope: 'created_request' as const,
      action: payload.action,
      can_manage: false as const,
      requests: found?.company_id === payload.companyId ? [found] : [],
    };
  },
});
