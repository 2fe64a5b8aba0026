/*
 * Defines the answers of the Work hub and the Company hub and refuses those that contradict
 * themselves or their request. Schemas check the single fields, and added rules check that rights,
 * figures and ids agree. isWorkHubOf compares a Work answer with its request, while most of the
 * Company rules need nothing but the answer.
 */
import { call, type Operations } from '#backend/call.records.ts';
import {
  also,
  type Checked,
  contextIdText,
  count,
  distinct,
  exact,
  flag,
  having,
  ifGiven,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { activityRequests } from '../adapter/activity.records.ts';
import { listedJob } from '../announcement/job.records.ts';
import {
  type DiscoveryFilters,
  discoveryPageSize,
  isPageOf,
  type JobCursor,
  jobPageMembers,
  scopeOf,
} from '../discovery/discovery.records.ts';
import { jobWriteAccess } from './activity.records.ts';

/**
 * An unsupported section may grant nothing: supported false with can_read true is refused. A
 * supported section may still have both rights false.
 */
const hubSection = also(
  exact({ supported: flag, can_read: flag, can_manage: flag }),
  ({ supported, can_read, can_manage }) => supported || (!can_read && !can_manage),
);
const supported = also(hubSection, (section) => section.supported);
const unsupported = also(hubSection, (section) => !section.supported);
/**
 * Null is a figure that was not given and stays distinct from a count of 0.
 */
const counter = nullable(count);

/**
 * Agreements may only be null among the figures and unsupported among the sections. Any other
 * value there fails the whole receipt, not just that field.
 */
export const workHubReceipt = exact({
  ...jobPageMembers,
  jobs: distinct(wholeList(listedJob, discoveryPageSize), ({ id }) => id),
  userProfile: nullable(
    having({ id: contextIdText, full_name: ifGiven(text()), available: ifGiven(flag) }),
  ),
  activeCompany: nullable(having({ id: contextIdText, name: ifGiven(text()) })),
  stats: exact({
    own_jobs: counter,
    applications: counter,
    agreements: oneOf(null),
    stored_matches: counter,
  }),
  sections: exact({
    jobs: hubSection,
    applications: hubSection,
    stored_matches: hubSection,
    agreements: unsupported,
  }),
  write_access: jobWriteAccess,
  applications_available: ifGiven(flag),
});
export type WorkHubReceipt = Checked<typeof workHubReceipt>;

export interface WorkHubRequest extends Pick<DiscoveryFilters, 'opportunity_scope' | 'work_path'> {
  limit?: number;
  cursor?: JobCursor | null;
}

/**
 * A next cursor must stay within the scope and account of the request, or the following page would
 * belong to another list. A cursor without an account id passes, because the expected one is put
 * in its place.
 */
function isWorkHubOf(hub: WorkHubReceipt, request: Acting & WorkHubRequest): boolean {
  // A worker is compared by the user profile, any other context by the company. A null record is
  // accepted, but one with a different id is not.
  const acting = hub.context_type === 'worker' ? hub.userProfile : hub.activeCompany;
  const { next_cursor: next } = hub;
  return (
    isPageOf(hub, request, request) &&
    (!next ||
      (scopeOf(next) === request.opportunity_scope &&
        (next.account_id ?? request.expected_account_id) === request.expected_account_id)) &&
    hub.jobs.length <= (request.limit ?? discoveryPageSize) &&
    (acting === null || acting.id === hub.context_id)
  );
}

/** Counters and rights must agree: who may not manage the company learns no figure. */
export const companyHubReceipt = also(
  exact({
    ok: oneOf(true),
    context_type: oneOf('company'),
    context_id: contextIdText,
    activeCompany: exact({
      id: contextIdText,
      name: text(1, undefined, /\S/),
      alias: nullable(contextIdText),
    }),
    stats: exact({
      open_jobs: counter,
      received_applications: counter,
      agreements: oneOf(null),
      stored_matches: oneOf(null),
    }),
    sections: exact({
      jobs: supported,
      applications: supported,
      publication: supported,
      agreements: unsupported,
      stored_matches: unsupported,
    }),
    write_access: jobWriteAccess,
  }),
  ({ context_id, activeCompany, stats, sections, write_access }) => {
    const { jobs, applications, publication } = sections;
    // Seven values that must all equal can_manage of the write access: four section rights, the
    // right to publish and the presence of two figures. With can_manage false, an open_jobs of 3
    // is refused, because a figure is present.
    const followRole = [
      ...[jobs, applications].flatMap(({ can_read, can_manage }) => [can_read, can_manage]),
      publication.can_manage,
      stats.open_jobs !== null,
      stats.received_applications !== null,
    ];
    // Reading the publication section stands apart from the role: it must be allowed even to
    // someone who may not manage the company.
    return (
      activeCompany.id === context_id &&
      publication.can_read &&
      followRole.every((right) => right === write_access.can_manage)
    );
  },
);
export type CompanyHubReceipt = Checked<typeof companyHubReceipt>;

export const hubCalls = {
  getWorkHub: call<Acting & WorkHubRequest>(activityRequests.getWorkHub)
    .replies(workHubReceipt, 'INVALID_WORK_HUB_RECEIPT')
    .where(isWorkHubOf),
  getCompanyHub: call<Acting>(activityRequests.getCompanyHub)
    .replies(companyHubReceipt, 'INVALID_COMPANY_HUB_RECEIPT')
    .where(isSameContext),
};
export type HubService = Operations<typeof hubCalls>;
