import { createFrameTask } from './frameTask.ts';

/**
 * Whether a page is really painted. The start-up overlay and the layer of saved screens wait for
 * it, so every page marks itself: `data-persistent-page-ready` on what it shows,
 * `data-post-media-ready` and `data-identity-media-ready` on pictures that are still loading.
 * A page that has nothing to show because it could not be read marks itself `data-page-down`.
 */
interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const retainedRoutes: Readonly<Record<string, string>> = {
  '/': 'home',
  '/Home': 'home',
  '/Messaggi': 'messages',
  '/Lavoro': 'work',
  '/Azienda': 'company-hub',
  '/GestioneAzienda': 'company-owner',
};
const failed = '[data-presentation-media-error="true"]';
const pending = `:is([data-post-media-ready="false"], [data-identity-media-ready="false"]):not(${failed})`;
const savedPage =
  'body > [data-native-resume-shield][data-cached-presentation-layer] [data-cached-primary-page]';

const watched = [
  'hidden',
  'aria-hidden',
  'class',
  'style',
  'data-native-session-obscured',
  'data-cached-presentation-layer',
  'data-application-startup-terminal',
  'data-persistent-page-ready',
  'data-page-down',
  'data-post-media-ready',
  'data-identity-media-ready',
  'data-presentation-media-error',
];

/** A start that takes long offers another try, which the overlay must not cover. */
export const isStartLate = () => document.querySelector('[data-start-late]') !== null;

/** For how long the start-up stays over a page that is there, for the sake of its pictures. */
const picturePatienceMs = 1000;
const shownSince = new WeakMap<Element, number>();

/**
 * Looks at once and again, at most once in a frame, whenever something may have painted the page, and
 * now and then: of a picture that hangs nothing is heard.
 */
export function watchPresentation(check: () => void): () => void {
  const scope = new AbortController();
  const capture = { capture: true, signal: scope.signal };
  const next = createFrameTask(check);
  const timer = setInterval(next.schedule, 500);
  const observer = new MutationObserver(next.schedule);
  observer.observe(document.body, { subtree: true, childList: true, attributeFilter: watched });
  for (const name of ['load', 'error', 'scroll', 'visibilitychange']) {
    document.addEventListener(name, next.schedule, capture);
  }
  window.addEventListener('resize', next.schedule, capture);
  check();
  return () => {
    scope.abort();
    observer.disconnect();
    clearInterval(timer);
    next.cancel();
  };
}

export function isStartupPresentationReady(path: string, page = globalThis.document): boolean {
  if (!page || page.hidden) return false;
  if (isStartupTerminalShown(page)) return true;
  const saved = page.querySelector(savedPage);
  const view = windowBox(page);
  if (saved && view && isShown(saved, true) && areVisibleMediaReady(saved, page, view, true)) {
    return true;
  }
  return isRoutePresentationReady(path, page) || hasWaitedForPictures(path, page);
}

function hasWaitedForPictures(path: string, page: Document): boolean {
  if (!isRouteShown(path, page)) return false;
  const route = routeContainer(path, page)!;
  const since = shownSince.get(route) ?? Date.now();
  shownSince.set(route, since);
  return Date.now() - since >= picturePatienceMs;
}

export function isRoutePresentationReady(path: string, page = globalThis.document): boolean {
  if (!isRouteShown(path, page)) return false;
  // Only now: to know the window's size, the browser lays the whole page out.
  const view = windowBox(page);
  return view !== null && areVisibleMediaReady(routeContainer(path, page)!, page, view);
}

/** The page is there, though its pictures may not be. */
export function isRouteShown(path: string, page = globalThis.document): boolean {
  const route = page && routeContainer(path, page);
  const painted = route?.querySelectorAll('[data-persistent-page-ready="true"]') ?? [];
  return Boolean(route && [...painted].some((part) => isShown(part)) && isShown(route));
}

/** Start-up may end on a final screen as well: a sign-in, a failure, a crash. */
export function isStartupTerminalShown(page = globalThis.document): boolean {
  if (!page || page.hidden) return false;
  const terminals = page.querySelectorAll('[data-application-startup-terminal]');
  return [...terminals].some((terminal) => isShown(terminal));
}

export function isLivePageDown(page = globalThis.document): boolean {
  return [...page.querySelectorAll('[data-page-down="true"]')].some((part) => isShown(part));
}

/** Whether all pictures of a part that can be seen are there. */
export function areMediaReady(part: Element): boolean {
  const view = windowBox(document);
  return view !== null && areVisibleMediaReady(part, document, view);
}

function areVisibleMediaReady(root: Element, page: Document, view: Box, lenient = false): boolean {
  const isVisible = (element: Element) => isVisibleWithin(element, page, view, lenient);
  if ([...root.querySelectorAll(pending)].some(isVisible)) return false;
  return [...root.querySelectorAll('img')].every(
    (image) =>
      (image.complete && image.naturalWidth > 0) ||
      image.matches(failed) ||
      image.closest('[data-identity-media-ready]')?.matches(failed) ||
      !isVisible(image),
  );
}

/** Whether any part of the element can be seen through the boxes that clip it. */
function isVisibleWithin(element: Element, page: Document, view: Box, lenient = false): boolean {
  if (!isShown(element, lenient)) return false;
  const clip = { ...view };
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    const style = page.defaultView!.getComputedStyle(parent);
    if (style.display === 'contents') continue;
    const [clipsX, clipsY] = [clips(style.overflowX), clips(style.overflowY)];
    if (!clipsX && !clipsY) continue;
    const box = parent.getBoundingClientRect();
    if (clipsX) {
      clip.left = Math.max(clip.left, box.left);
      clip.right = Math.min(clip.right, box.right);
    }
    if (clipsY) {
      clip.top = Math.max(clip.top, box.top);
      clip.bottom = Math.min(clip.bottom, box.bottom);
    }
  }
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return (
    right > left &&
    bottom > top &&
    clip.right > clip.left &&
    clip.bottom > clip.top &&
    right > clip.left &&
    left < clip.right &&
    bottom > clip.top &&
    top < clip.bottom
  );
}

const clips = (overflow: string) => overflow !== '' && overflow !== 'visible';

/** A saved page counts while it takes part in the layout, even under a cover that hides it. */
function isShown(element: Element, lenient = false): boolean {
  // A wrapper without a box of its own is never visible to the browser, whatever it holds.
  if (getComputedStyle(element).display === 'contents') {
    return [...element.children].some((child) => isShown(child, lenient));
  }
  return element.checkVisibility({ visibilityProperty: !lenient });
}

function windowBox(page: Document): Box | null {
  const right = page.defaultView?.innerWidth || page.documentElement.clientWidth;
  const bottom = page.defaultView?.innerHeight || page.documentElement.clientHeight;
  return right > 0 && bottom > 0 ? { left: 0, top: 0, right, bottom } : null;
}

function routeContainer(path: string, page: Document): Element | null {
  const retained = retainedRoutes[path];
  if (retained) {
    return page.querySelector(`[data-retained-application-route="${retained}"]:not([hidden])`);
  }
  const owner =
    path === '/ProfiloLavoratore' &&
    page.querySelector('[data-worker-owner-route-cache]:not([hidden])');
  // At the same path one looks at a profile as visitors do, which is a page like any other.
  return owner || page.getElementById('quillorant-content');
}
