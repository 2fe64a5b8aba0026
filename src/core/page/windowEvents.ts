import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ContextType } from '#core/identity/scope.ts';

/** The events that travel through the window, so that distant parts need not know each other. */
export interface WindowEvents {
  'vesk:native-app-state-change': { isActive: boolean };
  'vesk:native-safe-area-change': { top: number; right: number; bottom: number; left: number };
  'vesk:native-keyboard-change': { isOpen: boolean; keyboardHeight: number };
  'vesk:context-changed': { context_type: ContextType; context_id: string };
  'vesk:context-switch-start': undefined;
  /** The account has another role in the context for which it goes on acting: what is shown is read again. */
  'vesk:rights-changed': undefined;
  'vesk:canonical-context-resolved': {
    context_type: ContextType;
    context_id: string;
    repaired: boolean;
  };
  /** The person closes this company, or has left its team, themselves; null when that was refused. */
  'vesk:company-given-up': { company_id: string | null };
  'vesk:chat-presence': { conversation_id: string | null };
  'vesk:request-back': { source: string };
  /** Something lies over the page, and a step back closes it. */
  'vesk:page-covered': boolean;
  'vesk:request-draft-navigation': { proceed: () => void; path?: string };
  /** The backend answers again, after a silence during which the browser believed in its network. */
  'vesk:backend-back': undefined;
  /** Somebody asks for the same again: what was asked before and is still unanswered counts as lost. */
  'vesk:try-again': undefined;
  /** Somebody reads a page anew, which may be in order: nothing that is on its way is given up for it. */
  'vesk:refresh': undefined;
  pullToRefresh: undefined;
  /** Without `reels` the viewer reads them: those of one author, or of everybody. */
  openFlashReelViewer: {
    startId?: string;
    reels?: readonly unknown[];
    author?: ProfileTarget | null;
  };
  flashReelLifecycleChanged: { action: string; reelId: string };
  'story:stop-audio-preview': undefined;
  /** The shell reads `retired` as soon as its dispatch returns. */
  quillorantNativeCameraCancel: { id: string; retired?: boolean };
}

type Detail<K extends keyof WindowEvents> = WindowEvents[K] extends undefined
  ? [detail?: undefined]
  : [detail: WindowEvents[K]];

/** False when the event could be cancelled and somebody did. */
export function sendWindowEvent<K extends keyof WindowEvents>(
  name: K,
  ...[detail]: Detail<K>
): boolean {
  const cancelable = name === 'vesk:request-back' || name === 'vesk:request-draft-navigation';
  return window.dispatchEvent(new CustomEvent(name, { detail, cancelable }));
}

/** Listens until the returned function is called. */
export function onWindowEvent<K extends keyof WindowEvents>(
  name: K,
  listener: (detail: WindowEvents[K], event: CustomEvent<WindowEvents[K]>) => void,
): () => void {
  const handle = (event: Event) => {
    const custom = event as CustomEvent<WindowEvents[K]>;
    listener(custom.detail, custom);
  };
  window.addEventListener(name, handle);
  return () => window.removeEventListener(name, handle);
}

let onlineSince = Number.NEGATIVE_INFINITY;
globalThis.window?.addEventListener('online', () => {
  onlineSince = performance.now();
});

/**
 * Repeats what failed for want of a network. Browsers announce one before the first request gets
 * through, so it is tried once more a moment later, also for whoever failed only in between.
 */
export function onNetworkBack(retry: () => void): () => void {
  const moment = 2000;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const retryLater = () => {
    clearTimeout(timer);
    timer = setTimeout(retry, moment);
  };
  const retryTwice = () => {
    retryLater();
    retry();
  };
  window.addEventListener('online', retryTwice);
  const stopAwaitingBackend = onWindowEvent('vesk:backend-back', () => retry());
  if (performance.now() - onlineSince < moment) retryLater();
  return () => {
    clearTimeout(timer);
    window.removeEventListener('online', retryTwice);
    stopAwaitingBackend();
  };
}

/** Tells when the page comes back, or the network while it is shown, until told to stop. */
export function onComeback(listener: (what: 'page' | 'network') => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const tell = (what: 'page' | 'network') => {
    if (isDocumentVisible()) listener(what);
  };
  document.addEventListener('visibilitychange', () => tell('page'), { signal });
  window.addEventListener('focus', () => tell('page'), { signal });
  const stopAwaitingNetwork = onNetworkBack(() => tell('network'));
  const stopNative = onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
    if (isActive) tell('page');
  });
  return () => {
    listening.abort();
    stopAwaitingNetwork();
    stopNative();
  };
}

export function isDocumentVisible(): boolean {
  return typeof document === 'undefined' || document.visibilityState !== 'hidden';
}

/** A saved page lies over the live one, of which nothing is seen or pressed yet. */
export function isSavedPageShown(): boolean {
  return [...document.body.children].some((layer) =>
    layer.hasAttribute('data-cached-presentation-layer'),
  );
}

/** False also while the phone's application is away or its session has to be confirmed again. */
export function isPageSeen(): boolean {
  return isDocumentVisible() && !document.body.hasAttribute('data-native-session-paused');
}
