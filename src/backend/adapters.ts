/*
 * Builds the table that assigns an adapter to each capability listed in it, all of them working
 * through one client. Most rows wrap a dynamic import, so the code of a feature stays out of the
 * first download; posts, aliases, profile images and realtime hints are imported statically and
 * built during the call. Capabilities served by the same adapter share one object, made once above
 * the table. Rows with a factory of their own get a separate wrapper, even where they draw on the
 * same module.
 */
import { createPostAdapter } from '#features/posts/adapter/post.adapter.ts';
import { createProfileImagesAdapter } from '#features/worker-editor/images/profileImages.adapter.ts';
import { createAliasAdapter } from './alias.adapter.ts';
import type { BackendClient } from './client.records.ts';
import { createRealtimeHintChannel } from './hintChannels.ts';
import { lazyAdapter as lazy } from './lazyAdapter.ts';
import type { CapabilityName, OperationOf } from './manifest.ts';

/**
 * Each path is written out in its own `import()`, because bundlers need a literal path to split
 * off a chunk. A module is evaluated once however many rows ask for it, so several wrappers may
 * share one of these loaders.
 */
const news = () => import('#features/posts/news/news.adapter.ts');
const workerEditor = () => import('#features/worker-editor/stub.adapter.ts');
const workerProfile = () => import('#features/worker-profile/stub.adapter.ts');
const chat = () => import('#features/chat/stub.adapter.ts');
const network = () => import('#features/network/network.adapter.ts');
/**
 * Kept apart from `network`, so the opportunity signals and the rest of the network features come
 * from different modules.
 */
const signals = () => import('#features/network/stub.adapter.ts');
const company = () => import('#features/company-management/stub.adapter.ts');
const jobs = () => import('#features/jobs/stub.adapter.ts');
const proofs = () => import('#features/proofs/stub.adapter.ts');
const notifications = () => import('#features/notifications/stub.adapter.ts');
const agenda = () => import('#features/agenda/stub.adapter.ts');
const admin = () => import('#features/admin/stub.adapter.ts');
const erasure = () => import('./erasure/erasure.adapter.ts');
const consent = () => import('./oauthConsent.adapter.ts');

/** Every adapter has the operations of what it serves: the compiler proves it, row by row. */
type AdapterTable = {
  /**
   * The keys are optional, so the compiler reports a row with an unknown name or a lacking
   * operation, but not a capability that has no row. `never[]` as parameters lets functions with
   * arguments of any type fit.
   */
  readonly [C in CapabilityName]?: Readonly<Record<OperationOf<C>, (...args: never[]) => unknown>>;
};

/**
 * What the two adapters of the erasure module need beyond the client; no other row receives it.
 */
export interface ErasureOptions {
  projectRef: string;
  /** Opens the erasure gateway, which also answers a device that is signed out. */
  erasureGatewayKey: string;
  /**
   * The account is named in the call, so the implementation can tell whose session is meant even
   * if another account has signed in by then.
   */
  forgetErasedSession(of: { expectedAccountId: string }): Promise<void>;
}

