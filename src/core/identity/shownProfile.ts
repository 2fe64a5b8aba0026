import {
  getLocalStore,
  readVersionedDraft,
  removeVersionedDraft,
  writeVersionedDraft,
} from '#core/data/versionedDraft.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { type ActiveContext, type ContextType, isContextType } from './scope.ts';

/** The person's own profile or the company that a tab shows, and in whose name everything in it is sent. */
export interface ShownProfile {
  type: ContextType;
  id: string;
  name: string;
}

type Store = ReturnType<typeof getLocalStore>;

/** Signing out removes it, by the account's id in its name. */
const keyOf = (accountId: string) => `shown-profile:${accountId}`;

/** Lasts through a reload. The phone's app is one tab, which its system ends at any time. */
function getTabStore(): Store {
  if (isNativePlatform()) return getLocalStore();
  try {
    return window.sessionStorage;
  } catch {
    return null;
  }
}

function read(store: Store, accountId: string): ShownProfile | null {
  const { type, id, name } = readVersionedDraft(store, keyOf(accountId))?.values ?? {};
  const isKnown = isContextType(type) && typeof id === 'string' && typeof name === 'string';
  return isKnown ? { type, id, name } : null;
}

/** Null in a new tab, and after a sign-in. */
export const profileOfTab = (accountId: string) => read(getTabStore(), accountId);

/** Whom the account was shown as last in this browser, be it in a tab that was closed. */
export const profileOfDevice = (accountId: string) => read(getLocalStore(), accountId);

export function rememberProfile(accountId: string, profile: ShownProfile | null): void {
  for (const store of [getTabStore(), getLocalStore()]) {
    if (profile) writeVersionedDraft(store, keyOf(accountId), { values: profile });
    else removeVersionedDraft(store, keyOf(accountId));
  }
}

/** The next sign-in begins with the profile that the backend names, as any does. */
export const forgetProfileOfTab = (accountId: string) =>
  removeVersionedDraft(getTabStore(), keyOf(accountId));

export const shownProfileOf = ({ context_type, context_id, displayName }: ActiveContext) =>
  context_type && context_id
    ? { type: context_type, id: context_id, name: displayName ?? '' }
    : null;
