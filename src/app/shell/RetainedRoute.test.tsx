/*
 * Follows one kept screen through visits, departures and changes of owner, and tells by a number
 * whether it is still the same one. `Screen` takes its number from `made` when it mounts and
 * leaves its test in `slot`, where `RetainedRoute` asks for it through `slot.canPark`. `Page`
 * joins the two, so a test needs only to render it again with other props. `slot` is new for each
 * test but `made` runs on, so numbers are compared with one another and not with fixed values.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { StrictMode, useEffect, useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { createParkSlot, RetainedRoute } from './RetainedRoute.tsx';

let made = 0;
let slot = createParkSlot();

/** Numbers itself, so that a test sees whether it is still the same screen. */
function Screen({ test }: { test: ParkRef['current'] }) {
  // The initialiser runs at mounting and not at later renders. `StrictMode` may call it twice, so
  // numbers can be skipped.
  const [number] = useState(() => ++made);
  useEffect(() => {
    // Held in a local, so that the cleanup empties the ref this effect filled, even if `slot` has
    // been replaced since.
    const { canParkRef } = slot;
    canParkRef.current = test;
    return () => {
      canParkRef.current = null;
    };
  }, [test]);
  return (
    <section aria-label="schermata" data-number={number}>
      <ul aria-label="elenco" />
      <video muted />
    </section>
  );
}

interface PageProps {
  active: boolean;
  presented?: boolean;
  test?: ParkRef['current'];
  owner?: string;
}
const yes = () => true;
/**
 * A default steps in for undefined only, so `test={null}` does reach the screen as no test.
 */
function Page({ active, presented = active, test = yes, owner = 'giulia' }: PageProps) {
  return (
    <StrictMode>
      <RetainedRoute
        entry=""
        name="work"
        active={active}
        presented={presented}
        parts={[owner]}
        canPark={slot.canPark}
      >
        <Screen test={test} />
      </RetainedRoute>
    </StrictMode>
  );
}
const number = () => document.querySelector('[data-number]')?.getAttribute('data-number') ?? null;
const container = () => document.querySelector('[data-retained-application-route="work"]');

beforeEach(() => {
  slot = createParkSlot();
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(() => {});
});

describe('RetainedRoute', () => {
  it('makes its screen at the first visit, hides it and shows the same one again', async () => {
    const { rerender } = render(<Page active={false} />);
    expect(number()).toBeNull();
    rerender(<Page active />);
    const first = number();
    const list = screen.getByLabelText('elenco');
    list.scrollTop = 120;
    fireEvent.scroll(list);
    // The position is read in an animation frame after the scroll event. Leaving cancels a frame
    // still due, so without this wait the 120 would never be noted.
    await new Promise(requestAnimationFrame);
    rerender(<Page active={false} />);
    expect(container()).toHaveProperty('hidden', true);
    expect(container()!.getAttribute('aria-hidden')).toBe('true');
    expect(container()!.hasAttribute('inert')).toBe(true);
    expect(HTMLMediaElement.prototype.pause).toHaveBeenCalled();
    // A hidden screen no longer listens for scrolling, so this 0 is not remembered and the return
    // puts back 120.
    list.scrollTop = 0;
    fireEvent.scroll(list);
    rerender(<Page active />);
    expect([number(), list.scrollTop]).toEqual([first, 120]);
    expect(container()!.hasAttribute('inert')).toBe(false);
  });

  // The last case returns 1, which a loose check would take for a yes; `canPark` compares with
  // `true` itself.
  it.each<[string, ParkRef['current']]>([
    ['no test', null],
    ['a test that says no', () => false],
    ['a test that says something else than true', () => 1 as unknown as boolean],
  ])('drops a screen with %s', (_name, test) => {
    const { rerender } = render(<Page active test={test} />);
    const first = number();
    rerender(<Page active={false} test={test} />);
    expect(container()).toBeNull();
    rerender(<Page active test={test} />);
    expect(number()).not.toBe(first);
  });

  it('asks once, at the moment of leaving, for what was then on screen', () => {
    const { rerender } = render(<Page active />);
    const first = number();
    // The new test comes with the very render that leaves the page. The question is put during
    // that render, before the effect stores the new test, so the old yes answers. The next render
    // leaves `active` as it is, and nobody asks again.
    rerender(<Page active={false} test={() => false} />);
    rerender(<Page active={false} test={() => false} />);
    expect(number()).toBe(first);
  });

  it('gives nobody the screen of another', () => {
    const { rerender } = render(<Page active />);
    const first = number();
    rerender(<Page active owner="marco" />);
    const second = number();
    expect(second).not.toBe(first);
    rerender(<Page active={false} owner="marco" />);
    // Another owner means another key, so Marco's hidden screen is dropped here and not set aside.
    // Sara has not visited yet and gets none, and Marco's return below makes a new one.
    rerender(<Page active={false} owner="sara" />);
    expect(number()).toBeNull();
    rerender(<Page active owner="marco" />);
    expect(number()).not.toBe(second);
  });

  it('can be seen without being usable', () => {
    const { rerender } = render(<Page active />);
    // Home can be in this state while Messages gets ready: seen, but inert, as use needs both
    // `active` and `presented`.
    rerender(<Page active={false} presented />);
    expect(container()).toHaveProperty('hidden', false);
    expect(container()!.hasAttribute('inert')).toBe(true);
  });
});
