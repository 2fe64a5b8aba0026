/*
 * Two tables describe the app's screens by path: retainedRoutes for those kept mounted while
 * hidden, plainRoutes for those that come and go. Entries are data plus functions that read the
 * Shell handed to them when called: guards decide whether an entry applies, and render builds the
 * element, mostly with a runtime derived from the shell. Page components go through lazyView,
 * which takes a dynamic import. Some paths occur more than once, within a table or across both,
 * and there the guards set the entries apart.
 */
import type { ReactNode } from 'react';
import { parseSignalLink } from '#core/routing/notificationLinks.ts';
import { isOwnerProfileQuery, spotifySettingsPath } from '#core/routing/paths.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';
import { AliasProfileResolver } from './links/AliasProfileResolver.tsx';
import { parsePublicProfileEntry } from './links/publicProfileEntry.ts';
import type { KeptSlot } from './shell/RetainedRoute.tsx';
import { homeProps, newsRuntime, postDetailRuntime } from './shell/screenRecords.ts';
import type { Shell } from './shell/useShell.ts';

const HelpPage = lazyView(() => import('./help/HelpPage.tsx'));
export const HomePage = lazyView(() => import('#features/posts/home/HomePage.tsx'));
const MessagesPage = lazyView(() => import('#features/chat/messages/MessagesPage.tsx'));
const News = lazyView(() => import('#features/posts/news/NewsPage.tsx'));
const PostDetailPage = lazyView(() => import('#features/posts/detail/PostDetailPage.tsx'));

/**
 * Typed unknown because only truthiness counts: a guard may hand back a service, a parsed link or
 * a profile target as well as a boolean, and null or undefined means no.
 */
export type Guard = (shell: Shell) => unknown;

export interface RouteEntry {
  /**
   * One entry may answer to several addresses, as '/CompanyRadar' and '/TalentRadar' do for one
   * radar screen.
   */
  path: string | readonly string[];
  /** Whether this person, context and backend have the screen. */
  when?: Guard;
  loading?: string;
}

/** A screen that stays mounted, hidden, while another page is shown. */
export interface RetainedEntry extends RouteEntry {
  /** Marks the screen's container for the start-up and for saved copies. */
  name: string;
  /** Whether the address means this screen, where several share a path. */
  at?: Guard;
  /** What else makes it another screen, besides the session and its rights. */
  identity?: (shell: Shell) => string;
  /** Asked in place of the screen's own test. */
  canPark?: (shell: Shell) => boolean;
  /** Without it the feature is not built yet, and the page says so. */
  render?: (shell: Shell, slot: KeptSlot) => ReactNode;
}

/** A screen that comes and goes with its address. */
export interface PlainEntry extends RouteEntry {
  /**
   * Takes the place of a screen: the entries that set it have no render.
   */
  redirect?: string;
  render?: (shell: Shell) => ReactNode;
}

const inWorker: Guard = ({ scope }) => scope.context_type === 'worker';
const inCompany: Guard = ({ scope }) => scope.context_type === 'company';
const isAdmin: Guard = ({ user }) => user.role === 'admin';
const hasStories: Guard = ({ ephemeralEnabled }) => ephemeralEnabled;
/**
 * A blocked profile counts as no target, so both guards built on this, isOwnTarget and the one on
 * the profile paths in plainRoutes, fail while profileBlocked is set.
 */
const openTarget = ({ chat }: Shell) => (chat.profileBlocked ? null : chat.profileTarget);
/**
 * With no open target the left side is undefined, and undefined === null is false, so a person
 * without a worker profile (ownedWorkerId null) does not match by accident.
 */
const isOwnTarget: Guard = (shell) => openTarget(shell)?.context_id === shell.ownedWorkerId;

