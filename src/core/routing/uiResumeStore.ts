/*
 * Remembers the scroll position and tab of pages for one signed-in account. The session has to be
 * reported through update before bind can give a working handle; until then, and whenever the two
 * disagree, callers get an inert one. Records and handles live separately: a change of context or
 * generation only replaces the handles, while a change of account or runtime erases the records
 * too.
 */
import type { SessionPhase } from '#core/identity/auth.ts';
import { isCount } from '#core/data/guards.ts';
import { isScrollPosition } from './navigationHistory.ts';
import { type ActiveContext, isContextType } from '#core/identity/scope.ts';

const homeResumeTabs = ['community', 'following'] as const;
const profileResumeTabs = ['profile', 'experience', 'agenda', 'activity'] as const;
type ResumeTab = (typeof homeResumeTabs)[number] | (typeof profileResumeTabs)[number];

/** Where one page was left. A handle outlives neither the session nor the context it was made in. */
export interface ResumeHandle {
  readonly scrollTop: number;
  readonly tab: ResumeTab | undefined;
  saveScroll(position: number): boolean;
  saveTab(tab: string): boolean;
}
export interface ResumeLifecycle {
  phase: Extract<SessionPhase, 'recovery' | 'oauth' | 'checking' | 'ready' | 'anonymous'>;
  accountId: string | null;
  generation: number;
  /** The session runtime: another one means another backend, so nothing may be carried over. */
  provider: object;
}
export interface ResumeBinding {
  accountId: string | null;
  generation: number;
  scope: ActiveContext;
  routeKey: string;
  enabled?: boolean;
}
interface ResumeRecord {
  scrollTop: number;
  tab?: ResumeTab;
}

const empty: ResumeRecord = Object.freeze({ scrollTop: 0 });
/**
 * Handed out in place of null, so that pages need no special case: it reads as the top of the page
 * and refuses every save.
 */
const inert: ResumeHandle = Object.freeze({
  scrollTop: 0,
  tab: undefined,
  saveScroll: () => false,
  saveTab: () => false,
});

function isKeyText(value: unknown): value is string {
  return typeof value === 'string' && value.length > 0 && value.length <= 2048;
}

function scopeKeyOf(scope: ActiveContext): string | null {
  const { isReady, context_type, context_id, role } = scope;
  if (!isReady || !isContextType(context_type)) return null;
  if (!isKeyText(context_id) || !isKeyText(role)) return null;
  // Without the role: a colleague who changes it must not turn the page that is being read.
  return JSON.stringify([context_type, context_id]);
}

/** Kept in memory only, so that nothing of one person's way through the pages reaches the device. */
export function createUiResumeStore({ maxEntries = 64 } = {}) {
  if (!Number.isInteger(maxEntries) || maxEntries < 1 || maxEntries > 256) {
    throw new TypeError('Invalid UI checkpoint bound');
  }
  /** Oldest write first. */
  const entries = new Map<string, ResumeRecord>();
  let lifecycle: ResumeLifecycle | null = null;
  let account: string | null = null;
  let bindable = false;
  let scopeKey: string | null = null;
  /** The handles of the present session and scope; replacing the map makes them all stale. */
  let handles = new Map<string, ResumeHandle>();

  function update(next: ResumeLifecycle): void {
    const last = lifecycle;
    // The provider object is compared by identity, so an equal copy counts as another runtime.
    const same =
      last?.phase === next.phase &&
      last.accountId === next.accountId &&
      last.generation === next.generation &&
      last.provider === next.provider;
    // UiResumeProvider reports on every render. Without this return, each render would make the
    // handles already given out stale.
    if (same) return;
    lifecycle = next;
    handles = new Map();
    bindable = next.phase === 'ready' && isKeyText(next.accountId) && isCount(next.generation);
    // A check of the session may pass through with the same account or none yet, and the records
    // wait for its outcome. Phases such as anonymous, oauth and recovery match neither case and
    // erase them.
    const sameAccount =
      (bindable && next.accountId === account) ||
      (next.phase === 'checking' && (next.accountId === null || next.accountId === account));
    if (!sameAccount || last?.provider !== next.provider) {
      entries.clear();
      scopeKey = null;
      account = bindable ? next.accountId : null;
    }
  }

  function bind({ accountId, generation, scope, routeKey, enabled = true }: ResumeBinding) {
    // A page that still holds the account or generation of an earlier session gets the inert
    // handle and cannot write into the present one.
    if (!bindable || accountId !== account || generation !== lifecycle?.generation) return inert;
    const nextScope = scopeKeyOf(scope);
    // An unready scope has the key null and so also replaces the handles. The records stay, and
    // binding the earlier scope again finds them.
    if (nextScope !== scopeKey) {
      scopeKey = nextScope;
      handles = new Map();
    }
    if (!scopeKey || !enabled || !isKeyText(routeKey)) return inert;
    // JSON keeps the parts apart whatever characters they contain, which plain joining would not.
    const key = JSON.stringify([accountId, scopeKey, routeKey]);
    const handle = handles.get(key) ?? createHandle(key, routeKey);
    handles.set(key, handle);
    return handle;
  }

  function createHandle(key: string, routeKey: string): ResumeHandle {
    // The handle remembers the map that was current when it was made. Once bind or update puts a
    // new map in place, the comparison fails for good and the handle goes dead without being told.
    const mine = handles;
    const isCurrent = () => handles === mine;
    const read = () => (isCurrent() && entries.get(key)) || empty;
    const write = (change: Partial<ResumeRecord>) => {
      // Merging keeps the other field: saving the tab "agenda" over { scrollTop: 300 } leaves
      // both.
      const record = Object.freeze({ ...read(), ...change });
      // Setting an existing key would keep its old place in the map; deleting it first moves it to
      // the end, as the latest write.
      entries.delete(key);
      entries.set(key, record);
      // A write adds at most one entry, so dropping the first key is enough to get back to the
      // limit. Reading does not renew an entry.
      if (entries.size > maxEntries) entries.delete(entries.keys().next().value!);
      return true;
    };
    // Only the exact key "/Home" has the home tabs; any other route is given those of the profile.
    const tabs: readonly string[] = routeKey === '/Home' ? homeResumeTabs : profileResumeTabs;
    return Object.freeze({
      get scrollTop() {
        return read().scrollTop;
      },
      get tab() {
        return read().tab;
      },
      // Staleness is checked before writing because read gives a stale handle the empty record,
      // and merging into that would overwrite what was saved.
      saveScroll: (position: number) =>
        isCurrent() && isScrollPosition(position) && write({ scrollTop: position }),
      saveTab: (tab: string) =>
        isCurrent() && tabs.includes(tab) && write({ tab: tab as ResumeTab }),
    });
  }

  return Object.freeze({ update, bind });
}

export type UiResumeStore = ReturnType<typeof createUiResumeStore>;
