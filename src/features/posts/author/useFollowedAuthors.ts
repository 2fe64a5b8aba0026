import { useEffect, useEffectEvent } from 'react';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';

const followed = new WeakMap<object, { holders: number; stop?: () => void }>();

/**
 * Authors are followed once for a whole page, from the first holder that says how until the last one
 * goes. A list holds without saying how: its cards come and go, and all that is known would go too.
 */
export function useFollowedAuthors(runtime: EphemeralRuntime | null, follow?: () => () => void) {
  const page = runtime?.connectionRequests;
  const begin = useEffectEvent(() => follow?.());
  useEffect(() => {
    if (!page) return;
    const shared = followed.get(page) ?? { holders: 0 };
    followed.set(page, shared);
    shared.holders += 1;
    shared.stop ??= begin();
    return () => {
      shared.holders -= 1;
      if (shared.holders) return;
      followed.delete(page);
      shared.stop?.();
    };
  }, [page]);
}
