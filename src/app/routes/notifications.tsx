/*
 * Holds the notices, the settings and the plans. The notices come from the frame around the page,
 * so the screen shows the same inbox the frame holds and does not open one of its own. The
 * settings get one runtime from `settingsRuntime`, including panels of other features that
 * `guestPanels` renders as finished elements. The plans are the only kept screen here and depend
 * on their service being there.
 */
import { signInAgain, signOut } from '#app/account/leaving.ts';
import { FromFrame } from '#app/shell/frameContext.ts';
import type { Shell } from '#app/shell/useShell.ts';
import { ownerProfilePath, settingsPath } from '#core/routing/paths.ts';
import { CompanyLifecyclePanel } from '#features/company-management/lifecycle/CompanyLifecyclePanel.tsx';
import type { GuestPanels, SettingsRuntime } from '#features/settings/page/SettingsScreen.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';
import { renderMusicSettings } from './music.tsx';
import { renderRadarConsent } from './proofs.tsx';

const NotificationsScreen = lazyView(mainPages['/Notifiche']);
/** Without the code that reads the notices there is nothing to show, which the page has to say. */
const CountsToCome = lazyView(async () => {
  // The module's exports are not used here. Waiting for it keeps this component loading, and a
  // failed import makes it fail too; once loaded it renders nothing while the frame is still to
  // come.
  await import('#app/shell/FrameCounts.tsx');
  return { default: () => null };
});
const SettingsScreen = lazyView(() => import('#features/settings/page/SettingsScreen.tsx'));
const PremiumPage = lazyView(() => import('#features/settings/plans/PremiumPage.tsx'));
/**
 * A lazy import has to yield a default export. This module exports the panel by name, so the name
 * is mapped to `default`.
 */
const AccountErasurePanel = lazyView(async () => ({
  default: (await import('#app/account/AccountErasurePanel.tsx')).AccountErasurePanel,
}));

export const inbox: PlainScreen = {
  render: ({ runtime }) => (
    <FromFrame>
      {(frame) =>
        frame ? <NotificationsScreen inbox={frame.inbox} runtime={runtime} /> : <CountsToCome />
      }
    </FromFrame>
  ),
};

export const settings: PlainScreen = {
  render: (shell) => <SettingsScreen runtime={settingsRuntime(shell)} />,
};

export const plans: KeptScreen = {
  name: 'premium',
  // The guard hands back the service itself: `Guard` returns `unknown`, and a missing service
  // counts as a no.
  when: ({ services }) => services.premiumService,
  loading: 'Caricamento Premium…',
  // The page stays mounted while another is shown, so readiness of the shell alone is not enough
  // for `foreground`; its slot must be active too.
  render: (shell, { active, canParkRef }) => (
    <PremiumPage
      runtime={{
        ...shell.runtime,
        actingKey: shell.actingKey,
        service: shell.services.premiumService,
        foreground: shell.isReady && active,
        canParkRef,
      }}
    />
  ),
};

function settingsRuntime(shell: Shell): SettingsRuntime {
  const { services, location, navigate } = shell;
  // `settingsSearch` and `settingsNavigationKey` come from the same location, so the screen can
  // notice a second navigation to an address with the same query.
  return {
    ...shell.runtime,
    account: shell.user,
    actingKey: shell.actingKey,
    privacyService: services.privacyService,
    digestService: services.digestService,
    notificationService: services.notificationService,
    guests: guestPanels(shell),
    settingsSearch: location.search,
    settingsNavigationKey: location.key,
    settingsRestorePosition: shell.settingsRestorePosition,
    onSettingsNavigate: (path, options) => void navigate(path, options),
    // The path depends on the context that acts, so the same section leads to the worker's or the
    // company's own page.
    onProfile: (section) => void navigate(ownerProfilePath(shell.scope.context_type, section)),
    onLogout: () => signOut(shell),
    onReconcileAccount: shell.auth.rereadAccount,
  };
}

/** Each may be a `lazyView`. What a panel has not saved can wait in `shell.settingsDrafts`. */
function guestPanels(shell: Shell): GuestPanels {
  // `music` and `erasure` can be empty, because each depends on services that may be missing. The
  // other two panels are always elements, so whether they have something to show is decided inside
  // them.
  const { accountErasureService } = shell.services;
  return {
    radarConsent: renderRadarConsent(shell),

    music: renderMusicSettings(shell),

    companyLifecycle: (
      <CompanyLifecyclePanel
        service={shell.services.companyLifecycleService}
        accountId={shell.accountId}
        authGeneration={shell.auth.authGeneration}
        foreground={shell.isReady}
        isAdmin={shell.user.role === 'admin'}
        onChanged={async () => {
          // One after the other: the contexts are refreshed only after the app state has been read
          // again. If the first step fails the second does not run, and the panel's promise
          // settles only when both are through.
          await shell.auth.checkAppState();
          await shell.contexts.refresh();
        }}
      />
    ),

    erasure: accountErasureService && (
      <AccountErasurePanel
        service={accountErasureService}
        accountId={shell.accountId}
        onLogin={() => {
          // The address is set to the erasure section before the sign-in is started, and replaces
          // the current entry so that Back gains no extra step.
          void shell.navigate(settingsPath('data', 'erasure'), { replace: true });
          return signInAgain(shell);
        }}
      />
    ),
  };
}
