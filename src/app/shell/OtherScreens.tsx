import { Navigate } from 'react-router';
import type { PlainEntry } from '#app/routes/entries.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';
import { findRoute, ownRetainedRoutes } from './findRoute.ts';
import { KeptRoute } from './KeptRoute.tsx';
import { Opening } from './Opening.tsx';
import type { PresentationHold } from './useMessagesPresentationHold.ts';
import type { Shell } from './useShell.ts';

export interface OtherScreensProps {
  shell: Shell;
  hold: PresentationHold;
  /** Home is on screen. */
  isHidden: boolean;
}

/** The page of the current address, and those kept behind it; Home stands beside them. */
export default function OtherScreens({ shell, hold, isHidden }: OtherScreensProps) {
  const route = findRoute(shell);
  return (
    <>
      {ownRetainedRoutes(shell).map(
        (entry) =>
          entry.name !== 'home' && (
            <KeptRoute
              key={entry.name}
              entry={entry}
              shell={shell}
              active={entry === route}
              hold={hold}
            />
          ),
      )}
      {!isHidden && !(route && 'name' in route) && (
        <PlainScreen key={shell.location.pathname} route={route} shell={shell} />
      )}
    </>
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

/** The one page that draws the header's controls itself must not leave a person without them. */
function NoSuchPage() {
  return (
    <>
      {useOwnerChrome()}
      <UnavailableSection />
    </>
  );
}
