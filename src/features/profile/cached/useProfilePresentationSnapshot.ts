import { useEffect, useMemo, useState } from 'react';
import { dayMs } from '#core/data/time.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import type { OwnerProfileSnapshot } from './savedProfile.records.ts';
import { buildOwnerProfileSnapshot, restoreOwnerProfileSnapshot } from './savedProfile.records.ts';

interface SnapshotOptions {
  cache?: PresentationLease | null;
  kind: ContextType;
  targetId: string;
  domain?: 'profile-owner' | 'profile-preview-owner';
  enabled?: boolean;
  /** What the backend confirmed, with `profile` or `company`, and `sections`. */
  source?: object | null;
  /** The backend refuses the profile. A read that merely failed must leave the copy alone. */
  retired?: boolean;
}

/** Keeps the device's copy of one's own profile, and gives it until something newer is there. */
export function useProfilePresentationSnapshot(options: SnapshotOptions) {
  const { kind, targetId, domain = 'profile-owner', source, retired = false } = options;
  const cache = options.enabled ? options.cache : null;
  const binding = useForParts([cache, kind, targetId, domain], () => ({}));
  const [shown, setShown] = useState<{ binding: object; copy: OwnerProfileSnapshot | null }>();

  useEffect(() => {
    if (!cache) return;
    let isOpen = true;
    const leave = cache.subscribe((event) => {
      const isThisCopy = event.type === 'removed' && event.domain === domain && event.key === kind;
      if (isThisCopy || event.type === 'purged' || event.type === 'retired') {
        setShown({ binding, copy: null });
      }
    });
    void cache.read({ domain, key: kind }).then((stored) => {
      if (!isOpen || !stored || !('value' in stored)) return;
      const copy = restoreOwnerProfileSnapshot(stored.value, kind, targetId);
      // A live profile, a refusal or a purge that came meanwhile is newer than what was stored.
      setShown((now) => (now?.binding === binding ? now : { binding, copy }));
    });
    return () => {
      isOpen = false;
      leave();
    };
  }, [binding, cache, domain, kind, targetId]);

  const fresh = useMemo(() => {
    const copy = cache && source ? buildOwnerProfileSnapshot(kind, source) : null;
    return copy?.profile.id === targetId ? copy : null;
  }, [cache, source, kind, targetId]);

  useEffect(() => {
    if (!cache || (!retired && !fresh)) return;
    // oxlint-disable-next-line react/set-state-in-effect -- it mirrors the write below
    setShown({ binding, copy: retired ? null : fresh });
    const ttlMs = domain === 'profile-owner' ? 7 * dayMs : dayMs;
    if (retired) void cache.remove({ domain, key: kind });
    else void cache.write({ domain, key: kind, value: fresh, ttlMs });
  }, [binding, cache, domain, kind, fresh, retired]);

  return cache && !retired && shown?.binding === binding ? shown.copy : null;
}
