/*
 * Proves that an authority and a kept screen survive a page change that React starts inside a
 * transition and then abandons. `Application` asks for an authority on each render and files it by
 * path in `handedOut`, so the tests can question both the page on screen and one that never got
 * there. The buttons change the path, and `go` presses them.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { startTransition, StrictMode, Suspense, use, useState } from 'react';
import { describe, expect, it } from 'vitest';
import { RetainedRoute } from './RetainedRoute.tsx';
import { type RouteAuthority, useRouteAuthority } from './routeAuthority.ts';

/**
 * It never settles, so a component that reads it suspends for good and its transition cannot
 * commit.
 */
const never = new Promise<never>(() => {});
const handedOut = new Map<string, RouteAuthority>();

/** React begins to draw the page "/lenta" and never finishes. */
function Application() {
  const [path, setPath] = useState('/');
  // Written while rendering, not in an effect: a render that is thrown away runs no effects, yet
  // must leave its authority here for the test to find.
  handedOut.set(
    path,
    useRouteAuthority([path], () => true),
  );
  return (
    <>
      <RetainedRoute
        entry=""
        name="home"
        active={path === '/'}
        presented={path === '/'}
        parts={[]}
        canPark={() => false}
      >
        <input aria-label="bozza" />
      </RetainedRoute>
      {path === '/lenta' && <Slow />}
      {['/', '/altra', '/lenta'].map((to) => (
        <button key={to} type="button" onClick={() => startTransition(() => setPath(to))}>
          {to}
        </button>
      ))}
    </>
  );
}
function Slow() {
  return use(never);
}

const go = (to: string) =>
  act(async () => void fireEvent.click(screen.getByRole('button', { name: to })));

function start() {
  handedOut.clear();
  return render(
    <StrictMode>
      <Suspense>
        <Application />
      </Suspense>
    </StrictMode>,
  );
}

describe('a step that React begins and gives up', () => {
  it('takes nothing away from the page that stays on screen', async () => {
    start();
    const draft = screen.getByRole('textbox');
    const authority = handedOut.get('/')!;
    await go('/lenta');
    // Shows that the render of "/lenta" really began; without this the next check could pass
    // because nothing had happened.
    expect(handedOut.has('/lenta')).toBe(true);
    expect([authority.isCurrent(), screen.getByRole('textbox')]).toEqual([true, draft]);
    await go('/');
    expect(screen.getByRole('textbox')).toBe(draft);
    expect(handedOut.get('/')!.claimNavigation()).toBe(true);
    expect(handedOut.get('/')!.claimNavigation()).toBe(false);
  });

  it('ends the authority of a page once another is shown, or nothing', async () => {
    const { unmount } = start();
    const first = handedOut.get('/')!;
    await go('/altra');
    const second = handedOut.get('/altra')!;
    expect([first.isCurrent(), first.claimNavigation(), second.isCurrent()]).toEqual([
      false,
      false,
      true,
    ]);
    // Unmounting runs the layout effect's cleanup, which sets the authority to not live.
    unmount();
    expect(second.isCurrent()).toBe(false);
  });
});
