/*
 * Builds the signed-in application around the screens of the current address. `useShell` gathers
 * what the parts below share, `useRouteScreens` makes the screens from it, and `AppShell` sets
 * them inside the providers they draw on. `Frame` lays the header and menus around them and holds
 * the state of a change of profile or a logout. Counts travel upwards: `FrameCounts` reports them
 * through `onChange` to `Frame`, which gives them to the layout and, by `FrameContext`, to the
 * screens.
 */
import { type ReactNode, useState } from 'react';
import type { Location } from 'react-router';
import { signOut } from '#app/account/leaving.ts';
import { SignedInLayout } from '#app/layout/SignedInLayout.tsx';
import { consistsOfCounts } from '#app/routes/mainPages.ts';
import { ownerProfilePath } from '#core/routing/paths.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { useFirstPageShown } from '#core/hooks/useFirstPageShown.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { PostEditHost } from '#features/composer/published/PostEditHost.tsx';
import { EphemeralRuntimeProvider } from '#features/ephemeral/runtime/EphemeralRuntimeProvider.tsx';
import { SpotifyActivityProvider } from '#features/music/shared/SpotifyActivityProvider.tsx';
import { PostServicesContext } from '#features/posts/services/PostServicesContext.tsx';
import { IdentityImageProvider } from '#storage/images/IdentityImageProvider.tsx';
import { OpeningSuspense } from '#ui/lazyView.tsx';
import type { FrameCountsProps } from './FrameCounts.tsx';
import { FrameContext, type FrameValue } from './frameContext.ts';
import { navigationLinks } from './navigationLinks.ts';
import { FrameCounts } from './otherScreens.ts';
import { spotifyRuntime } from './spotifyRuntime.ts';
import { useRouteScreens } from './useRouteScreens.tsx';
import { type AppShellProps, type Shell, useShell } from './useShell.ts';

/** The signed-in application of one account in one context; the gate makes another for another. */
export function AppShell(props: AppShellProps) {
  const shell = useShell(props);
  const { screens, presentationLocation } = useRouteScreens(shell);
  const { services, pageServices, accountId, auth, scope } = shell;
  // What the maker reads comes from the two parts listed; a value taken from elsewhere would have
  // to join the list, or a change of it could go unnoticed.
  const postServices = useForParts([services, pageServices], () => {
    const { postEditorDrafts: drafts, postService, mentionService } = services;
    // Without drafts the whole value is empty, so readers of the context get all the post services
    // or none. The two workflows are easily confused: `postWorkflow` is that of `pageServices`,
    // `mediaWorkflow` that of `services`.
    return (
      drafts && {
        drafts,
        postService,
        postWorkflow: pageServices.postWorkflow,
        mediaWorkflow: services.postWorkflow,
        mentionService,
        chatService: services.chatService,
        chatSyncService: services.chatSyncService,
        postShareAttempts: services.postShareAttempts,
        locationSearchService: services.locationSearchService,
        workerProfileService: services.workerProfileService,
        companyProfileService: services.companyProfileService,
      }
    );
  });
  // The order of nesting decides who can read what: `PostEditHost` stands beside `Frame`, so it
  // has the post services and the identity images, but not the counts of `FrameContext`.
  return (
    <PostServicesContext value={postServices}>
      <IdentityImageProvider
        accountId={accountId}
        authGeneration={auth.authGeneration}
        scope={scope}
        workerService={services.workerProfileService}
        companyService={services.companyMediaService}
      >
        <Frame shell={shell} presentationLocation={presentationLocation}>
          <EphemeralRuntimeProvider
            services={services}
            accountId={accountId}
            scope={scope}
            actingKey={shell.actingKey}
            foreground={shell.isReady}
            localImages={shell.runtime.localImages}
            requestGate={auth.sessionRuntime.requestGate}
          >
            <SpotifyActivityProvider
              runtime={spotifyRuntime(shell)}
              postService={pageServices.postService}
            >
              {screens}
            </SpotifyActivityProvider>
          </EphemeralRuntimeProvider>
        </Frame>
        <PostEditHost />
      </IdentityImageProvider>
    </PostServicesContext>
  );
}

