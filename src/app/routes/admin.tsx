/*
 * Builds the administration's screens from an AdminShell, each around a lazily loaded page.
 * forAdmins wraps the render of every entry except market, which tests the role in its guard
 * instead. adminRuntime turns the shell into the runtime that the pages share; entries that need
 * more spread it first and then add or replace fields, so the order inside those objects matters.
 */
import type { ReactNode } from 'react';
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { AdminRefusal } from '#features/admin/area/AdminRefusal.tsx';
import type { AdminRuntime } from '#features/admin/area/adminRuntime.records.ts';
import { refusals } from '#features/admin/area/refusals.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';

const AdminArea = lazyView(() => import('#features/admin/area/AdminArea.tsx'));
const AdminAccountReset = lazyView(() => import('#features/admin/reset/AccountResetPage.tsx'));
const CnelArchiveAdminPage = lazyView(
  () => import('#features/admin/economics/CnelArchiveAdminPage.tsx'),
);
const MarketIntelligence = lazyView(
  () => import('#features/admin/market/MarketIntelligencePage.tsx'),
);
const ModerazionePost = lazyView(() => import('#features/admin/posts/PostModerationPage.tsx'));
const ModerazioneRecensioni = lazyView(
  () => import('#features/admin/reviews/ReviewModerationPage.tsx'),
);

/** What the administration takes of the shell: also there for an administrator without any profile. */
export type AdminShell = Pick<
  Shell,
  | 'accountId'
  | 'user'
  | 'scope'
  | 'services'
  | 'isReady'
  | 'isInteractive'
  | 'visibilityEpoch'
  | 'navigate'
> & {
  /**
   * Only these parts of auth and runtime are asked for, so a caller can render the screens without
   * holding a full Shell.
   */
  auth: Pick<Shell['auth'], 'authGeneration'>;
  runtime: Pick<Shell['runtime'], 'acting' | 'keepSessionView'>;
};

/** Nobody else loads the screen's code. */
const forAdmins =
  <Slot extends unknown[]>(
    refusal: keyof typeof refusals,
    render: (shell: AdminShell, ...slot: Slot) => ReactNode,
  ) =>
  (shell: AdminShell, ...slot: Slot) =>
    shell.user.role === 'admin' ? render(shell, ...slot) : <AdminRefusal {...refusals[refusal]} />;

/**
 * forAdmins tests the role at each render, before the inner function runs, so for anyone else the
 * AdminArea element is not even created and AdminRefusal appears with the texts filed under
 * 'area'. Slot is an empty tuple for plain screens and carries the KeptSlot for kept ones.
 */
export const area: PlainScreen = {
  render: forAdmins('area', (shell) => <AdminArea runtime={adminRuntime(shell)} />),
};

/**
 * The same component and refusal as area, opened at another page. The company id is encoded before
 * it enters the query: 'a&b' becomes companyId=a%26b and stays one parameter.
 */
export const verification: PlainScreen = {
  render: forAdmins('area', (shell) => (
    <AdminArea
      runtime={adminRuntime(shell)}
      page="verification"
      onViewCompany={(id) => shell.navigate(`/ProfiloAzienda?companyId=${encodeURIComponent(id)}`)}
    />
  )),
};

export const monitor: PlainScreen = {
  render: forAdmins('area', (shell) => <AdminArea runtime={adminRuntime(shell)} page="monitor" />),
};

export const accountReset: PlainScreen = {
  loading: 'Preparazione dello strumento…',
  render: forAdmins('reset', (shell) => <AdminAccountReset runtime={adminRuntime(shell)} />),
};

/**
 * The page reads the archive service as service, although the shared runtime also carries it as
 * ccnlAdminService. A missing economics service is passed as null.
 */
export const payTables: PlainScreen = {
  render: forAdmins('archive', (shell) => (
    <CnelArchiveAdminPage
      runtime={{
        ...adminRuntime(shell),
        visibilityEpoch: shell.visibilityEpoch,
        service: shell.services.ccnlAdminService,
        economicService: shell.services.ccnlEconomicsService ?? null,
      }}
    />
  )),
};

export const market: KeptScreen = {
  name: 'market-intelligence',
  // An administrator without marketService does not have this screen either; no AdminRefusal is
  // involved.
  when: ({ user, services }: AdminShell) => user.role === 'admin' && services.marketService,
  // foreground comes after the spread and replaces the shared value, which knows only isReady:
  // with isReady true and active false the hidden screen gets false. onOpenMonitor is null without
  // a monitor service, so the page can tell that there is no monitor to open.
  render: (shell: AdminShell, { active, canParkRef }) => (
    <MarketIntelligence
      runtime={{
        ...adminRuntime(shell),
        service: shell.services.marketService ?? null,
        foreground: shell.isReady && active,
        canParkRef,
        onClose: () => shell.navigate('/AdminDashboard'),
        onOpenMonitor: shell.services.adminMonitorService
          ? () => shell.navigate('/admin/monitor')
          : null,
      }}
    />
  ),
};

export const postModeration: KeptScreen = {
  name: 'post-moderation',
  render: forAdmins('posts', (shell, { active: routeActive, canParkRef }: KeptSlot) => {
    // Taken from the shell directly, because adminRuntime passes on only acting from the shell's
    // runtime.
    const { keepSessionView } = shell.runtime;
    // Unlike market, foreground stays equal to isReady here and visibility travels separately: a
    // hidden page can have foreground true and routeActive false.
    const runtime = { ...adminRuntime(shell), routeActive, canParkRef, keepSessionView };
    return <ModerazionePost runtime={runtime} />;
  }),
};

export const reviewModeration: KeptScreen = {
  name: 'review-moderation',
  loading: 'Apertura moderazione recensioni…',
  render: forAdmins('reviews', (shell, { active: routeActive, canParkRef }: KeptSlot) => (
    <ModerazioneRecensioni runtime={{ ...adminRuntime(shell), routeActive, canParkRef }} />
  )),
};

/**
 * Services that may be absent are turned from undefined into null, so pages have one value to test
 * for; the others are passed as they stand. A new object is made at each call, and isPlatformAdmin
 * is worked out from the role again instead of being taken for granted.
 */
function adminRuntime({ services, ...shell }: AdminShell): AdminRuntime {
  return {
    acting: shell.runtime.acting,
    accountId: shell.accountId,
    scope: shell.scope,
    authGeneration: shell.auth.authGeneration,
    isPlatformAdmin: shell.user.role === 'admin',
    foreground: shell.isReady,
    isInteractive: shell.isInteractive,
    verificationService: services.companyVerificationService,
    ccnlAdminService: services.ccnlAdminService,
    adminMonitorService: services.adminMonitorService ?? null,
    marketService: services.marketService ?? null,
    postService: services.postService,
    postWorkflow: services.postWorkflow ?? null,
    adminAccountResetService: services.adminAccountResetService ?? null,
    reviewModerationService: services.reviewModerationService ?? null,
  };
}
