import { useEffect, useState } from 'react';
import { dayMs } from '#core/data/time.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import type { SavedResults } from '../snapshots/secondary.records.ts';
import type { SecondarySnapshot } from '../snapshots/secondary.ts';
import { createSecondaryPresentationLease } from '../snapshots/secondaryLease.ts';
import { isEmptyCopy } from './previousRows.ts';

interface Options<F extends object> extends ScopeBinding {
  lease: PresentationLease | null | undefined;
  results: SavedResults<F>;
  authGeneration: number;
  filters: NoInfer<F>;
  /** The live answer. It must keep its identity between renders, since every new one is saved. */
  response: unknown;
  /** `response` is the confirmed answer for these filters. */
  ready?: boolean;
  /** The live read failed for good: the copy is removed. */
  denied?: boolean;
  foreground?: boolean;
  /** Gives the checked form of a live answer, or throws. */
  validateCanonical(answer: unknown): unknown;
}

type Handle = Awaited<ReturnType<typeof createSecondaryPresentationLease>>;
interface Copy {
  owner: object;
  value: SecondarySnapshot;
  expiresAt: number;
}

/** A copy is a convenience: whatever fails only leaves the page without one. */
const ignore = () => {};

/** Saves a page's confirmed answer, and gives the last one for as long as no live answer is ready. */
export function useSecondaryPresentation<F extends object>(
  options: Options<F>,
): SecondarySnapshot | null {
  const { lease, results, accountId, authGeneration, scope, filters, response } = options;
  const { ready = false, denied = false, foreground = true } = options;
  const { validateCanonical } = useStable({ validateCanonical: options.validateCanonical });
  const binding = JSON.stringify([
    results.page,
    accountId,
    authGeneration,
    scope,
    filters,
    foreground,
  ]);
  // A refusal ends its handle for good, so it has an owner of its own.
  const owner = useForParts([binding, lease, denied], () => ({
    lease: foreground && scope.isReady ? lease : null,
    results,
    filters,
    denied,
    proof: { accountId, scope },
  }));
  const [opened, setOpened] = useState<{ owner: object; handle: Handle } | null>(null);
  const [copy, setCopy] = useState<Copy | null>(null);

  useEffect(() => {
    const { lease, denied, ...asked } = owner;
    if (!lease) return;
    let isActive = true;
    let handle: Handle | undefined;
    async function open(): Promise<void> {
      // The removal after a refusal goes on even if the page leaves meanwhile.
      const isCurrent = () => isActive || denied;
      const given = { ...asked, lease: lease!, isCurrent, validateCanonical };
      handle = await createSecondaryPresentationLease(given);
      if (denied) await handle.retire();
      if (denied || !isActive) return handle.close();
      handle.subscribe(() => setCopy(null));
      const stored = await handle.read();
      if (!isActive) return;
      setCopy(stored && { owner, ...stored });
      setOpened({ owner, handle });
    }
    open().catch(ignore);
    return () => {
      isActive = false;
      handle?.close();
    };
  }, [owner, validateCanonical]);

  const handle = opened?.owner === owner ? opened.handle : null;
  useEffect(() => {
    if (!handle || !ready || !response) return;
    async function save(): Promise<void> {
      const stored = (await handle!.save(response)) && (await handle!.read());
      if (stored) setCopy({ owner, ...stored });
    }
    save().catch(ignore);
  }, [owner, handle, ready, response]);

  useEffect(() => {
    if (!copy) return;
    const timer = setTimeout(() => setCopy(null), Math.min(dayMs, copy.expiresAt - Date.now()));
    return () => clearTimeout(timer);
  }, [copy]);

  // oxlint-disable-next-line react/purity -- Timers stand still while a phone sleeps.
  const isShown = !ready && copy?.owner === owner && copy.expiresAt > Date.now();
  return isShown && !isEmptyCopy(copy.value) ? copy.value : null;
}