/** Who serves which capability. Only what the first screen shows is here at once. */
export function createAdapters(client: BackendClient, options: ErasureOptions) {
  // Both erasure rows get this same object. The key changes its name on the way, from
  // `erasureGatewayKey` to `gatewayAnonKey`, so a rename has to be made on both sides.
  const gateway = {
    projectRef: options.projectRef,
    gatewayAnonKey: options.erasureGatewayKey,
    forgetErasedSession: options.forgetErasedSession,
  };
  // The third argument is built right here from a static import, unlike the editor module, which
  // is reached through its loader. The same images factory serves companies below, told apart by
  // its second argument.
  const worker = lazy(
    workerEditor,
    (m) => m.createWorkerProfileAdapter(client),
    createProfileImagesAdapter(client, 'worker'),
  );
  const aliases = createAliasAdapter(client);
  // Serves the text, lifecycle and media rows together; inventory and message actions have
  // factories of their own in the same chat module.
  const messages = lazy(chat, (m) => m.createChatAdapter(client));
  const people = lazy(network, (m) => m.createNetworkAdapter(client));
  // Also answers for `reviews.author_publication`, so a change to the company adapter can break a
  // row outside the `company.` names.
  const companies = lazy(
    company,
    (m) => m.createCompanyAdapter(client),
    createProfileImagesAdapter(client, 'company'),
  );
  const announcements = lazy(jobs, (m) => m.createJobsAdapter(client));
  const evidence = lazy(proofs, (m) => m.createEvidenceAdapter(client));
  const inbox = lazy(notifications, (m) => m.createNotificationAdapter(client));
  // `subscribe` is taken off its channel and later called as a member of `hints`, so it must not
  // rely on `this` being the channel. The channel object is created at once, not on the first
  // subscription.
  const hints = { subscribeNotificationEvents: createRealtimeHintChannel(client).subscribe };
  const calendar = lazy(agenda, (m) => m.createAgendaAdapter(client));
  // `satisfies` checks the rows without widening them: callers see the exact type of each adapter,
  // and reading a listed row needs no check for undefined. A new capability of an existing adapter
  // can reuse its constant; one with a factory of its own needs a new `lazy` row.
  return {
    'admin.account_reset': lazy(erasure, (m) => m.createAdminAccountResetAdapter(client, gateway)),
    'admin.market_intelligence': lazy(admin, (m) => m.createMarketAdapter(client)),
    'admin.monitor_readonly': lazy(admin, (m) => m.createAdminMonitorAdapter(client)),
    'agenda.google_calendar': lazy(agenda, (m) => m.createGoogleCalendarAdapter(client)),
    'agenda.persistence': calendar,
    'agenda.realtime': calendar,
    'alias.owner_checks': aliases,
    'alias.public_resolution': aliases,
    'auth.oauth_consent': lazy(consent, (m) => m.createOAuthConsentAdapter(client)),
    'ccnl.admin_status': lazy(admin, (m) => m.createCnelStatusAdapter(client)),
    'ccnl.economics': lazy(admin, (m) => m.createCnelEconomicsAdapter(client)),
    'chat.inventory_and_receipts': lazy(chat, (m) => m.createChatSyncAdapter(client)),
    'chat.media_typing_push': messages,
    'chat.message_actions': lazy(chat, (m) => m.createMessageActionsAdapter(client)),
    'chat.message_lifecycle': messages,
    'chat.text': messages,
    'company.analytics': companies,
    'company.brand_media': companies,
    'company.ccnl_catalog': companies,
    'company.ccnl_declarations': companies,
    'company.inbound_insights': companies,
    'company.intelligence': lazy(company, (m) => m.createCompanyIntelligenceAdapter(client)),
    'company.lifecycle': companies,
    'company.management': companies,
    'company.members': companies,
    'company.needs': companies,
    'company.profile_write': companies,
    'company.projects': companies,
    'company.public_content': companies,
    'company.public_profile': companies,
    'company.radar_discovery': companies,
    'company.reality': companies,
    'company.talent_pipeline': companies,
    'company.verification': companies,
    'decision_support.digest': lazy(notifications, (m) => m.createDigestAdapter(client)),
    'evidence.endorsements_connections': evidence,
    'evidence.owner_scoped': evidence,
    'evidence.public': evidence,
    'jobs.activity': announcements,
    'jobs.agreements': lazy(jobs, (m) => m.createAgreementsAdapter(client)),
    'jobs.application_chat': announcements,
    'jobs.applications': announcements,
    'jobs.ccnl_catalog': announcements,
    'jobs.direct_offers': announcements,
    'jobs.discovery': announcements,
    'jobs.instant_matches': announcements,
    'jobs.owned_inventory': announcements,
    'jobs.publication': announcements,
    'jobs.saved_searches': announcements,
    'network.blocks': people,
    'network.command_lifecycle': people,
    'network.inventory': people,
    'network.opportunity_signals': lazy(signals, (m) => m.createOpportunitySignalsAdapter(client)),
    'network.public_search': people,
    'network.radar': people,
    'network.radar_follow': people,
    'network.radar_preferences': people,
    'network.radar_visibility': people,
    'news.editorial': lazy(news, (m) => m.createNewsAdapter(client)),
    'notification.inbox': inbox,
    'notification.push': inbox,
    'notification.realtime': hints,
    'practical.tests': lazy(proofs, (m) => m.createPracticalTestAdapter(client)),
    'premium.context': lazy(notifications, (m) => m.createPremiumAdapter(client)),
    'privacy.account_erasure': lazy(erasure, (m) => m.createAccountErasureAdapter(client, gateway)),
    'privacy.requests': lazy(notifications, (m) => m.createPrivacyAdapter(client)),
    'reference.connections': lazy(proofs, (m) => m.createReferenceAdapter(client)),
    'reviews.admin_moderation': lazy(admin, (m) => m.createReviewModerationAdapter(client)),
    'reviews.author_publication': companies,
    'reviews.owner_read': lazy(workerProfile, (m) => m.createProfileReviewsAdapter(client)),
    'tax.profile': lazy(workerEditor, (m) => m.createTaxProfileAdapter(client)),
    'worker.analytics': worker,
    'worker.cv': worker,
    'worker.editor': worker,
    'worker.progress': worker,
    'worker.public_posts': createPostAdapter(client),
    'worker.public_profile': worker,
  } satisfies AdapterTable;
}
