/*
 * Joins the job requests with the rules that read their replies. The spreads come first and the
 * single entries last, so `create`, `manage` and `catalog` replace the bare requests of the same
 * name; moved above the spreads, they would lose their rules again.
 */
import { call, type Operations } from '#backend/call.records.ts';
import type { JobPublicationPayload } from '#features/job-publication/rules/attempt.records.ts';
import {
  validateEditReceipt,
  validatePublicationReceipt,
} from '#features/job-publication/rules/receipts.records.ts';
import { ccnlCatalogPage } from '../announcement/ccnl.records.ts';
import { discoveryCalls } from '../discovery/discovery.records.ts';
import { activityCalls } from '../hub/activity.records.ts';
import { hubCalls } from '../hub/hub.records.ts';
import { savedSearchCalls } from '../saved-searches/savedSearch.records.ts';
import { applicationCalls } from './applicationCalls.records.ts';
import { jobRequests } from './jobRequests.records.ts';
import { manageOwnedJobs } from './ownedJobs.records.ts';

/**
 * These are the canonical names only; the request also takes aliases, which this type does not
 * offer.
 */
export interface CcnlCatalogFilters {
  search?: string;
  collective_agreement_id?: string;
  catalog_key?: string;
  cnel_code?: string;
  agreement_family?: string;
  include_levels?: boolean;
  /** Only what is valid on `effective_date`. */
  current_only?: boolean;
  include_non_primary?: boolean;
  effective_date?: string;
  limit?: number;
  cursor?: unknown;
  /** Only the agreements that `company_id` has declared. */
  company_only?: boolean;
  company_id?: string;
}

/** The requests with the rules of their replies. One without a rule gives `{ data: unknown }`. */
export const jobCalls = {
  ...jobRequests,
  ...applicationCalls,
  ...discoveryCalls,
  ...activityCalls,
  ...hubCalls,
  ...savedSearchCalls,
  create: call<JobPublicationPayload>(jobRequests.create).readsWith((data, command) => {
    // Publishing and editing share one operation, so the reply alone does not say which receipt is
    // due; the command does.
    const { edit_job_id: id, expected_revision: revision, opportunity_scope } = command;
    // A command with `edit_job_id` 'j1' and `expected_revision` 1 is read as an edit of j1 made at
    // revision 1. Without the id it is read as a new publication.
    return typeof id === 'string' && typeof revision === 'number'
      ? validateEditReceipt(data, command, { id, revision, opportunity_scope })
      : validatePublicationReceipt(data, command);
  }),
  manage: manageOwnedJobs,
  catalog: call<CcnlCatalogFilters>(jobRequests.catalog).replies(
    ccnlCatalogPage,
    'INVALID_CATALOG',
  ),
};

/**
 * Narrowed to one operation, so that code which only publishes can be given a small substitute.
 */
export type PublicationService = Pick<Operations<typeof jobCalls>, 'create'>;
export type JobCatalogService = Pick<Operations<typeof jobCalls>, 'catalog'>;
