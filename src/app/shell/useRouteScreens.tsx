import { memo, type ReactNode, useState } from 'react';
import { Navigate } from 'react-router';
import type { PlainEntry, RetainedEntry } from '#app/routes/entries.ts';
import { retainedRoutes } from '#app/routes.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { OpeningSuspense } from '#ui/lazyView.tsx';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';
import { findRoute, ownRetainedRoutes } from './findRoute.ts';
import { createParkSlot, type KeptSlot, RetainedRoute } from './RetainedRoute.tsx';
import { useMessagesPresentationHold } from './useMessagesPresentationHold.ts';
import type { Shell } from './useShell.ts';

/** The screens of the current address, and those kept behind it. */
export function useRouteScreens(shell: Shell) {
  const [parking] = useState(
    () => new Map(retainedRoutes.map(({ name }) => [name, createParkSlot()])),
  );
  const hold = useMessagesPresentationHold({
    location: shell.location,
    request: shell.chat.request,
    identity: shell.identity,
    canParkHome: () => parking.get('home')!.canPark(),
    canKeepPresentation: shell.runtime.keepSessionView,
  });
  const route = findRoute(shell);

  const screens = (
    <>
      {ownRetainedRoutes(shell).map((entry) => {
        const { name, identity, canPark } = entry;
        const { canParkRef, canPark: ownTest } = parking.get(name)!;
        const active = entry === route;
        const held = hold.holding && (name === 'home' || name === 'messages');
        const presented = held ? !active : active;
        const slot: KeptSlot = {
          active,
          presented,
          canParkRef,
          presentationKey: hold.token,
          onPresentationReady: hold.onReady,
        };
        return (
          <RetainedRoute
            key={name}
            name={name}
            active={active}
            presented={presented}
            parts={[shell.identity, identity?.(shell)]}
            canPark={canPark ? () => canPark(shell) : ownTest}
          >
            <KeptScreen entry={entry} shell={shell} slot={slot} />
          </RetainedRoute>
        );
      })}
      {hold.holding && <output className="sr-only">Apertura Messaggi…</output>}
      {!(route && 'name' in route) && (
        <PlainScreen key={shell.location.pathname} route={route} shell={shell} />
      )}
    </>
  );
  return { screens, presentationLocation: hold.presentationLocation };
}

interface KeptScreenProps {
  entry: RetainedEntry;
  shell: Shell;
  slot: KeptSlot;
}

/** A step of the person draws what they see, not the pages parked behind it. */
const KeptScreen = memo(function KeptScreen({ entry, shell, slot }: KeptScreenProps) {
  return (
    <Opening text={entry.loading} heading={entry.loadingHeading}>
      {entry.render(shell, slot)}
    </Opening>
  );
}, isParkedUnchanged);

function isParkedUnchanged(last: KeptScreenProps, now: KeptScreenProps): boolean {
  const hidden = [last, now].every(({ slot }) => !slot.active && !slot.presented);
  return (
    hidden && last.shell.isReady === now.shell.isReady && last.shell.contexts === now.shell.contexts
  );
}

function PlainScreen({ route, shell }: { route: PlainEntry | null; shell: Shell }) {
  if (route?.redirect) return <Navigate to={route.redirect} replace />;
  return (
    <Opening text={route?.loading} heading={route?.loadingHeading}>
      {route?.render?.(shell) ?? <NoSuchPage />}
    </Opening>
  );
}

function Opening({ text = 'Apertura della pagina…', heading, children }: OpeningProps) {
  const status = (
    <div className="px-6 py-16 text-center">
      {heading && <h1 className="mb-1 text-xl font-bold">{heading}</h1>}
      <output aria-busy className="text-muted">
        {text}
      </output>
    </div>
  );
  return <OpeningSuspense fallback={status}>{children}</OpeningSuspense>;
}
interface OpeningProps {
  text?: string;
  heading?: string;
  children: ReactNode;
}

/** The one page that draws the header's controls itself must not leave a person without them. */
function NoSuchPage() {
  return (
    <>
      {useOwnerChrome()}
      <UnavailableSection />
    </>
  );
}
