/*
 * Wires the path of a job, from publication and discovery through applications, matches and offers
 * to the agreement. One lazy adapter serves every capability but agreements, so the first call of
 * any of them loads it for the others. Agreements have their own module and switch, and are null
 * when that is off.
 */
import type { OwnedJobsService } from '#features/jobs/adapter/ownedJobs.records.ts';
import { createAgreementService } from '#features/jobs/agreements/agreementService.adapter.ts';
import {
  createDiscoveryFacade,
  createMatchFacade,
  createOwnedJobsFacade,
} from '../facades/actions.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const jobsAdapter = () => import('#features/jobs/adapter/jobs.adapter.ts');
const agreementsAdapter = () => import('#features/jobs/agreements/agreements.adapter.ts');

/** From publishing an announcement to the agreement about the work. */
export function jobServices({ client, options }: Wiring) {
  const jobs = lazy(jobsAdapter, (m) => m.createJobsAdapter(client));
  const { resolve, when } = planCapabilities(
    {
      'jobs.activity': jobs,
      'jobs.agreements': lazy(agreementsAdapter, (m) => m.createAgreementsAdapter(client)),
      'jobs.application_chat': jobs,
      'jobs.applications': jobs,
      'jobs.ccnl_catalog': jobs,
      'jobs.direct_offers': jobs,
      'jobs.discovery': jobs,
      'jobs.instant_matches': jobs,
      'jobs.owned_inventory': jobs,
      'jobs.publication': jobs,
      'jobs.saved_searches': jobs,
    },
    { 'jobs.agreements': options.agreementsEnabled },
  );
  // Discovery, matches and owned jobs pass through facades, the others are handed out as resolved.
  // `when` calls createAgreementService with the operations only if agreements are open. The cast
  // on ownedJobsService is for the compiler alone and checks nothing at run time.
  return {
    agreementService: when('jobs.agreements', createAgreementService),
    applicationChatService: resolve('jobs.application_chat'),
    applicationsService: resolve('jobs.applications'),
    discoveryService: createDiscoveryFacade(resolve('jobs.discovery')),
    jobActivityService: resolve('jobs.activity'),
    jobCatalogService: resolve('jobs.ccnl_catalog'),
    matchService: createMatchFacade(resolve('jobs.instant_matches')),
    offerService: resolve('jobs.direct_offers'),
    ownedJobsService: createOwnedJobsFacade(resolve('jobs.owned_inventory')) as OwnedJobsService,
    publicationService: resolve('jobs.publication'),
    savedSearchesService: resolve('jobs.saved_searches'),
  };
}
