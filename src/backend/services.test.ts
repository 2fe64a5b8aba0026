/*
 * Checks the object that createSupabaseApplicationServices gives to screens, and the lazy adapters
 * that it is built from. The first group builds the services over a fake client and compares
 * members, switches and imports with lists kept here. The second drives lazyAdapter directly with
 * mock loaders, to see when it loads, how it fails and how a subscription begins and ends. A
 * member that is added, renamed or removed has to be changed in the lists too, or the first test
 * fails.
 */
import { describe, expect, it, vi } from 'vitest';
import { migrationContract } from '#core/release/buildEnvironment.ts';
import { expose } from './boundaries.ts';
import { fakeClient } from './caller.fixtures.ts';
import type { BackendClient } from './client.records.ts';
import { lazyAdapter } from './lazyAdapter.ts';
import type { FeatureOptions } from './services/wiring.ts';
import { createSupabaseApplicationServices } from './services.ts';

/**
 * Kept in sorted order, because the test sorts the real keys and compares them in sequence.
 * reelService and storyService are not listed: the test builds with ephemeral off, and then those
 * keys do not exist.
 */
const members = `
  accountErasureService adminAccountResetService adminMonitorService agendaService
  agreementService aliasChecksService aliasService applicationChatService applicationsService
  ccnlAdminService ccnlEconomicsService chatService chatSyncService companyAnalyticsService
  companyCcnlService companyCollectionsService companyEditorService companyInboundService
  companyInsightService companyIntelligenceService companyLifecycleService companyMediaService
  companyProfileService companyPublicContentService companyRealityService companyTeamService
  companyVerificationService digestService discoveryService endorsementService
  ephemeralEnabled googleCalendarService jobActivityService jobCatalogService
  locationSearchService marketService matchService mentionService messageActionsService
  networkService newsService notificationService oauthConsentService offerService
  ownedJobsService pipelineService postDraftSession postDraftVault postEditorDrafts
  postService postShareAttempts postWorkflow practicalService premiumService privacyService
  profileReviewService publicEvidenceService publicationService radarService referenceService
  reviewModerationService reviewPublicationService savedSearchesService signalsService
  spotifyActivityService spotifyJournal spotifyLiveService spotifyOAuthService spotifyReturn
  spotifySettingsService taxProfileService workerAnalyticsService workerCvService
  workerEditorService workerEvidenceService workerProfileService workerProgressService
  workerPublicPostsService
`;

/**
 * The members that must be null when no switch is given. A member that gets a switch belongs here
 * as well; the check fails for an absent key just as for an open service.
 */
const closable = `
  accountErasureService adminAccountResetService adminMonitorService agreementService
  ccnlEconomicsService companyIntelligenceService companyPublicContentService companyRealityService
  googleCalendarService locationSearchService marketService messageActionsService newsService
  oauthConsentService premiumService profileReviewService reviewModerationService
  reviewPublicationService spotifyActivityService spotifyJournal spotifyLiveService
  spotifyOAuthService spotifyReturn spotifySettingsService
`;
/**
 * Each word becomes a switch, so `premium` gives premiumEnabled: true. The names are plain text,
 * and the compiler does not notice a misspelt one. Options that hold a marker, such as
 * oauthConsentDeployment, are added by the test itself.
 */
const allOn: FeatureOptions = Object.fromEntries(
  `accountErasure adminAccountReset adminMonitor agreements cnelEconomics companyIntelligence
  companyPublicContent companyReality googleCalendar locationSearch marketIntelligence
  newsEditorial postActivity premium profileReviews reviewModeration reviewPublication
  spotifyActivity spotifyOAuth ephemeral`
    .split(/\s+/)
    .map((name) => [`${name}Enabled`, true]),
);
/**
 * The lists begin and end with a line break; without the trim, the split would give an empty word
 * at both ends.
 */
const words = (text: string) => text.trim().split(/\s+/);

/**
 * Returns the fake client's own fields beside the services, so that a test can read `sent` next to
 * what was built. The given options are spread last and win over the defaults.
 */
function build(options: FeatureOptions = {}) {
  const page = fakeClient();
  const services = createSupabaseApplicationServices(page.client as BackendClient, {
    erasureGatewayKey: 'key',
    flowStorage: localStorage,
    forgetErasedSession: async () => {},
    projectRef: 'ref',
    ...options,
  });
  return { ...page, services };
}

