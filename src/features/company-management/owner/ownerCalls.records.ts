/*
 * Binds each request of the company's owner side to the check its reply must pass and to an error
 * code. Four of the calls add a second check that compares the reply with what was asked, while
 * the lifecycle call derives its check from the command through `lifecycleReplyTo`.
 */
import { call } from '#backend/call.records.ts';
import { managementRequests } from '../adapter/managementRequests.records.ts';
import { profileRequests } from '../adapter/profileRequests.records.ts';
import { companyAnalytics, type FiguresRequest } from '../figures/analytics.records.ts';
import { companyIntelligence, intelligenceRequest } from '../figures/intelligence.records.ts';
import { type LifecycleCommand, lifecycleReplyTo } from '../lifecycle/lifecycle.records.ts';
import {
  companyManagement,
  type CompanyProfilePatch,
  companySaveReceipt,
} from './management.records.ts';

/**
 * Shape alone would let through a well-formed reply about another company, so the id must also be
 * the one asked for.
 */
const isOfCompany = (reply: { company: { id: string } }, asked: { companyId: string }) =>
  reply.company.id === asked.companyId;

/**
 * A request without `days` expects a reply for 30: with `days` left out, a reply of 30 passes and
 * one of 7 does not.
 */
const isAsAsked = (reply: { company_id: string; days: number }, asked: FiguresRequest) =>
  reply.company_id === asked.companyId && reply.days === (asked.days ?? 30);

/** What the owner page, the figures and the lifecycle send, with the rules of the replies. */
export const ownerCalls = {
  getManagement: call<{ companyId: string }>(profileRequests.getManagement)
    .replies(companyManagement, 'INVALID_COMPANY_EDITOR_PROJECTION')
    .where(isOfCompany),
  updateProfile: call<CompanyProfilePatch>(profileRequests.updateProfile)
    .replies(companySaveReceipt, 'INVALID_COMPANY_SAVE')
    .where(isOfCompany),
  getAnalytics: call<FiguresRequest>(managementRequests.getAnalytics)
    .replies(companyAnalytics, 'INVALID_COMPANY_ANALYTICS')
    .where(isAsAsked),
  getCompanyIntelligenceData: call<FiguresRequest>(intelligenceRequest)
    .replies(companyIntelligence, 'INVALID_COMPANY_INTELLIGENCE')
    .where(isAsAsked),
  manageLifecycle: call<LifecycleCommand>(managementRequests.manageLifecycle).repliesTo(
    lifecycleReplyTo,
    'LIFECYCLE_UNAVAILABLE',
  ),
};
