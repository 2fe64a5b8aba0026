const mostDrafts = 4;

/** What a panel has not saved yet, kept in memory while the person is on another page. */
export function createSettingsDrafts() {
  const drafts = new Map<string, unknown>();
  let isAlive = true;
  return Object.freeze({
    /** A copy, or null. */
    read: (key: string): unknown => structuredClone(drafts.get(key) ?? null),
    /** Null removes the draft. False once the store was disposed of. */
    write(key: string, value: unknown): boolean {
      if (!isAlive) return false;
      if (value === null) drafts.delete(key);
      else drafts.set(key, structuredClone(value));
      if (drafts.size > mostDrafts) drafts.delete([...drafts.keys()][0]!);
      return true;
    },
    dispose() {
      isAlive = false;
      drafts.clear();
    },
  });
}

export type SettingsDrafts = ReturnType<typeof createSettingsDrafts>;
