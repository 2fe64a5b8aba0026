import type { Location, NavigateFunction } from 'react-router';
import { isCount, isRecord } from '#core/data/guards.ts';
import { isContextType, type ScopeRef } from '#core/identity/scope.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';

/**
 * The addresses visited within the current context. The browser's own history also holds pages of
 * other contexts and other sites, where a back control inside the application must not lead.
 */
interface HistoryEntry {
  key: string | null;
  href: string;
}
interface NavigationHistory {
  contextKey: string;
  entries: readonly HistoryEntry[];
  version: number;
}
type Place = Partial<Pick<Location, 'key' | 'pathname' | 'search' | 'hash'>>;

const noContext = 'none';
const settleMs = 700;

const history = createSnapshot<NavigationHistory>({
  contextKey: noContext,
  entries: [],
  version: 0,
});
/** Set while a step back settles, so that a double tap does not go back twice. */
let settling: ReturnType<typeof setTimeout> | undefined;

export const getNavigationHistory = history.getSnapshot;
export const subscribeNavigationHistory = history.subscribe;

function replaceHistory(contextKey: string, entries: readonly HistoryEntry[]) {
  history.publish({ contextKey, entries, version: history.getSnapshot().version + 1 });
}

function startBack() {
  settling = setTimeout(endBack, settleMs);
}

function endBack() {
  clearTimeout(settling);
  settling = undefined;
}

export function resetNavigationHistory(contextKey: string = noContext): void {
  endBack();
  replaceHistory(contextKey || noContext, []);
}

function historyEntryOf({ key, pathname, search = '', hash = '' }: Place): HistoryEntry {
  return { key: key ?? null, href: `${pathname || '/'}${search}${hash}` };
}

export function recordNavigation(
  location: Place,
  action: 'PUSH' | 'REPLACE' | 'POP' = 'PUSH',
  contextKey: string = noContext,
): void {
  const entry = historyEntryOf(location);
  const { contextKey: current, entries } = history.getSnapshot();
  const changed = current !== (contextKey || noContext);
  if (changed || action === 'POP') endBack();
  replaceHistory(contextKey || noContext, changed ? [entry] : nextEntries(entries, entry, action));
}

function nextEntries(
  entries: readonly HistoryEntry[],
  entry: HistoryEntry,
  action: 'PUSH' | 'REPLACE' | 'POP',
): readonly HistoryEntry[] {
  const last = entries.at(-1);
  if (!last) return [entry];
  if (action === 'REPLACE') return [...entries.slice(0, -1), entry];
  if (action === 'POP') {
    const at = entries.findLastIndex(
      ({ key, href }) => (entry.key !== null && key === entry.key) || href === entry.href,
    );
    return at < 0 ? [entry] : entries.slice(0, at + 1);
  }
  return last.key === entry.key && last.href === entry.href ? entries : [...entries, entry];
}

/** False when there is nowhere to go back to inside the application. */
export function requestBack({
  navigate,
  fallbackPath = null,
  source = 'button',
}: {
  navigate: NavigateFunction;
  fallbackPath?: string | null;
  source?: 'button' | 'edge-swipe';
}): boolean {
  if (settling !== undefined) return false;
  if (!sendWindowEvent('vesk:request-back', { source })) return true;
  const hasEarlier = history.getSnapshot().entries.length > 1;
  if (!hasEarlier && !fallbackPath) return false;
  startBack();
  if (hasEarlier) void navigate(-1);
  else void navigate(fallbackPath!, { replace: true });
  return true;
}

/**
 * Leaves for a page that may be the one before. A second entry for that one would make the next step
 * back seem to do nothing. What lies over the page is not asked to close: its closing may be what
 * leaves, and would ask itself without end.
 */
export function goBackTo(path: string, navigate: NavigateFunction, state?: object): void {
  if (history.getSnapshot().entries.at(-2)?.href !== path) {
    void navigate(path, { replace: true, state });
  } else if (settling === undefined) {
    startBack();
    void navigate(-1);
  }
}

/**
 * Asks whoever holds unsaved work before leaving it. False when that page took over: it calls
 * `proceed` itself once the person has decided to leave. Without a path it is the profile that changes.
 */
export function requestDraftNavigation(proceed: () => void, path?: string): boolean {
  if (!sendWindowEvent('vesk:request-draft-navigation', { proceed, path })) return false;
  proceed();
  return true;
}

/** Names the session and context from which a post was opened. */
export function postOriginKey(
  accountId: string | null | undefined,
  generation: number,
  scope: ScopeRef,
): string | null {
  const { isReady, context_type, context_id } = scope;
  if (!accountId || !isCount(generation)) return null;
  if (!isReady || !isContextType(context_type) || !context_id) return null;
  return JSON.stringify([accountId, generation, context_type, context_id]);
}

const maxScroll = 10_000_000;

export function isScrollPosition(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= maxScroll;
}

/** The position to restore after a return, unless the session or context changed on the way. */
export function returnScrollFor(state: unknown, origin: string | null): number | null {
  if (!origin || !isRecord(state) || state.postOrigin !== origin) return null;
  return isScrollPosition(state.returnScrollY) ? state.returnScrollY : null;
}
