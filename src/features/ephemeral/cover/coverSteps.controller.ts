/*
 * Captures a cover picture from the video of an owned Reel and then makes it that Reel's
 * thumbnail. The two exported steps share one `NewCover`: `captureFromReel` reads the Reel, asks
 * for a signed video address and extracts a JPEG, and `commitCover` stages the file, sends the
 * replacement and reads the Reel back. `commitCover` notes its progress in the cover itself, so a
 * retry has to pass the same object. The caller's `check` runs again after the waits and stops the
 * work by throwing.
 */
import { codeError } from '#core/data/errors.ts';
import { type Acting, asViewer } from '#core/identity/actingScope.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import type { ReelService, ThumbnailChange } from '../adapter/ephemeralCalls.records.ts';
import type { ThumbnailReceipt } from '../adapter/ephemeralReplies.records.ts';
import type { captureReelCover } from './captureReelCover.controller.ts';
import {
  coverError,
  isUnchanged,
  showsReplacement,
  type StagedReelCover,
  verifyOwnedReelDetail,
  verifyThumbnailReceipt,
} from './cover.records.ts';

export interface CoverBackend {
  service: Pick<ReelService, 'getFlashReelDetail' | 'getMediaUrl'>;
  acting: Acting;
  stageThumbnail(file: Blob): Promise<StagedReelCover>;
  /** The same change goes out under the same command id until `validate` has accepted a receipt. */
  replaceThumbnail(
    change: ThumbnailChange,
    validate: (receipt: ThumbnailReceipt) => ThumbnailReceipt,
  ): Promise<ThumbnailReceipt>;
  discardThumbnail(file: Blob): Promise<void>;
  extract?: typeof captureReelCover;
}

/** A captured cover, and how far it has come on its way to the backend. */
export interface NewCover {
  readonly file: Blob;
  readonly initial: ContentRow;
  /** The right to read the video ends then, on the monotonic clock. */
  readonly readExpiresAt: number;
  staged?: StagedReelCover;
  /**
   * Set before the replacement is sent, so true means only that the change may have reached the
   * backend.
   */
  dispatched?: boolean;
  ack?: ThumbnailReceipt;
}

const videoTypes = ['video/mp4', 'video/quicktime', 'video/webm'];
const heaviestCover = 2 * 1024 * 1024;

/**
 * The capture code is loaded on the first call; a backend that brings its own `extract` does not
 * load it here.
 */
const captureLater: typeof captureReelCover = async (...given) =>
  (await import('./captureReelCover.controller.ts')).captureReelCover(...given);

async function readReel({ service, acting }: CoverBackend, id: string, check: () => void) {
  check();
  const { item } = await service.getFlashReelDetail({ ...acting, id });
  check();
  return verifyOwnedReelDetail(item, id, acting);
}

export async function captureFromReel(
  backend: CoverBackend,
  id: string,
  signal: AbortSignal,
  check: () => void,
): Promise<NewCover> {
  const { service, acting, extract = captureLater } = backend;
  const initial = await readReel(backend, id, check);
  const askedAt = performance.now();
  const { signed_url, mime_type, expires_in } = await service.getMediaUrl({
    id: initial.media_ids[0]!,
    content_id: id,
    ...asViewer(acting),
  });
  check();
  if (!videoTypes.includes(mime_type)) throw coverError('Sorgente video non disponibile.');
  // Counted from before the request, so time spent on the network only shortens the limit. Asked
  // at 1000 ms with `expires_in` 60, the right ends at 61000 ms, even if the answer came at 1400
  // ms.
  const readExpiresAt = askedAt + expires_in * 1000;
  function assertCurrent(): void {
    check();
    if (performance.now() >= readExpiresAt) {
      throw coverError('Anteprima scaduta. Riapri la preparazione.');
    }
  }
  const file = await extract({ url: signed_url }, { signal, assertCurrent });
  // The extraction may return after the address has expired or the caller has moved on.
  assertCurrent();
  // A file of exactly 2,097,152 bytes still passes.
  if (file.type !== 'image/jpeg' || file.size === 0 || file.size > heaviestCover) {
    throw coverError('La copertina supera la dimensione consentita.', 413);
  }
  return { file, initial, readExpiresAt };
}

/** Goes on from the step that an earlier try reached, and gives the Reel as it is afterwards. */
export async function commitCover(backend: CoverBackend, cover: NewCover, check: () => void) {
  const { file, initial } = cover;
  const { id, revision } = initial;
  // Only before the first dispatch must the Reel still equal `initial`. Later it may already show
  // the new thumbnail, and the comparison would refuse a retry that has in fact succeeded.
  if (!cover.dispatched && !isUnchanged(await readReel(backend, id, check), initial)) {
    throw coverError('Il Reel è cambiato.', 409);
  }
  // A retry keeps the asset and request ids of the earlier staging, so that it sends the same
  // change again and not a second one.
  cover.staged ??= await backend.stageThumbnail(file);
  check();
  const { staged } = cover;
  cover.dispatched = true;
  cover.ack ??= await backend.replaceThumbnail(
    {
      id,
      expected_revision: revision,
      thumbnail_asset_id: staged.assetId,
      thumbnail_request_id: staged.requestId,
    },
    (receipt) => verifyThumbnailReceipt(receipt, initial, staged),
  );
  // The receipt alone is not enough: the Reel must show it too. If this throws, `ack` stays set,
  // and the next try only repeats this read.
  const row = await readReel(backend, id, check);
  if (!showsReplacement(row, cover.ack)) throw codeError('REEL_THUMBNAIL_DETAIL_UNCONFIRMED');
  return row;
}
