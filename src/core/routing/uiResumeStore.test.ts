/*
 * Exercises the store through its two calls, update for the session and bind for a page. The cases
 * separate what merely makes handles stale, such as another context or a new generation, from what
 * erases the saved positions, such as another account or runtime.
 */
import { describe, expect, it } from 'vitest';
import { workerActiveContext } from '#core/identity/identity.ts';
import { createUiResumeStore, type ResumeLifecycle } from './uiResumeStore.ts';

/**
 * Runtimes are compared by identity, so this one object stands for the same backend throughout,
 * and a fresh {} counts as another.
 */
const provider = {};
const ready: ResumeLifecycle = { phase: 'ready', accountId: 'giulia', generation: 1, provider };
const worker = workerActiveContext('giulia', { id: 'w1' }, 'owner');
const other = workerActiveContext('giulia', { id: 'w2' }, 'owner');

function open(maxEntries?: number) {
  const store = createUiResumeStore({ maxEntries });
  store.update(ready);
  const bind = (routeKey: string, scope = worker, generation = 1) =>
    store.bind({ accountId: 'giulia', generation, scope, routeKey });
  return { store, bind };
}

describe('where pages were left', () => {
  it.each([
    ['/Home', 'following', 'agenda'],
    ['/ProfiloLavoratore', 'agenda', 'following'],
  ])('%s takes its own tabs only', (routeKey, own, foreign) => {
    const page = open().bind(routeKey);
    // The array is evaluated from left to right, so the tab is read after both attempts: the
    // foreign one left no trace.
    expect([page.saveTab(foreign), page.saveTab(own), page.tab]).toEqual([false, true, own]);
  });

  it.each([-1, Number.NaN, Number.POSITIVE_INFINITY, 10_000_001])('refuses %d', (position) => {
    const page = open().bind('/Home');
    expect([page.saveScroll(position), page.scrollTop]).toEqual([false, 0]);
  });

  it('forgets the page written longest ago', () => {
    const { bind } = open(2);
    // With room for two, writing /a again moves it behind /b. The write to /c then drops /b, which
    // reads 0.
    for (const path of ['/a', '/b', '/a', '/c']) bind(path).saveScroll(9);
    expect(['/a', '/b', '/c'].map((path) => bind(path).scrollTop)).toEqual([9, 0, 9]);
  });

  it('gives the same handle until session or context change', () => {
    const { store, bind } = open();
    const home = bind('/Home');
    home.saveScroll(300);
    expect(bind('/Home')).toBe(home);

    expect(bind('/Home', other).scrollTop).toBe(0);
    // Binding the other context made the earlier handle stale: it reads 0 and refuses to write,
    // though its record still exists.
    expect([home.scrollTop, home.saveScroll(5)]).toEqual([0, false]);
    // Returning to the first context finds the record again through a new handle.
    expect(bind('/Home').scrollTop).toBe(300);

    // While the session is being checked nothing can be saved, but the records survive for the
    // same account.
    store.update({ ...ready, phase: 'checking' });
    expect(bind('/Home').saveScroll(5)).toBe(false);
    store.update({ ...ready, generation: 2 });
    // A caller still holding generation 1 gets an inert handle, while one that binds with
    // generation 2 sees the old position.
    expect(bind('/Home').saveScroll(5)).toBe(false);
    expect(bind('/Home', worker, 2).scrollTop).toBe(300);
  });

  it.each<[string, ResumeLifecycle]>([
    ['signing out', { ...ready, phase: 'anonymous', accountId: null }],
    ['recovering a password', { ...ready, phase: 'recovery' }],
    ['another account', { ...ready, accountId: 'marco' }],
    ['another session runtime', { ...ready, provider: {} }],
  ])('forgets everything on %s', (_name, next) => {
    const { store, bind } = open();
    bind('/Home').saveScroll(300);
    store.update(next);
    // Going back to the original session shows that the records were erased and not just hidden;
    // the last line shows that saving works again.
    store.update(ready);
    expect(bind('/Home').scrollTop).toBe(0);
    expect(bind('/Home').saveScroll(1)).toBe(true);
  });
});
