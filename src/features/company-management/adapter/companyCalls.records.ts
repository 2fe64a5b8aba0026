/*
 * Joins the company's request tables into one and ties reply checks to the requests whose answers
 * have a fixed shape. Order matters in the table: a later entry replaces an earlier one of the
 * same name, so the checked calls written out after the spreads take the place of the bare profile
 * requests. The readers of both profiles also use the command, which lets a reply be held against
 * the company that was asked for.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { flag, having, ifGiven, maybe, oneOf } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import {
  type ContentRequest,
  readCompanyPublicContent,
} from '#features/company-profile/content/content.records.ts';
import { validateCompanyPublicProjection } from '#features/company-profile/page/projection.records.ts';
import { checkPublicRealityReceipt } from '#features/company-profile/reality/realityCard.records.ts';
import { jobCalls } from '#features/jobs/adapter/jobCalls.records.ts';
import {
  type AuthoredReviewsRequest,
  checkPublicationReceipt,
  checkReviewPublicationPacket,
  type PublicationCommand,
} from '#features/profile/reviews/publication.records.ts';
import { ownerCalls } from '../owner/ownerCalls.records.ts';
import { sectionCalls } from '../section/sectionCalls.records.ts';
import { companyProfileTarget, companyUnmigratedOperations } from './companyFields.records.ts';
import { inboundRequests, type insightEventTypes } from './inboundRequests.records.ts';
import { profileRequests } from './profileRequests.records.ts';

/**
 * Each member is optional because an alias can stand in for the id, but a target with neither is
 * refused by `companyProfileTarget`.
 */
interface CompanyTarget {
  context_type?: ContextType;
  context_id?: string;
  alias?: string;
}

/**
 * Who is looking, kept apart from the company looked at in `CompanyTarget`.
 */
interface Viewing {
  viewer_context_type: ContextType;
  viewer_context_id: string;
}

/**
 * Narrower than what the request accepts, which also reads the spellings with underscores.
 * `targetType` may be left out because the request fills in 'company'.
 */
interface InsightEvent {
  companyId: string;
  eventType: (typeof insightEventTypes)[number];
  targetType?: string;
  targetId?: string;
  actorContextType: ContextType;
  actorContextId: string;
  extra?: Record<string, string | number | boolean | null>;
}

/**
 * A receipt may leave `ok` out, but one that says false does not pass.
 */
export const insightReceipt = having({ ok: ifGiven(oneOf(true)), counted: maybe(flag) });

/**
 * Undefined when only an alias was given, so the projection check then has no id to compare with.
 * The spread makes a plain object type, which fits a record with open keys where an interface does
 * not.
 */
const idOf = (target: CompanyTarget) => companyProfileTarget({ ...target }).context_id;

/** The requests with the rules of their replies. One without a rule gives `{ data: unknown }`. */
export const companyCalls = {
  ...companyUnmigratedOperations,
  ...profileRequests,
  ...sectionCalls,
  ...ownerCalls,
  getCollectiveAgreementCatalog: jobCalls.catalog,
  getPublicProfile: call<CompanyTarget & Viewing & { public_preview?: boolean }>(
    profileRequests.getPublicProfile,
  ).readsWith((data, asked) =>
    validateCompanyPublicProjection(data, idOf(asked), asked.public_preview),
  ),
  getAnonymousProfile: call<CompanyTarget>(profileRequests.getAnonymousProfile).readsWith(
    (data, asked) => validateCompanyPublicProjection(data, idOf(asked)),
  ),
  getPublicContent: call<ContentRequest>(profileRequests.getPublicContent).readsWith(
    readCompanyPublicContent,
  ),
  getAuthoredReviews: call<AuthoredReviewsRequest>(profileRequests.getAuthoredReviews).readsWith(
    checkReviewPublicationPacket,
  ),
  setReviewPublication: call<PublicationCommand>(profileRequests.setReviewPublication).readsWith(
    checkPublicationReceipt,
  ),
  getRealityCard: call<CompanyTarget & Viewing>(profileRequests.getRealityCard).readsWith((data) =>
    checkPublicRealityReceipt(data, true),
  ),
  trackInsightEvent: call<InsightEvent>(inboundRequests.trackInsightEvent).replies(
    insightReceipt,
    'INVALID_INSIGHT_RECEIPT',
  ),
};

export type CompanyOperations = Operations<typeof companyCalls>;