interface FrameProps {
  shell: Shell;
  presentationLocation: Location | null;
  children: ReactNode;
}

/** Header, menus and counts: what changes here draws no screen anew. */
function Frame({ shell, presentationLocation, children }: FrameProps) {
  const { services, user, contexts, scope, runtime, isReady } = shell;
  // These states live here and not in `AppShell` because `children` is made there: when one of
  // them changes, `Frame` draws again with the same `children` element, and React can pass over
  // the screens.
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // Stays null until `FrameCounts` first reports; the header gets undefined for both counts until
  // then.
  const [counts, setCounts] = useState<FrameValue | null>(null);
  // What failed on one page is no news on the next.
  useOnChange(shell.location.key, () => setError(''));

  /** One at a time; `leave` answers false when the person stays who they are and nobody said why. */
  async function change(
    leave: () => Promise<boolean | null | undefined> | undefined,
    failure: string,
  ) {
    setBusy(true);
    setError('');
    try {
      // Nothing but a plain `false` counts as a failure here. `null` or undefined, also from a
      // `leave` that returns no promise at all, ends without a message, while a rejection shows
      // the same text as `false`.
      if ((await leave()) === false) setError(failure);
    } catch {
      setError(failure);
    } finally {
      // Runs after a failure too, or the header would stay busy and the person could not try
      // again.
      setBusy(false);
    }
  }

  return (
    <SignedInLayout
      presentationLocation={presentationLocation}
      postReturnOrigin={shell.post.origin}
      notificationInbox={counts?.inbox}
      pendingConnectionsCount={counts?.connections?.pendingIncoming}
      user={user}
      contexts={contexts}
      links={navigationLinks(user, scope, services)}
      ownerPath={ownerProfilePath(scope.context_type)}
      ephemeralReady={shell.ephemeralEnabled}
      busy={busy}
      error={error}
      onSwitchContext={({ target }) => {
        // `company:c1` becomes the type `company` and the id `c1`. Anything after a second colon
        // would be dropped, so an id must not contain one.
        const [type, id] = target.value.split(':') as [ContextType, string];
        // Cleared before the switch is tried, and so also when it then fails.
        services.spotifyJournal?.clear();
        return change(
          () => contexts.switchContext(type, id),
          'Cambio profilo non riuscito. Riprova.',
        );
      }}
      onLogout={() => change(() => signOut(shell), 'Uscita non riuscita. Riprova.')}
      manualRefreshRef={runtime.manualRefreshRef}
      manualRefreshKey={runtime.manualRefreshKey}
      manualRefreshEnabled={isReady && scope.isReady}
      isManualRefreshCurrent={shell.isInteractive}
    >
      <CountsInTime shell={shell} onChange={setCounts} />
      <FrameContext value={counts}>{children}</FrameContext>
    </SignedInLayout>
  );
}

/** On most pages notices and counts only stand beside what the page is for, and come after it. */
function CountsInTime({ shell, onChange }: Pick<FrameCountsProps, 'shell' | 'onChange'>) {
  const isFirstPageShown = useFirstPageShown();
  // A page made up of counts cannot wait for itself to be shown first, so there they are due at
  // once.
  const isDue = isFirstPageShown || consistsOfCounts(shell.location.pathname);
  // Once true, this stays true. If the person leaves a page of counts before a first page was
  // shown, `isDue` falls back to false, but `FrameCounts` stays mounted and merely gets
  // `foreground` false, so its state is kept.
  const [wasDue, setDue] = useState(isDue);
  // Set while drawing, so React repeats this component at once instead of first showing it without
  // the counts; `!wasDue` keeps that from going on for ever.
  if (isDue && !wasDue) setDue(true);
  return (
    wasDue && (
      <OpeningSuspense>
        <FrameCounts shell={shell} foreground={shell.isReady && isDue} onChange={onChange} />
      </OpeningSuspense>
    )
  );
}
