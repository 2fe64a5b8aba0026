/*
 * Decides which screens are mounted and which of them show. Home is rendered at every address and
 * told whether it is active; the other pages join at the first address that needs them and are
 * hidden, not removed, afterwards. The hold links the two: while a conversation opened from Home
 * is prepared, Home stays in view and Messages loads behind it.
 */
import { useState } from 'react';
import { Navigate } from 'react-router';
import { home } from '#app/routes/posts.tsx';
import { leadingHome } from '#core/routing/paths.ts';
import { KeptRoute } from './KeptRoute.tsx';
import { Opening } from './Opening.tsx';
import { OtherScreens } from './otherScreens.ts';
import { createParkSlot } from './RetainedRoute.tsx';
import { useMessagesPresentationHold } from './useMessagesPresentationHold.ts';
import type { Shell } from './useShell.ts';

const homeEntry = { path: '/Home', ...home };

/** The screens of the current address, and those kept behind it. */
export function useRouteScreens(shell: Shell) {
  // One slot for the life of the component: Home receives it below, and the hold asks it whether
  // Home can be parked.
  const [homePark] = useState(createParkSlot);
  const hold = useMessagesPresentationHold({
    location: shell.location,
    request: shell.chat.request,
    identity: shell.identity,
    canParkHome: homePark.canPark,
    canKeepPresentation: shell.runtime.keepSessionView,
  });
  const { pathname } = shell.location;
  const isHome = pathname === homeEntry.path;
  const leadsHome = leadingHome.includes(pathname);
  const [wasElsewhere, setElsewhere] = useState(false);
  // Set during the render so that the other pages mount without an extra pass. It never goes back
  // to false, which keeps them mounted once the person returns to Home.
  if (!isHome && !leadsHome && !wasElsewhere) setElsewhere(true);
  // During a hold the address is already Messages, so the address alone would show it too early.
  const isHidden = isHome || leadsHome || hold.holding;

  // `replace` keeps the leading address out of the history; otherwise going back would land on it
  // and be sent forward again.
  const screens = (
    <>
      <KeptRoute entry={homeEntry} shell={shell} active={isHome} hold={hold} park={homePark} />
      {hold.holding && <output className="sr-only">Apertura Messaggi…</output>}
      {leadsHome && <Navigate to={homeEntry.path} replace />}
      {wasElsewhere && (
        <Opening isHidden={isHidden}>
          <OtherScreens shell={shell} hold={hold} isHidden={isHidden} />
        </Opening>
      )}
    </>
  );
  return { screens, presentationLocation: hold.presentationLocation };
}
