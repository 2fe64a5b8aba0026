/*
 * Checks when a page counts as painted, from markup written into the body and judged by path.
 * Layout and visibility are replaced before each test, since the answers depend on rectangles and
 * on `checkVisibility`. The table covers single pages, and the later tests cover the ways in which
 * the start-up may end without a ready route.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
  isRoutePresentationReady,
  isStartupPresentationReady,
  isStartupTerminalShown,
  watchPresentation,
} from './readiness.ts';

/** No layout here: `data-box="left top right bottom"` says where an element lies. */
beforeEach(() => {
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    const [left = 0, top = 0, right = 300, bottom = 300] =
      this.getAttribute('data-box')?.split(' ').map(Number) ?? [];
    return { left, top, right, bottom } as DOMRect;
  });
  // Only `hidden` counts here, on the element or an ancestor. It is assigned rather than spied on,
  // so the returned teardown has to delete it.
  Element.prototype.checkVisibility = function (this: Element) {
    return !this.closest('[hidden]');
  };
  return () => {
    Reflect.deleteProperty(Element.prototype, 'checkVisibility');
  };
});

/**
 * The route's container comes first, so the `replace` calls in the table, which change one match,
 * hit it or its ready mark.
 */
const home = (content: string, more = '') =>
  `<div data-retained-application-route="home"><div data-persistent-page-ready="true">${content}</div></div>${more}`;
/**
 * The rows count on this picture staying unfinished: only its position or an error mark can make
 * the page ready.
 */
const unloaded = (where = '') => `<img alt="" src="/slow.png" ${where}>`;

// In the row with the scrolled box, the clip ends at 200 and the picture starts at 200. Touching
// edges do not overlap, so the picture is not waited for.
it.each([
  ['painted', '/Home', home('ciao'), true],
  ['at its other address', '/', home('ciao'), true],
  ['another page', '/Messaggi', home('ciao'), false],
  ['kept, but hidden', '/Home', home('ciao').replace('<div', '<div hidden'), false],
  ['not declared ready', '/Home', home('').replace('"true"', '"false"'), false],
  ['avatar still loading', '/Home', home('<i data-identity-media-ready="false"></i>'), false],
  [
    'avatar failed',
    '/Home',
    home(
      `<i data-identity-media-ready="false" data-presentation-media-error="true">${unloaded()}</i>`,
    ),
    true,
  ],
  ['picture still loading', '/Home', home(unloaded()), false],
  ['picture below the window', '/Home', home(unloaded('data-box="0 9000 300 9300"')), true],
  [
    'picture scrolled out of its box',
    '/Home',
    home(
      `<div style="overflow-x: auto" data-box="0 0 200 100">${unloaded('data-box="200 0 400 100"')}</div>`,
    ),
    true,
  ],
  [
    'any other page',
    '/Cerca',
    '<main id="quillorant-content"><b data-persistent-page-ready="true">1</b></main>',
    true,
  ],
  [
    'their own profile as visitors see it',
    '/ProfiloLavoratore',
    `<main id="quillorant-content">
      <div data-worker-owner-route-cache hidden></div><b data-persistent-page-ready="true">1</b>
    </main>`,
    true,
  ],
  [
    'their own profile, still loading',
    '/ProfiloLavoratore',
    '<main id="quillorant-content"><div data-worker-owner-route-cache>…</div></main>',
    false,
  ],
])('a page that is %s', (_name, path, html, ready) => {
  document.body.innerHTML = html;
  expect(isRoutePresentationReady(path)).toBe(ready);
});

it('lets the start end on a final screen or a saved page, and never while hidden', () => {
  document.body.innerHTML = '<main data-application-startup-terminal>No</main>';
  expect(isStartupTerminalShown()).toBe(true);
  expect(isStartupPresentationReady('/Home')).toBe(true);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  expect(isStartupTerminalShown()).toBe(false);
  expect(isStartupPresentationReady('/Home')).toBe(false);
  vi.mocked(vi.spyOn(document, 'hidden', 'get')).mockReturnValue(false);
  // Neither a terminal nor the home route is in the body now, so the saved page alone gives the
  // answer.
  document.body.innerHTML =
    '<div data-native-resume-shield data-cached-presentation-layer><p data-cached-primary-page>1</p></div>';
  expect(isStartupPresentationReady('/Home')).toBe(true);
});

it('lets the start end without a picture that hangs on its way', () => {
  vi.useFakeTimers();
  document.body.innerHTML = home(unloaded());
  const end = vi.fn();
  // The check made at once starts the patience of 1000 ms, and the interval asks again every 500
  // ms. At 800 ms it has not run out; by 1600 ms a later check has found it over.
  const stop = watchPresentation(() => isStartupPresentationReady('/Home') && end());
  vi.advanceTimersByTime(800);
  expect(end).not.toHaveBeenCalled();
  vi.advanceTimersByTime(800);
  expect(end).toHaveBeenCalled();
  stop();
  vi.useRealTimers();
});
