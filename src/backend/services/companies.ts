/*
 * Builds the services for a company's page and its management, nearly all as views of one lazy
 * adapter. The adapter is listed under many capability names, and each service takes the
 * operations of one or two of them. Four names have a switch and give null when it is off. The
 * results go to screens and, as part of the neighbours, to the proof services' caller.
 */
import { brandMediaPolicy } from '#features/company-management/adapter/brandMedia.records.ts';
import { createCompanyLifecycleService } from '#features/company-management/lifecycle/lifecycleService.adapter.ts';
import { createProfileImagesAdapter } from '#features/profile/images/profileImages.adapter.ts';
import { expose } from '../boundaries.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

/** A company's page and its management: one adapter serves both. */
export function companyServices({ client, options, live }: Wiring) {
  // The third argument holds members that exist before the module is loaded. Image operations and
  // the media policy are therefore at hand at once, and reading the policy fetches nothing.
  const company = lazy(
    () => import('#features/company-management/adapter/company.adapter.ts'),
    (m) => m.createCompanyAdapter(client),
    {
      ...createProfileImagesAdapter(client, 'company'),
      getProfileMediaPolicy: () => brandMediaPolicy,
    },
  );
  const { resolve, given } = planCapabilities(
    {
      'company.analytics': company,
      'company.brand_media': company,
      'company.ccnl_catalog': company,
      'company.ccnl_declarations': company,
      'company.inbound_insights': company,
      'company.intelligence': company,
      'company.lifecycle': company,
      'company.management': company,
      'company.members': company,
      'company.needs': company,
      'company.profile_write': company,
      'company.projects': company,
      'company.public_content': company,
      'company.public_profile': company,
      'company.reality': company,
      'company.verification': company,
      'reviews.author_publication': company,
    },
    {
      'company.intelligence': options.companyIntelligenceEnabled,
      'company.public_content': options.companyPublicContentEnabled,
      'company.reality': options.companyRealityEnabled,
      'reviews.author_publication': options.reviewPublicationEnabled,
    },
  );
  // One capability is split into two services, each promising a single operation: one manages
  // inbound requests, the other tracks insight events.
  const inbound = resolve('company.inbound_insights');
  // Where two capabilities are spread into one object, the later wins on an equal name. Freezing
  // keeps a screen from changing a service that others share.
  return {
    companyAnalyticsService: resolve('company.analytics'),
    companyCcnlService: Object.freeze({
      ...resolve('company.ccnl_declarations'),
      ...resolve('company.ccnl_catalog'),
    }),
    companyCollectionsService: Object.freeze({
      ...resolve('company.projects'),
      ...resolve('company.needs'),
    }),
    companyEditorService: Object.freeze({
      ...resolve('company.management'),
      ...resolve('company.profile_write'),
      ...live,
    }),
    companyInboundService: expose('company.inbound_insights', inbound, ['manageInboundRequests']),
    companyInsightService: expose('company.inbound_insights', inbound, ['trackInsightEvent']),
    companyIntelligenceService: given('company.intelligence'),
    companyLifecycleService: createCompanyLifecycleService(resolve('company.lifecycle')),
    companyMediaService: resolve('company.brand_media'),
    companyProfileService: resolve('company.public_profile'),
    companyPublicContentService: given('company.public_content'),
    companyRealityService: given('company.reality'),
    companyTeamService: resolve('company.members'),
    companyVerificationService: resolve('company.verification'),
    reviewPublicationService: given('reviews.author_publication'),
  };
}
