import type { PostDraftStore } from '#features/composer/drafts/draftPhase.records.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.adapter.ts';
import type { NewsService } from '#features/posts/news/newsService.adapter.ts';
import type { SpotifyReturn } from '#features/music/return/return.records.ts';
import type { createSpotifyReturnJournal } from '#features/music/return/returnJournal.controller.ts';
import type { ConnectionsAdapter } from '#features/network/connections/connections.adapter.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type { ProfilePostService } from '#features/posts/adapter/profilePosts.records.ts';
import type { SessionViewRuntime } from '#core/identity/auth.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import type { PostDraftVault } from '#storage/drafts/draft.records.ts';
import type { ProfileImages } from '#features/worker-editor/images/profileImages.adapter.ts';
import type { createAliasAdapter } from './alias.adapter.ts';
import type { AccountErasureSession } from './erasure/erasureSession.ts';
import type { NetworkChangeEvent } from './facades/network.ts';
import type { HintOptions, RealtimeHintEvent } from './hintChannels.records.ts';
import type { Unsubscribe } from './hintChannels.ts';
import type { LocationSearchService } from './locationSearch.adapter.ts';
import type { CapabilityName, OperationOf, workerCapabilities } from './manifest.ts';
import type { OAuthConsentService } from './oauthConsent.adapter.ts';
import type { Unbuilt } from './unbuilt.ts';

/** A capability whose feature is not built yet; the feature puts its own type in this place. */
type Later<C extends CapabilityName> = Unbuilt<OperationOf<C>>;
/** The same, where addresses of its pictures are there already. */
type LaterWithImages<C extends CapabilityName> = Omit<Later<C>, keyof ProfileImages> &
  Pick<ProfileImages, Extract<keyof ProfileImages, OperationOf<C>>>;
interface NotificationEvents {
  /** Something changed in the inbox of a context: a request came, or somebody accepted one. */
  subscribeNotificationEvents(
    listener: (hint: RealtimeHintEvent) => void,
    options: HintOptions,
  ): Unsubscribe;
}
type AliasService = ReturnType<typeof createAliasAdapter>;

export type FeatureSwitch =
  | 'accountErasureEnabled'
  | 'adminAccountResetEnabled'
  | 'adminMonitorEnabled'
  | 'agreementsEnabled'
  | 'cnelEconomicsEnabled'
  | 'companyIntelligenceEnabled'
  | 'companyPublicContentEnabled'
  | 'companyRealityEnabled'
  | 'ephemeralContractAccepted'
  | 'ephemeralEnabled'
  | 'ephemeralErasureCovered'
  | 'googleCalendarEnabled'
  | 'locationSearchEnabled'
  | 'marketIntelligenceEnabled'
  | 'newsEditorialEnabled'
  | 'postActivityEnabled'
  | 'premiumEnabled'
  | 'profileReviewsEnabled'
  | 'reviewModerationEnabled'
  | 'reviewPublicationEnabled'
  | 'spotifyActivityEnabled'
  | 'spotifyOAuthEnabled'
  | 'spotifyServerPlaybackEnabled';

/** What a build offers: switches that are on, and markers of what the backend has deployed. */
export interface FeatureOptions extends Partial<Record<FeatureSwitch, boolean>> {
  chatMessageActionsDeployment?: unknown;
  oauthConsentDeployment?: string | null;
  reelThumbnailReplacementDeployment?: string | null;
  /** How the music service sent the person back to this page, if it did. */
  spotifyReturn?: SpotifyReturn | null;
  spotifyStorage?: Storage;
  /** Takes the place of the one that is loaded when first used. */
  postDraftVault?: PostDraftVault;
}

/**
 * What every screen reaches the backend and the device's stores with. A member that start-up left
 * closed is null.
 */
