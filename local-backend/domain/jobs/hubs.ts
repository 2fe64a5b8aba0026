/*
 * Assembles the opening data of the work hub, for workers and companies, and of the company hub.
 * Both derive their counts and section rights from `mayAct`, so a reader who may not act for the
 * context gets null for the counts of its jobs and applications. That null means withheld or not
 * offered, unlike a 0.
 */
import type { CompanyHubReceipt, WorkHubReceipt } from '#features/jobs/hub/hub.records.ts';
import { applicationsOf } from '../applications/applications.ts';
import { answerTo, type Context, mayAct } from '../contexts.ts';
import { identityCard } from '../identities.ts';
import { currentMatches } from '../radar/matches.ts';
import type { Moment } from './announcements.ts';
import { discoverJobs, writeAccessOf } from './discovery.ts';
import { countOpenJobs } from './search.ts';

const unsupported = { supported: false, can_read: false, can_manage: false };
/**
 * The two flags are easily swapped: reading comes first. `section(true, manages)` lets every
 * reader see a section that only some may manage.
 */
const section = (can_read: boolean, can_manage: boolean) => ({
  supported: true,
  can_read,
  can_manage,
});

/**
 * Narrower than the figure in `workHub`, which counts applications in either direction.
 */
const countReceived = (moment: Moment, id: string) =>
  applicationsOf(moment, id).filter(({ direction }) => direction === 'received').length;

/**
 * A refusal in `discoverJobs`, such as a work path of another scope, fails the whole hub and not
 * just its list of jobs.
 */
export function workHub(
  moment: Moment,
  context: Context,
  asked: Parameters<typeof discoverJobs>[2],
): WorkHubReceipt {
  const { id, type } = context;
  const manages = mayAct(context);
  // A missing card leaves an empty name here, while `companyHub` cannot do without one.
  const name = identityCard(moment.db, type, id)?.name ?? '';
  return {
    ...discoverJobs(moment, context, asked),
    userProfile: type === 'worker' ? { id, full_name: name } : null,
    activeCompany: type === 'company' ? { id, name } : null,
    stats: {
      own_jobs: manages ? countOpenJobs(moment, id) : null,
      applications: manages ? applicationsOf(moment, id).length : null,
      agreements: null,
      stored_matches: currentMatches(moment, context).length,
    },
    sections: {
      jobs: section(true, manages),
      applications: section(manages, manages),
      stored_matches: section(true, manages),
      agreements: unsupported,
    },
    write_access: writeAccessOf(context),
  };
}

/**
 * The context must be that of a company: the type is not checked, and without a company card for
 * its id the destructuring throws.
 */
export function companyHub(moment: Moment, context: Context): CompanyHubReceipt {
  // Stricter than the work hub: whoever may not manage cannot read the jobs section either.
  const manages = mayAct(context);
  const { id, name, alias } = identityCard(moment.db, 'company', context.id)!;
  return {
    ...answerTo(context),
    context_type: 'company',
    activeCompany: { id, name, alias },
    stats: {
      open_jobs: manages ? countOpenJobs(moment, id) : null,
      received_applications: manages ? countReceived(moment, id) : null,
      agreements: null,
      stored_matches: null,
    },
    sections: {
      jobs: section(manages, manages),
      applications: section(manages, manages),
      publication: section(true, manages),
      agreements: unsupported,
      stored_matches: unsupported,
    },
    write_access: writeAccessOf(context),
  };
}
