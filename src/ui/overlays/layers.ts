import { use, useEffect, useEffectEvent, useState } from 'react';
import { isNativePlatform } from '#core/native/platform.ts';
import { PageVisitContext } from '#core/page/layoutContexts.ts';
import { onWindowEvent, sendWindowEvent } from '#core/page/windowEvents.ts';

/** How each open layer closes; the last one lies on top. */
const layers: (() => void)[] = [];
let listening: AbortController | undefined;

/** The layer may stay, to ask about unsaved text or because something must end first. */
const closeTopmost = () => layers.at(-1)?.();

/**
 * Browsers with a "back" button of the system give its press to such a watcher instead of leaving the
 * page. One serves all layers: a second one, made without a touch in between, would close with it.
 */
function watchSystemBack(signal: AbortSignal): void {
  if (isNativePlatform() || !('CloseWatcher' in window)) return;
  const watcher = new CloseWatcher();
  signal.addEventListener('abort', () => watcher.destroy());
  watcher.addEventListener('close', () => {
    if (signal.aborted) return;
    // It serves once, and the layer may stay, or have others below it.
    watchSystemBack(signal);
    closeTopmost();
  });
}

function listen(): void {
  listening = new AbortController();
  const { signal } = listening;
  const stopRequests = onWindowEvent('vesk:request-back', (_, event) => {
    event.preventDefault();
    closeTopmost();
  });
  signal.addEventListener('abort', stopRequests);
  // The watcher hears Escape too, which each layer hears by itself: it would close the one below.
  const keepEscape = (event: KeyboardEvent) => event.key === 'Escape' && event.preventDefault();
  window.addEventListener('keydown', keepEscape, { signal });
  watchSystemBack(signal);
  sendWindowEvent('vesk:page-covered', true);
}

function addLayer(close: () => void): () => void {
  layers.push(close);
  if (!listening) listen();
  return () => {
    layers.splice(layers.indexOf(close), 1);
    if (layers.length > 0) return;
    listening?.abort();
    listening = undefined;
    sendWindowEvent('vesk:page-covered', false);
  };
}

/** Something lies over the page. `vesk:page-covered` tells of a change. */
export const isPageCovered = () => layers.length > 0;

/**
 * A step back closes the topmost open layer, in the way of its own close button. Answers whether the
 * layer shows: it waits, still open, while its page is hidden behind another one, for whoever steps
 * back there. Who comes to the page anew finds it closed.
 */
export function useLayer(open: boolean, close: () => void): boolean {
  const visit = use(PageVisitContext);
  const [openedIn, setOpenedIn] = useState<number | null>(null);
  if (open && openedIn === null && visit !== null) setOpenedIn(visit);
  if (!open && openedIn !== null) setOpenedIn(null);
  const isLeft = open && visit !== null && openedIn !== null && visit !== openedIn;
  const isShown = open && visit !== null && !isLeft;

  const leave = useEffectEvent(close);
  const endLeft = useEffectEvent(() => {
    leave();
    // It shows again if it has to ask first.
    setOpenedIn(visit);
  });
  useEffect(() => {
    if (!isLeft) return;
    // The page is drawn first, without it.
    const timer = setTimeout(() => endLeft());
    return () => clearTimeout(timer);
  }, [isLeft]);
  useEffect(() => (isShown ? addLayer(() => leave()) : undefined), [isShown]);
  return isShown;
}

interface Disclosure {
  /** Without it the piece's own trigger opens and closes. */
  open?: boolean;
  onOpenChange?(open: boolean): void;
}

/** The same for menus and panels that their own button opens. */
export function useLayerState({ open, onOpenChange }: Disclosure) {
  const [ownOpen, setOwnOpen] = useState(false);
  function change(next: boolean): void {
    setOwnOpen(next);
    onOpenChange?.(next);
  }
  return { open: useLayer(open ?? ownOpen, () => change(false)), onOpenChange: change };
}
