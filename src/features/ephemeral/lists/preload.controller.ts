/*
 * Fills the cache with Home's stories and Reels before they are shown, and loads a few of their
 * pictures. The work starts with the call itself; `ready` tells how it ended and `stop` aborts it.
 * Both lists are read side by side, and then two loops empty one shared queue of pictures. A list
 * or an address that cannot be had is passed over without failing the run.
 */
import type { QueryClient } from '@tanstack/react-query';
import { codeError, errorCode } from '#core/data/errors.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import type { ContentRuntime } from '../runtime/ephemeralRuntime.controller.ts';
import { loadImage } from '../runtime/loadImage.controller.ts';
import type { MediaFile } from '../runtime/mediaSigner.controller.ts';
import { ephemeralListQuery } from './ephemeralLists.controller.ts';
import { ephemeralListKey } from './ephemeralLists.records.ts';

interface PreloadOptions {
  runtime: ContentRuntime;
  queryClient: QueryClient;
}

const picturesPerKind = 2;
const longestLoadMs = 5000;

/** The kinds whose list has been read, or has failed, once for a runtime. */
const settledKinds = new WeakMap<object, Set<EphemeralKind>>();

const savesData = () =>
  (navigator as { connection?: { saveData?: boolean } }).connection?.saveData === true;

/**
 * A Reel is shown by its second media id, a story by its first and only if it is an image. The
 * limit applies after this choice: a video story followed by three images gives the first two
 * images.
 */
function firstPictures(kind: EphemeralKind, rows: readonly ContentRow[]): MediaFile[] {
  const files = rows.flatMap((item) => {
    const [primary, cover] = item.media_ids;
    const assetId = kind === 'reel' ? cover : item.media_type === 'image' && primary;
    return assetId ? [{ kind, item, assetId }] : [];
  });
  return files.slice(0, picturesPerKind);
}

/** Reads the lists of Home and warms their first pictures, two at a time, once for each runtime. */
export function startEphemeralPreload({ runtime, queryClient }: PreloadOptions) {
  const run = new AbortController();
  const settled = settledKinds.get(runtime.creator) ?? new Set();
  settledKinds.set(runtime.creator, settled);

  function check(): void {
    if (run.signal.aborted) throw codeError('EPHEMERAL_PRELOAD_RETIRED');
    runtime.creator.assertCurrent();
  }

  async function readList(kind: EphemeralKind): Promise<MediaFile[]> {
    // A list that has already failed is not asked for again here, unless the failure was
    // `ACCOUNT_CHANGED`.
    const failure = queryClient.getQueryState(ephemeralListKey(runtime, kind))?.error;
    if (settled.has(kind) || (failure && errorCode(failure) !== 'ACCOUNT_CHANGED')) return [];
    const rows = await queryClient
      .fetchQuery(ephemeralListQuery({ runtime, kind }))
      .catch(() => []);
    // A stopped run leaves the kind open, so that the next start for this runtime takes it up
    // again.
    if (!run.signal.aborted) settled.add(kind);
    return firstPictures(kind, rows);
  }

  async function warm(queue: MediaFile[]): Promise<void> {
    // `shift` gives each picture to one loop only. The data saver is asked before every picture,
    // so turning it on ends the warming but not the reading of lists.
    for (let file = queue.shift(); file && !savesData(); file = queue.shift()) {
      const address = await runtime.signer.resolve(file, check).catch(() => null);
      const left = (address?.expiresAt ?? 0) - performance.now();
      if (address?.type !== 'image' || left <= 0) continue;
      // The wait never outlasts the address: with 3000 ms left the limit is 3000, with 60000 ms
      // left it is 5000.
      await loadImage(address.url, Math.min(left, longestLoadMs), run.signal);
    }
  }

  async function preload(): Promise<'complete' | 'retired'> {
    const queue = (await Promise.all([readList('story'), readList('reel')])).flat();
    await Promise.all([warm(queue), warm(queue)]);
    return run.signal.aborted ? 'retired' : 'complete';
  }

  return Object.freeze({ ready: preload(), stop: () => run.abort() });
}
