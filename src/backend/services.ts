import { matchesMigrationContract } from '#core/release/buildEnvironment.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { createAdminAccountResetService } from '#features/admin/stub.controller.ts';
import { createGoogleCalendarService } from '#features/agenda/stub.controller.ts';
import {
  createChatServiceFacade,
  createChatSyncFacade,
  createMessageActionsFacade,
} from '#features/chat/stub.controller.ts';
import {
  createCompanyIntelligenceService,
  createCompanyLifecycleService,
} from '#features/company-management/stub.controller.ts';
import {
  createPostDraftSessions,
  createPostEditorDrafts,
  createPostShareRegistry,
} from '#features/composer/stub.controller.ts';
import { createPostWorkflowFromClient } from '#features/composer/workflow/postWorkflow.adapter.ts';
import { createEphemeralServices } from '#features/ephemeral/stub.controller.ts';
import { createAgreementService } from '#features/jobs/stub.controller.ts';
import { createPrivacyService } from '#features/notifications/stub.controller.ts';
import { createNewsService } from '#features/posts/news/newsService.adapter.ts';
import { createAdapters, type ErasureOptions } from './adapters.ts';
import { expose, exposeCapabilities } from './boundaries.ts';
import type { BackendClient, SessionStorage } from './client.records.ts';
import { createAccountErasureSession } from './erasure/erasureSession.ts';
import {
  createAgendaServiceFacade,
  createDigestFacade,
  createDiscoveryFacade,
  createMatchFacade,
  createOwnedJobsFacade,
  createTaxProfileFacade,
} from './facades/actions.ts';
import { createNetworkServiceFacade } from './facades/network.ts';
import { createPostServiceFacade } from './facades/posts.ts';
import { lazyAdapter } from './lazyAdapter.ts';
import {
  createLocationSearchAdapter,
  createLocationSearchFacade,
} from './locationSearch.adapter.ts';
import { type CapabilityName, workerCapabilities } from './manifest.ts';
import { createMusicServices } from './music.ts';
import { createCapabilityResolver, type Resolved } from './plan.ts';
import type { ApplicationServices, FeatureOptions } from './services.records.ts';

interface ServiceOptions extends FeatureOptions, ErasureOptions {
  /** Holds the journal of an account's erasure, which must survive a restart. */
  flowStorage: SessionStorage;
}

/** Capabilities that start-up may leave closed; all others are open. */
function gatesOf(options: FeatureOptions): Partial<Record<CapabilityName, boolean | undefined>> {
  return {
    'admin.account_reset': options.adminAccountResetEnabled,
    'admin.market_intelligence': options.marketIntelligenceEnabled,
    'admin.monitor_readonly': options.adminMonitorEnabled,
    'agenda.google_calendar': options.googleCalendarEnabled,
    'auth.oauth_consent': options.oauthConsentDeployment === 'native-auth-oauth-reviewed-v1',
    'ccnl.economics': options.cnelEconomicsEnabled,
    'chat.message_actions': matchesMigrationContract(options.chatMessageActionsDeployment),
    'company.intelligence': options.companyIntelligenceEnabled,
    'company.public_content': options.companyPublicContentEnabled,
    'company.reality': options.companyRealityEnabled,
    'jobs.agreements': options.agreementsEnabled,
    'news.editorial': options.newsEditorialEnabled,
    'premium.context': options.premiumEnabled,
    'privacy.account_erasure': options.accountErasureEnabled,
    'reviews.admin_moderation': options.reviewModerationEnabled,
    'reviews.author_publication': options.reviewPublicationEnabled,
    'reviews.owner_read': options.profileReviewsEnabled,
    // Not built yet. Profile pages do without these services, but not with ones that only fail.
    'evidence.endorsements_connections': false,
    'evidence.public': false,
    'reference.connections': false,
  };
}

