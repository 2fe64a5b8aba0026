/** Remembers the ids that were added last, up to `limit`. */
export function createRecentIds(limit: number) {
  const ids = new Set<unknown>();
  return Object.freeze({
    has: (id: unknown) => ids.has(id),
    add(id: unknown) {
      ids.add(id);
      const [oldest] = ids;
      if (ids.size > limit) ids.delete(oldest);
    },
  });
}
