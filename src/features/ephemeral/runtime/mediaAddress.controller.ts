import { backendNow } from '#core/data/backendClock.ts';
import { codeError } from '#core/data/errors.ts';
import { hasStatus, isRefusedMedia } from '#core/data/refusals.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import type { ContentRuntime } from './ephemeralRuntime.controller.ts';
import { loadImage } from './loadImage.controller.ts';
import type { MediaAddress, MediaFile } from './mediaSigner.controller.ts';

export interface MediaState {
  address: MediaAddress | null;
  /** There is no address, and none on its way. */
  failed: boolean;
  /** Asking again is useless: it was deleted, has expired or is no longer shown to this person. */
  isGone: boolean;
}

interface FollowOptions extends MediaFile {
  /** A story in a bar: decoded before it is shown, and gone at the story's own end. */
  isBubble: boolean;
  onChange(state: MediaState): void;
}

const renewAheadMs = 5000;
const isGone = hasStatus(403, 404);

/** Keeps a valid address for one file, until `stop`. */
export function followMediaAddress(
  { signer, creator }: Pick<ContentRuntime, 'signer' | 'creator'>,
  { isBubble, onChange, ...file }: FollowOptions,
) {
  const run = new AbortController();
  const storyEnd = isBubble ? Date.parse(file.item.expires_at ?? '') : Number.NaN;
  let timers: ReturnType<typeof setTimeout>[] = [];
  let loading: Promise<void> | null = null;
  let address: MediaAddress | null = null;
  let hasRetried = false;

  function assertLive(): void {
    if (run.signal.aborted) throw codeError('EPHEMERAL_MEDIA_RETIRED');
    creator.assertCurrent();
  }

  function show(next: MediaAddress | null, error?: unknown): void {
    for (const timer of timers) clearTimeout(timer);
    timers = [];
    address = next;
    if (!run.signal.aborted) onChange({ address, failed: !address, isGone: isGone(error) });
  }

  async function fetchAddress(): Promise<void> {
    const next = await signer.resolve(file, assertLive);
    const storyEndsAt = performance.now() + (storyEnd - backendNow());
    const outlivesAddress = !(storyEndsAt <= next.expiresAt + 1);
    const timeLeft = () => (outlivesAddress ? next.expiresAt : storyEndsAt) - performance.now();
    if (isBubble && next.type === 'image' && !(await loadImage(next.url, timeLeft(), run.signal))) {
      throw codeError('EPHEMERAL_IMAGE_DECODE_FAILED');
    }
    assertLive();
    const left = timeLeft();
    if (left <= 0) throw codeError('EPHEMERAL_MEDIA_EXPIRED');
    show(next);
    if (left === Infinity) return;
    timers.push(setTimeout(lapse, left, outlivesAddress));
    if (outlivesAddress) timers.push(setTimeout(renew, left - Math.min(renewAheadMs, left / 4)));
  }

  /** A device that slept through the renewal wakes up here, with a request that is too old. */
  async function lapse(isStillWanted: boolean): Promise<void> {
    show(null);
    await loading;
    if (isStillWanted && !address && !run.signal.aborted) await renew();
  }

  function load(): Promise<void> {
    loading ??= fetchAddress()
      .catch((error: unknown) => {
        // Through an outage the old address serves until its own end.
        if (!address || isRefusedMedia(error)) show(null, error);
      })
      .finally(() => {
        loading = null;
      });
    return loading;
  }

  function renew(): Promise<void> {
    signer.forget(file);
    return load();
  }

  void load();
  const stopListening = onComeback(() => {
    if (!address) void load();
  });

  return Object.freeze({
    renew,
    /** An element could not show the address: one new one is tried. */
    onError(): void {
      if (loading) return;
      show(null);
      if (!hasRetried) void renew();
      hasRetried = true;
    },
    stop(): void {
      run.abort();
      stopListening();
      show(null);
    },
  });
}
