/*
 * Pairs each request of the management area with the rule that its raw reply is read by. A call is
 * typed with the commands it takes and then bound either to one reader for all of its actions or
 * to a table that picks the reader by the command's `action`. A reader gets the reply first and
 * the sent command second, so a reply can be held against the company, and where it matters the
 * action, that it answers.
 */
import { call } from '#backend/call.records.ts';
import {
  checkInboundRequestReceipt,
  type InboundRequestCommand,
} from '#features/company-profile/requests/request.records.ts';
import { collectionRequests } from '../adapter/collectionRequests.records.ts';
import { inboundRequests } from '../adapter/inboundRequests.records.ts';
import { managementRequests } from '../adapter/managementRequests.records.ts';
import { profileRequests } from '../adapter/profileRequests.records.ts';
import { type CcnlCommand, validateCompanyCcnlProjection } from '../agreements/ccnl.records.ts';
import {
  type CollectionCommand,
  type CollectionKind,
  validateCompanyCollection,
} from '../collections/collection.records.ts';
import { type InventoryCommand, validateInboundInventory } from '../inbound/inbound.records.ts';
import { readRealityReply, type RealityRequest } from '../reality/reality.records.ts';
import {
  type TeamCommand,
  validateTeamProjection,
  validateTeamUserSearch,
} from '../team/team.records.ts';
import {
  checkVerificationReviewList,
  type VerificationReviewCommand,
} from '../verification/review.records.ts';
import {
  validateVerificationProjection,
  type VerificationCommand,
} from '../verification/verification.records.ts';

/**
 * Adds the company to a command type. Over a union the intersection goes to each member, so
 * `action` still tells the commands apart.
 */
type Of<Command> = Command & { companyId: string };
/**
 * The least that a shared reader needs to know of what was sent. As it asks for no other field,
 * one reader can stand under actions whose commands differ, such as `add` and `remove`.
 */
type Asking = Of<{ action: string }>;

/**
 * Projects and needs take the same commands, so `kind` is what tells their replies apart. It is
 * fixed here, next to the request, and no caller can mix the two.
 */
const collection = <Kind extends CollectionKind>(kind: Kind, request: Parameters<typeof call>[0]) =>
  call<Of<CollectionCommand | { action: 'list' }>>(request).readsWith(
    (data, { companyId, action }) => validateCompanyCollection(data, kind, companyId, action),
  );

/**
 * Also hands over the whole command, since company and action alone do not say which entry or page
 * was meant. `create` and `receipt` have a rule of their own: they are answered with a receipt.
 */
const inventory = (data: unknown, sent: Of<InventoryCommand>) =>
  validateInboundInventory(data, sent.companyId, sent.action, sent);
const team = (data: unknown, { companyId, action }: Asking) =>
  validateTeamProjection(data, companyId, action);
const verification = (data: unknown, { companyId }: Asking) =>
  validateVerificationProjection(data, companyId);
/**
 * A decision is read like the list it was taken from: the reply to `approve` must pass the same
 * rule as that to `list_pending`. No company is compared, as these lists are not those of one
 * company.
 */
const pending = (data: unknown) => checkVerificationReviewList(data, 'pending');
const verified = (data: unknown) => checkVerificationReviewList(data, 'verified');

/** What the sections of the management area send, with the rules of the replies. */
export const sectionCalls = {
  manageReality: call<RealityRequest>(profileRequests.manageReality).readsWith(readRealityReply),
  manageCollectiveAgreements: call<Of<CcnlCommand | { action: 'list'; include_removed?: boolean }>>(
    managementRequests.manageCollectiveAgreements,
  ).readsWith((data, { companyId }) => validateCompanyCcnlProjection(data, companyId)),
  manageProjects: collection('projects', collectionRequests.manageProjects),
  manageNeeds: collection('needs', collectionRequests.manageNeeds),
  manageInboundRequests: call<InboundRequestCommand | Of<InventoryCommand>>(
    inboundRequests.manageInboundRequests,
  ).readsByAction({
    create: checkInboundRequestReceipt,
    receipt: checkInboundRequestReceipt,
    list: inventory,
    viewed: inventory,
    contacted: inventory,
    replied: inventory,
    archive: inventory,
  }),
  manageMembers: call<
    Of<TeamCommand | { action: 'list' } | { action: 'search_users'; query: string }>
  >(managementRequests.manageMembers).readsByAction({
    search_users: validateTeamUserSearch,
    list: team,
    add: team,
    update_role: team,
    remove: team,
    reactivate: team,
  }),
  manageVerification: call<
    Of<VerificationCommand | { action: 'latest' }> | VerificationReviewCommand
  >(managementRequests.manageVerification).readsByAction({
    latest: verification,
    submit: verification,
    cancel: verification,
    list_pending: pending,
    in_review: pending,
    approve: pending,
    needs_changes: pending,
    reject: pending,
    list_verified: verified,
    suspend_badge: verified,
    reactivate_badge: verified,
  }),
};