export interface ApplicationServices {
  accountErasureService: AccountErasureSession | null;
  adminAccountResetService: null;
  adminMonitorService: Later<'admin.monitor_readonly'> | null;
  agendaService: Unbuilt<
    | OperationOf<'agenda.persistence' | 'agenda.realtime' | 'agenda.google_calendar'>
    | 'checkGoogleCalendar'
    | 'importGoogleCalendar'
    | 'exportGoogleCalendar'
  >;
  agreementService: null;
  aliasChecksService: Pick<AliasService, 'getWorkerStatus' | 'checkAvailability'>;
  aliasService: Pick<AliasService, 'resolvePublic'>;
  applicationChatService: Later<'jobs.application_chat'>;
  applicationsService: Later<'jobs.applications'>;
  ccnlAdminService: Later<'ccnl.admin_status'>;
  ccnlEconomicsService: Later<'ccnl.economics'> | null;
  chatService: null;
  chatSyncService: null;
  companyAnalyticsService: Later<'company.analytics'>;
  companyCcnlService: Later<'company.ccnl_declarations' | 'company.ccnl_catalog'>;
  companyCollectionsService: Later<'company.projects' | 'company.needs'>;
  companyEditorService: Later<'company.management' | 'company.profile_write'> & NotificationEvents;
  companyInboundService: Unbuilt<'manageInboundRequests'>;
  companyInsightService: Unbuilt<'trackInsightEvent'>;
  companyIntelligenceService: null;
  companyLifecycleService: { bindAccount(accountId: string | null): void } | null;
  companyMediaService: LaterWithImages<'company.brand_media'>;
  companyProfileService: Later<'company.public_profile'>;
  companyPublicContentService: Later<'company.public_content'> | null;
  companyRealityService: Later<'company.reality'> | null;
  companyTeamService: Later<'company.members'>;
  companyVerificationService: Later<'company.verification'>;
  digestService: Unbuilt<'getDigest' | 'generateDigest' | 'markDigestOpened'>;
  discoveryService: Unbuilt<'explore' | 'findPublic'>;
  endorsementService: (Unbuilt<'getData' | 'manage'> & NotificationEvents) | null;
  /** Whether stories and Flash Reels exist; without them both services are absent, not null. */
  ephemeralEnabled: boolean;
  googleCalendarService: null;
  jobActivityService: Later<'jobs.activity'>;
  jobCatalogService: Later<'jobs.ccnl_catalog'>;
  locationSearchService: LocationSearchService | null;
  marketService: Later<'admin.market_intelligence'> | null;
  matchService: Unbuilt<'instantMatches' | 'matchAction'>;
  /** The whole worker adapter; composer and comments search people with it. */
  mentionService: LaterWithImages<(typeof workerCapabilities)[number]>;
  messageActionsService: null;
  networkService: Later<
    | 'network.inventory'
    | 'network.blocks'
    | 'network.radar'
    | 'network.radar_follow'
    | 'network.radar_visibility'
  > &
    Unbuilt<'getNetworkCommands'> &
    Pick<ConnectionsAdapter, 'manageNetworkCommand' | 'searchPublicIdentities'> & {
      getConnectionStatus: ConnectionsAdapter['getNetworkCommandStatus'];
      subscribeChanges(listener: (event: NetworkChangeEvent) => void): () => void;
    };
  newsService: NewsService | null;
  notificationService: Later<'notification.inbox' | 'notification.push'> & NotificationEvents;
  oauthConsentService: OAuthConsentService | null;
  offerService: Later<'jobs.direct_offers'>;
  ownedJobsService: Unbuilt<'listOwned' | 'getOwned' | 'close' | 'confirmActive'>;
  pipelineService: Later<'company.talent_pipeline'>;
  postDraftSession: PostDraftStore | null;
  postDraftVault: PostDraftVault;
  postEditorDrafts: PostDraftStore | null;
  postService: PostService;
  postShareAttempts: { clearAccount(accountId: string): void } | null;
  postWorkflow: PostWorkflow;
  practicalService: Unbuilt<'managePracticalTest' | 'getCompanyManagement'> & NotificationEvents;
  premiumService: Later<'premium.context'> | null;
  privacyService: null;
  profileReviewService: Later<'reviews.owner_read'> | null;
  publicEvidenceService: (Unbuilt<'getData'> & NotificationEvents) | null;
  publicationService: Later<'jobs.publication'>;
  radarService: Later<'company.radar_discovery' | 'network.radar_preferences'>;
  reelService?: Later<'reels.core'>;
  referenceService: (Later<'reference.connections'> & NotificationEvents) | null;
  reviewModerationService: Later<'reviews.admin_moderation'> | null;
  reviewPublicationService: Later<'reviews.author_publication'> | null;
  savedSearchesService: Later<'jobs.saved_searches'>;
  signalsService: Later<'network.opportunity_signals'>;
  spotifyActivityService: null;
  spotifyJournal: ReturnType<typeof createSpotifyReturnJournal> | null;
  spotifyLiveService: null;
  spotifyOAuthService: null;
  spotifyReturn: SpotifyReturn | null;
  spotifySettingsService: Unbuilt<'getSettings' | 'setVisibility'> | null;
  storyService?: Later<'stories.core'>;
  taxProfileService: Unbuilt<'get' | 'save' | 'remove'>;
  workerAnalyticsService: Later<'worker.analytics'>;
  workerCvService: Later<'worker.cv'>;
  workerEditorService: LaterWithImages<'worker.editor'> & NotificationEvents;
  workerEvidenceService: Later<'evidence.owner_scoped' | 'network.radar_preferences'> &
    Unbuilt<'managePracticalTest'> &
    NotificationEvents;
  workerProfileService: LaterWithImages<'worker.public_profile'>;
  workerProgressService: Later<'worker.progress'>;
  workerPublicPostsService: ProfilePostService;
}

/** The services of a running page; `R` is the whole session runtime where the application reads it. */
export interface Services<R extends SessionViewRuntime = SessionViewRuntime>
  extends ApplicationServices {
  presentationStore: PresentationStore;
  projectId: string;
  runtime: R;
}
