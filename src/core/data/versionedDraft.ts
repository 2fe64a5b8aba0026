import { isRecord, parseJson, type PlainRecord } from './guards.ts';

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> | null;

/**
 * What all tabs of the browser share: commands that must be sent again as they were, and an announcement that
 * is being written, which is one record with its command. Anybody who has the device can read it: every
 * other text goes into `keptForms`. Only the envelope is checked: whoever reads `values` and the rest checks
 * them with a rule.
 */
type VersionedDraft = PlainRecord & { version: 1; values: PlainRecord };

/** Null where the browser blocks storage; even looking at it throws there. */
export function getLocalStore(): Storage | null {
  try {
    return window.localStorage ?? null;
  } catch {
    return null;
  }
}

export function readVersionedDraft(store: Store, key: string): VersionedDraft | null {
  try {
    const draft = parseJson(store?.getItem(key) ?? '');
    const isKnown = isRecord(draft) && draft.version === 1 && isRecord(draft.values);
    return isKnown ? (draft as VersionedDraft) : null;
  } catch {
    return null;
  }
}

/** False means that nothing was stored: a command that must survive a reload is then not sent. */
export function writeVersionedDraft<D extends { values: object }>(
  store: Store,
  key: string,
  draft: D,
): boolean {
  return succeeds(store, (open) => open.setItem(key, JSON.stringify({ ...draft, version: 1 })));
}

export function removeVersionedDraft(store: Store, key: string): boolean {
  return succeeds(store, (open) => open.removeItem(key));
}

function succeeds(store: Store, change: (store: NonNullable<Store>) => void): boolean {
  if (!store) return false;
  try {
    change(store);
    return true;
  } catch {
    return false;
  }
}

/** Before the words of a story that is being made. Nothing reads them after its tab was closed. */
export const storyCopyPrefix = 'story_draft:';

export function forgetStoryCopies(store: Store): void {
  for (const key of Object.keys(store ?? {})) {
    if (key.startsWith(storyCopyPrefix)) removeVersionedDraft(store, key);
  }
}

/**
 * Removes what an account has typed on this device, known by its id in the key. Unless the account
 * itself is gone, two things stay: the draft named as the exception, and a command without an answer,
 * since the next sign-in must send that very one again.
 */
export function forgetDrafts(
  store: Store,
  accountId: string,
  { isErased = false, except = '' } = {},
): void {
  try {
    for (const key of Object.keys(store ?? {})) {
      if (!key.includes(accountId) || (key === except && !isErased)) continue;
      const draft = parseJson(store!.getItem(key) ?? '');
      const isUnanswered = isRecord(draft) && Boolean(draft.attempt ?? draft.payload);
      if (isErased || !isUnanswered) store!.removeItem(key);
    }
  } catch {
    // A blocked storage holds nothing.
  }
}