export const retainedRoutes: readonly RetainedEntry[] = [
  {
    name: 'home',
    path: '/Home',
    render: (shell, slot) => <HomePage {...homeProps(shell, slot)} />,
  },
  {
    name: 'messages',
    path: '/Messaggi',
    render: (_shell, { presentationKey, onPresentationReady }) => (
      <MessagesPage runtime={{ presentationKey, onPresentationReady }} />
    ),
  },
  {
    name: 'worker-owner',
    path: '/ProfiloLavoratore',
    when: inWorker,
    // The path is shared with worker-preview below: here the query string selects the owner's
    // page, there an open target selects the preview.
    at: ({ location }) => isOwnerProfileQuery(location.search),
    // Null is ruled out first, because the session runtime is asked about one particular context
    // and without an owned worker profile there is none to name.
    canPark: ({ auth, accountId, ownedWorkerId }) =>
      ownedWorkerId !== null &&
      auth.sessionRuntime.canRetainOwnerRefresh({
        accountId,
        contextId: ownedWorkerId,
        forRouteParking: true,
      }),
  },
  {
    name: 'worker-preview',
    path: '/ProfiloLavoratore',
    // All three must hold: a worker context, the owner role and an owned worker profile. The
    // guard's value is then the profile id itself, which passes as true.
    when: (shell) => inWorker(shell) && shell.scope.role === 'owner' && shell.ownedWorkerId,
    at: isOwnTarget,
  },
  { name: 'company-owner', path: '/GestioneAzienda', when: inCompany },
  { name: 'company-hub', path: '/Azienda', when: inCompany },
  { name: 'work', path: '/Lavoro' },
  { name: 'agreements', path: '/Accordi', when: ({ services }) => services.agreementService },
  {
    name: 'premium',
    path: '/Premium',
    when: ({ services }) => services.premiumService,
    loading: 'Caricamento Premium…',
  },
  {
    name: 'company-intelligence',
    path: '/CompanyIntelligence',
    when: (shell) => inCompany(shell) && shell.services.companyIntelligenceService,
    loading: 'Preparazione del riepilogo aziendale…',
  },
  {
    name: 'network',
    path: '/Network',
    // Turned into text so that identities compare by content: two separate values with equal
    // entries in the same order give the same string, while an added or reordered entry gives a
    // new one and so makes it another screen.
    identity: ({ selfIdentities }) => JSON.stringify(selfIdentities),
  },
  { name: 'company-radar', path: ['/CompanyRadar', '/TalentRadar'], when: inCompany },
  { name: 'secondary-directoryCanPark', path: '/Cerca' },
  { name: 'secondary-discoveryCanPark', path: '/Esplora' },
  { name: 'secondary-agendaCanPark', path: '/DisponibilitaLavoratore' },
  { name: 'secondary-matchesCanPark', path: '/SmartMatches' },
  { name: 'skill-matching', path: '/SkillMatching' },
  { name: 'saved-posts', path: '/PostSalvati', loading: 'Apertura Post salvati…' },
  { name: 'hidden-posts', path: '/PostNascosti', loading: 'Caricamento post nascosti' },
  {
    name: 'news',
    path: '/News',
    loading: 'Caricamento notizie…',
    render: (shell, slot) => <News runtime={newsRuntime(shell, slot)} />,
  },
  {
    name: 'market-intelligence',
    path: '/MarketIntelligence',
    when: (shell) => isAdmin(shell) && shell.services.marketService,
  },
  {
    name: 'review-moderation',
    path: '/ModerazioneRecensioni',
    loading: 'Apertura moderazione recensioni…',
  },
  { name: 'post-moderation', path: '/ModerazionePost' },
];

/**
 * '/Azienda' is also the path of company-hub above, which needs a company context; the redirect
 * here has no guard. '/ProfiloLavoratore' occurs twice: the first entry needs an open target, the
 * second, with renderAlias, has no condition.
 */
export const plainRoutes: readonly PlainEntry[] = [
  { path: ['/', '/dev-access', '/Onboarding'], redirect: '/Home' },
  { path: '/auth/spotify', redirect: spotifySettingsPath },
  { path: '/Azienda', redirect: '/Lavoro' },
  {
    path: '/Post',
    render: (shell) => <PostDetailPage runtime={postDetailRuntime(shell)} />,
  },
  { path: ['/ProfiloLavoratore', '/ProfiloAzienda'], when: openTarget },
  { path: '/ProfiloLavoratore', render: renderAlias },
  { path: '/CreaPost' },
  { path: '/CreaStory', when: hasStories },
  { path: '/CreaReel', when: hasStories },
  { path: '/Candidature', loading: 'Preparazione candidature…' },
  { path: '/Annunci', loading: 'Caricamento annunci…' },
  { path: '/NuovaRichiesta' },
  { path: '/Notifiche' },
  {
    path: '/SignalCenter',
    // The parser doubles as the guard: its result is used here only for being truthy, and the
    // scope takes part in the decision along with the address.
    when: ({ location, scope }) => parseSignalLink(location.pathname, location.search, scope),
  },
  { path: '/ProvePratiche' },
  { path: '/ReferenzeProfessionali' },
  { path: '/AnalyticsLavoratore' },
  { path: '/Gamification' },
  { path: '/AnalyticsAzienda', when: inCompany },
  { path: '/Impostazioni' },
  {
    path: '/Aiuto',
    loading: 'Preparazione delle risposte…',
    // With rightsKey as the React key the page is mounted afresh when the rights change, so no
    // component state carries over from the earlier ones.
    render: ({ rightsKey, isReady }) => <HelpPage key={rightsKey} foreground={isReady} />,
  },
  { path: '/AdminDashboard' },
  { path: '/AdminAccountReset', loading: 'Preparazione dello strumento…' },
  { path: '/AdminCompanyVerification' },
  { path: '/admin/monitor' },
  { path: '/AdminCnelImport' },
];

/**
 * This must stay a function declaration: plainRoutes above names it while the module is still
 * being evaluated, and a const down here would throw at load. The address is parsed again at each
 * render, and rightsKey goes along as the identity.
 */
export function renderAlias(shell: Shell): ReactNode {
  return (
    <AliasProfileResolver
      entry={parsePublicProfileEntry(shell.location)}
      identityKey={shell.rightsKey}
      service={shell.services.aliasService}
      renderProfile={() => <UnavailableSection />}
    />
  );
}