/** Builds everything that screens call; nothing here asks the backend for anything. */
export function createSupabaseApplicationServices(
  client: BackendClient,
  options: ServiceOptions,
): ApplicationServices {
  const adapters = createAdapters(client, options);
  const gates = Object.entries(gatesOf(options));
  const closed = new Set(gates.filter(([, open]) => !open).map(([name]) => name));
  const planned = Object.keys(adapters).filter((name) => !closed.has(name));
  const { resolve } = createCapabilityResolver({
    plan: Object.fromEntries(planned.map((name) => [name, 'supabase'])),
    adapters: { supabase: adapters },
  });

  type Planned = keyof typeof adapters;
  type Operations<C extends Planned> = Resolved<typeof adapters, C>;
  /** Null where the capability is closed. */
  const given = <C extends Planned>(name: C) => (closed.has(name) ? null : resolve(name));
  const when = <C extends Planned, S>(name: C, make: (operations: Operations<C>) => S) =>
    closed.has(name) ? null : make(resolve(name));

  const notificationService = Object.freeze({
    ...resolve('notification.inbox'),
    ...resolve('notification.realtime'),
    ...resolve('notification.push'),
  });
  const live = resolve('notification.realtime');
  const managePracticalTest = resolve('practical.tests').manage;

  const postDraftVault =
    options.postDraftVault ??
    lazyAdapter(
      () => import('#storage/drafts/postDraftVault.ts'),
      (m) => m.createDefaultPostDraftVault({ projectId: options.projectRef, createRequestId }),
    );
  const drafts = {
    vault: postDraftVault,
    createRequestId,
    revokeObjectURL: (url: string) => URL.revokeObjectURL(url),
    isForeground: isDocumentVisible,
  };
  const ephemeral = options.ephemeralEnabled
    ? createEphemeralServices(client, {
        contractAccepted: options.ephemeralContractAccepted,
        erasureCovered: options.ephemeralErasureCovered,
        thumbnailReplacementDeployment: options.reelThumbnailReplacementDeployment,
      })
    : null;

  return {
    accountErasureService: when('privacy.account_erasure', (erasure) =>
      createAccountErasureSession(erasure, {
        storage: options.flowStorage,
        storageKey: `sb-${options.projectRef}-account-erasure`,
      }),
    ),
    adminAccountResetService: when('admin.account_reset', createAdminAccountResetService),
    adminMonitorService: given('admin.monitor_readonly'),
    // The agenda's own adapter refuses the calendar; the link is `googleCalendarService`.
    agendaService: createAgendaServiceFacade(adapters['agenda.persistence']),
    agreementService: when('jobs.agreements', createAgreementService),
    aliasChecksService: resolve('alias.owner_checks'),
    aliasService: resolve('alias.public_resolution'),
    applicationChatService: resolve('jobs.application_chat'),
    applicationsService: resolve('jobs.applications'),
    ccnlAdminService: resolve('ccnl.admin_status'),
    ccnlEconomicsService: given('ccnl.economics'),
    chatService: createChatServiceFacade(adapters['chat.text']),
    chatSyncService: createChatSyncFacade(adapters['chat.inventory_and_receipts']),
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
    companyInboundService: expose('company.inbound_insights', resolve('company.inbound_insights'), [
      'manageInboundRequests',
    ]),
    companyInsightService: expose('company.inbound_insights', resolve('company.inbound_insights'), [
      'trackInsightEvent',
    ]),
    companyIntelligenceService: when('company.intelligence', createCompanyIntelligenceService),
    companyLifecycleService: createCompanyLifecycleService(resolve('company.lifecycle')),
    companyMediaService: resolve('company.brand_media'),
    companyProfileService: resolve('company.public_profile'),
    companyPublicContentService: given('company.public_content'),
    companyRealityService: given('company.reality'),
    companyTeamService: resolve('company.members'),
    companyVerificationService: resolve('company.verification'),
    digestService: createDigestFacade(resolve('decision_support.digest')),
    discoveryService: createDiscoveryFacade(resolve('jobs.discovery')),
    endorsementService: when(
      'evidence.endorsements_connections',
      ({ manageConnectionEndorsements: manage }) =>
        Object.freeze({ getData: manage, manage, ...live }),
    ),
    ...ephemeral,
    ephemeralEnabled: ephemeral !== null,
    googleCalendarService: when('agenda.google_calendar', createGoogleCalendarService),
    jobActivityService: resolve('jobs.activity'),
    jobCatalogService: resolve('jobs.ccnl_catalog'),
    locationSearchService: options.locationSearchEnabled
      ? createLocationSearchFacade(createLocationSearchAdapter(client))
      : null,
    marketService: given('admin.market_intelligence'),
    matchService: createMatchFacade(resolve('jobs.instant_matches')),
    mentionService: exposeCapabilities(adapters['worker.editor'], ...workerCapabilities),
    messageActionsService: when('chat.message_actions', createMessageActionsFacade),
    networkService: createNetworkServiceFacade(adapters['network.inventory']),
    newsService: when('news.editorial', createNewsService),
    notificationService,
    oauthConsentService: given('auth.oauth_consent'),
    offerService: resolve('jobs.direct_offers'),
    ownedJobsService: createOwnedJobsFacade(resolve('jobs.owned_inventory')),
    pipelineService: resolve('company.talent_pipeline'),
    postDraftSession: createPostDraftSessions(drafts),
    postDraftVault,
    postEditorDrafts: createPostEditorDrafts(drafts),
    postService: createPostServiceFacade(adapters['worker.public_posts'], {
      activityEvents: options.postActivityEnabled,
    }),
    postShareAttempts: createPostShareRegistry(),
    postWorkflow: createPostWorkflowFromClient(client),
    practicalService: Object.freeze({
      managePracticalTest,
      getCompanyManagement: resolve('company.management').getManagement,
      ...live,
    }),
    premiumService: given('premium.context'),
    privacyService: createPrivacyService(resolve('privacy.requests')),
    profileReviewService: given('reviews.owner_read'),
    publicEvidenceService: when('evidence.public', ({ getVisibleEvidence }) =>
      Object.freeze({ getData: getVisibleEvidence, ...live }),
    ),
    publicationService: resolve('jobs.publication'),
    radarService: Object.freeze({
      ...resolve('company.radar_discovery'),
      ...resolve('network.radar_preferences'),
    }),
    referenceService: when('reference.connections', (references) =>
      Object.freeze({ ...references, ...live }),
    ),
    reviewModerationService: given('reviews.admin_moderation'),
    reviewPublicationService: given('reviews.author_publication'),
    savedSearchesService: resolve('jobs.saved_searches'),
    signalsService: resolve('network.opportunity_signals'),
    ...createMusicServices(client, options),
    taxProfileService: createTaxProfileFacade(resolve('tax.profile')),
    workerAnalyticsService: resolve('worker.analytics'),
    workerCvService: resolve('worker.cv'),
    workerEditorService: Object.freeze({ ...resolve('worker.editor'), ...live }),
    workerEvidenceService: Object.freeze({
      ...resolve('evidence.owner_scoped'),
      ...resolve('network.radar_preferences'),
      managePracticalTest,
      ...live,
    }),
    workerProfileService: resolve('worker.public_profile'),
    workerProgressService: resolve('worker.progress'),
    workerPublicPostsService: resolve('worker.public_posts'),
  };
}

const createRequestId = () => crypto.randomUUID();