describe('the services of a page', () => {
  it('has every member, and null for what start-up left closed', () => {
    const { services, sent } = build();
    expect(Object.keys(services).sort()).toEqual(words(members));
    for (const name of words(closable)) expect(services).toHaveProperty(name, null);
    expect(services.ephemeralEnabled).toBe(false);
    // No service has been called yet, so a request found here could only come from the building
    // itself.
    expect(sent).toEqual([]);
  });

  it('opens what a switch names, and consent only for its marker', () => {
    const { services } = build({
      premiumEnabled: true,
      spotifyOAuthEnabled: true,
      oauthConsentDeployment: 'native-auth-oauth-reviewed-v2',
    });
    // Pins the number of operations: one that is added to the service or lost from it shows up
    // here.
    expect(Object.keys(services.premiumService!)).toHaveLength(2);
    expect(services.spotifyJournal?.read()).toBeNull();
    // The marker is compared as a whole. It ends in v2 where v1 is expected, so consent stays null
    // although a value was given.
    expect(services.oauthConsentService).toBeNull();
    const reviewed = build({
      oauthConsentDeployment: 'native-auth-oauth-reviewed-v1',
      chatMessageActionsDeployment: migrationContract,
    });
    expect(Object.keys(reviewed.services.oauthConsentService!)).toHaveLength(4);
  });

  it('has adapters with everything that the services promise, also where they come later', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const reported = vi.spyOn(console, 'error').mockImplementation(() => {});
    // The two ephemeral flags must go with allOn: with ephemeral switched on and either of them
    // missing, building the services throws.
    const switches = {
      ...allOn,
      ephemeralContractAccepted: true,
      ephemeralErasureCovered: true,
      oauthConsentDeployment: 'native-auth-oauth-reviewed-v1',
      chatMessageActionsDeployment: migrationContract,
    };
    // Object() turns null into an empty object, so a closed service adds no members, where
    // Object.values(null) would throw.
    const members = Object.values(build(switches).services).flatMap((service) =>
      Object.values<unknown>(Object(service)),
    );
    const calls = members.filter((member) => typeof member === 'function');
    // Calls may well fail on the empty argument. The async wrapper turns a synchronous throw into
    // a rejection, and allSettled accepts it; only the logged message about an adapter counts.
    await Promise.allSettled(calls.map(async (call) => call({})));
    expect(reported).not.toHaveBeenCalledWith('adapter not loaded:', expect.anything());
  });

  it('brings no controller or screen of a feature into the start', () => {
    const sources = import.meta.glob<string>('./services/*.ts', {
      query: '?raw',
      import: 'default',
      eager: true,
    });
    // Matches static imports, also those over several lines, since [^;]* crosses line breaks.
    // `import type` is left out by the lookahead, and a loader such as `() => import(...)` does
    // not start its line with the word import.
    const eager = /^import (?!type)[^;]*'(#features\/[^']+(?:\.controller\.ts|\.tsx))';/gm;
    const found = Object.values(sources).flatMap((source) => [...source.matchAll(eager)]);
    expect(found.map(([, file]) => file)).toEqual([
      '#features/music/return/returnJournal.controller.ts',
    ]);
  });
});

describe('an adapter that is fetched when needed', () => {
  it('is fetched once, and again after a failure', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The first load fails as it would without a network, and each later one succeeds.
    const load = vi.fn().mockRejectedValueOnce(new TypeError('offline')).mockResolvedValue({});
    const read = vi.fn(async (id: number) => id);
    const adapter = lazyAdapter(load, () => ({ read }));
    expect(load).not.toHaveBeenCalled();
    await expect(adapter.read(1)).rejects.toMatchObject({ code: 'BACKEND_UNAVAILABLE' });
    await expect(Promise.all([adapter.read(2), adapter.read(3)])).resolves.toEqual([2, 3]);
    // One load failed for read(1); read(2) and read(3) ran together and shared the second. A count
    // of three would mean that parallel calls load separately.
    expect(load).toHaveBeenCalledTimes(2);
  });

  it('fails at its first call without an operation that somebody was promised', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const adapter = lazyAdapter(
      async () => ({}),
      () => ({ read: async () => 'read' }),
      { here: () => 'here' },
    );
    // `read` comes from the loaded adapter and `here` from the third argument, which exists before
    // loading; a promise may be met by either.
    expose('thing', adapter, ['read', 'here']);
    await expect(adapter.read()).resolves.toBe('read');
    const lacking = lazyAdapter(
      async () => ({}),
      () => ({ read: async () => 'read' }),
    );
    expose('thing', lacking, ['read', 'write']);
    const fault = { code: 'ADAPTER_CONTRACT_MISMATCH', operation: 'write' };
    // The call is to `read`, which does exist, and still it fails, because the promised `write` is
    // missing. The error names the missing operation, not the one called.
    await expect(lacking.read()).rejects.toMatchObject(fault);
  });

  it('joins a subscription unless it was left before', async () => {
    const leave = Object.assign(vi.fn(), { ready: Promise.resolve('joined') });
    // The listener and options are declared though unused, so that the mock has the signature of a
    // real subscription.
    const subscribeEvents = vi.fn((_listener: () => void, _options?: object) => leave);
    const adapter = lazyAdapter(
      async () => ({}),
      () => ({ subscribeEvents }),
    );
    const unheard = adapter.subscribeEvents(() => {});
    // Leaving happens in the same turn, before the load can finish, so the real subscribeEvents
    // must not be reached at all.
    unheard();
    await expect(unheard.ready).rejects.toMatchObject({ status: 409 });
    expect(subscribeEvents).not.toHaveBeenCalled();

    const joined = adapter.subscribeEvents(() => {});
    // `ready` passes on what the inner subscription's own `ready` gives, so waiting for it also
    // ensures that `leave` is connected.
    await expect(joined.ready).resolves.toBe('joined');
    joined();
    expect(leave).toHaveBeenCalledOnce();
  });

  it('reports a subscription that could not begin', async () => {
    const refusal = Object.assign(new Error(), { code: 'REALTIME_CONTEXT_REQUIRED' });
    const subscribeEvents = (_listener: () => void, _options: object): (() => void) => {
      // Thrown synchronously by the adapter, yet the caller has long received its leave function
      // by then, so only onError can carry the refusal.
      throw refusal;
    };
    const adapter = lazyAdapter(
      async () => ({}),
      () => ({ subscribeEvents }),
    );
    const onError = vi.fn();
    adapter.subscribeEvents(() => {}, { onError });
    // The subscription starts after the adapter has loaded, hence the wait. The very same error
    // object must arrive, and just once.
    await vi.waitFor(() => expect(onError).toHaveBeenCalledExactlyOnceWith(refusal));
  });
});
