/*
 * Reads sign-in, contexts and address, has `chooseGateScreen` reduce them to one screen name and
 * draws the screen that belongs to it. The hooks before that choice run on each render, whichever
 * screen results, and tie the services to the same sign-in and contexts. Keys built from account,
 * sign-in generation and context decide when a screen is kept and when it starts afresh.
 */
import { Suspense, useEffect } from 'react';
import { useLocation } from 'react-router';
import { noteSignInPlace } from '#app/account/signInPlace.ts';
import type { SessionRuntime } from '#app/session/session.records.ts';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { ConfirmHost } from '#ui/overlays/Confirm.tsx';
import { CodeOnItsWay, StatusScreen } from '#ui/states/StatusScreen.tsx';
import { ConsentScreen } from './ConsentScreen.tsx';
import { chooseGateScreen, isDeveloperRole } from './gateScreen.ts';
import * as screens from './screens.ts';
import { StartupTerminal } from './StartupTerminal.tsx';
import { useAccountJournals } from './useAccountJournals.ts';
import { useCurrentAccount } from './useCurrentAccount.ts';
import { useForeground } from './useForeground.ts';
import { useMusicLink } from './useMusicLink.ts';
import { usePushedAddress } from './usePushedAddress.ts';
import { useTabAddress } from './useTabAddress.ts';
import { usePostDraftPhase } from './usePostDraftPhase.ts';
import { shouldBlockPresentation, usePresentationBlock } from './usePresentationBlock.ts';

/** Draws the one screen that account, contexts and address allow, and keeps the stores in step. */
export function ApplicationGate({ services }: { services: Services<SessionRuntime> }) {
  const auth = useAuth<SessionRuntime>();
  const contexts = useUserContext();
  const address = useLocation();
  const { runtime } = services;
  // Sign-in and services must share one runtime object; otherwise the account shown and the
  // services used for it could belong to different sessions.
  if (auth.sessionRuntime !== runtime) throw codeError('APPLICATION_RUNTIME_MISMATCH');

  const { authGeneration, isAuthenticated } = auth;
  const { activeContext } = contexts;
  const accountId = auth.user?.id ?? '';
  // Applies to browsers only: on a native platform nobody is restricted, in a browser everybody
  // without a developer role.
  const isRestricted = !isNativePlatform() && !isDeveloperRole(auth.user);
  const { foreground, getVisibilityEpoch } = useForeground(runtime);
  const isCurrentAccount = useCurrentAccount(auth);
  // These hooks stay above the choice of screen and outside any condition, since React needs the
  // same hooks in the same order on each render.
  useMusicLink(services, auth, contexts, foreground);
  usePresentationBlock(services, auth, shouldBlockPresentation(auth, contexts, isRestricted));
  usePostDraftPhase(services, auth, contexts, foreground);
  useAccountJournals(services, auth, contexts);
  useTabAddress();
  usePushedAddress(activeContext);
  useEffect(() => {
    // The shell's code arrives while the contexts are still being read.
    if (isAuthenticated && !isRestricted) void screens.AppShell.preload();
  }, [isAuthenticated, isRestricted]);

  // The effect below, `draw` and the key of `ConfirmHost` all work from this one result, so they
  // cannot disagree about the screen.
  const screen = chooseGateScreen({
    address,
    isRestricted,
    isMusicReturn: services.spotifyReturn?.callback === true,
    canCheckAliases: Boolean(services.aliasChecksService),
    auth,
    contexts,
  });
  // Runs when the screen's name changes, so moving about inside the application does not trigger
  // it again.
  useEffect(() => {
    // Whoever closes their only company in the settings stays there, where they can take it up again.
    if (screen === 'application') noteSignInPlace(null);
  }, [screen]);

  const waiting = (text: string) => (
    <StatusScreen logoOnly onRetry={auth.checkAppState}>
      {text}
    </StatusScreen>
  );

  function draw() {
    switch (screen) {
      case 'session':
        return (
          <StartupTerminal>
            <screens.SessionScreen sessionRuntime={runtime} />
          </StartupTerminal>
        );
      case 'public-profile': {
        // Path and search belong to the page's key, so another address mounts it anew.
        // `identityKey` leaves them out and stays equal as long as the account and its sign-in do.
        const visit = [authGeneration, accountId, address.pathname, address.search];
        const identityKey = JSON.stringify([authGeneration, accountId]);
        return (
          <screens.PublicAliasEntryPage
            key={JSON.stringify(visit)}
            services={services}
            identityKey={identityKey}
          />
        );
      }
      case 'music-return':
        return <screens.SpotifyReturnPage />;
      case 'checking-access':
        return waiting('Verifica accesso…');
      // The three names share one element without a key, so going from one to the next updates the
      // mounted `ConsentScreen` and keeps its state.
      case 'consent-waits':
      case 'consent-needs-profile':
      case 'consent':
        return (
          <ConsentScreen
            screen={screen}
            service={services.oauthConsentService}
            isCurrent={isCurrentAccount}
          />
        );
      case 'web-only':
        return <screens.WebAppOnlyNotice onLogout={isAuthenticated ? auth.logout : null} />;
      case 'loading-profiles':
        return waiting('Caricamento profili…');
      // Here too the component stays mounted across the three names, for instance when a failed
      // loading of profiles ends in onboarding.
      case 'profiles-failed':
      case 'profile-review':
      case 'onboarding':
        return (
          <StartupTerminal>
            <screens.WithoutProfile
              screen={screen}
              services={services}
              isCurrentAccount={isCurrentAccount}
              getVisibilityEpoch={getVisibilityEpoch}
              foreground={foreground}
            />
          </StartupTerminal>
        );
      case 'application': {
        // Type and id are both part of the shell's key: switching from worker `w1` to company `c1`
        // mounts a new shell, and no component state of the former profile carries over.
        const { context_type, context_id } = activeContext;
        // Lets the shell count as in the foreground while the runtime still allows this session's
        // view to be kept. `publicForeground` gets the bare value without that allowance.
        const mayKeepView = runtime.canKeepSessionView({ accountId, authGeneration });
        return (
          <screens.AppShell
            key={JSON.stringify([accountId, authGeneration, context_type, context_id])}
            services={services}
            accountId={accountId}
            contexts={contexts}
            isCurrentAccount={isCurrentAccount}
            getVisibilityEpoch={getVisibilityEpoch}
            publicForeground={foreground}
            foreground={foreground || mayKeepView}
          />
        );
      }
    }
  }

  // `ConfirmHost` stands outside the `Suspense`, so a screen whose code is still loading does not
  // replace it with the fallback.
  return (
    <>
      <Suspense fallback={<CodeOnItsWay>Verifica accesso…</CodeOnItsWay>}>{draw()}</Suspense>
      {/* What one person or profile was asked is not for the next to answer. */}
      <ConfirmHost
        key={JSON.stringify([screen, accountId, authGeneration, activeContext.context_id])}
      />
    </>
  );
}
