/*
 * Defines the state, the texts and the checks for replacing the cover of a published Reel. Two
 * checks throw when a row or a receipt is not what was expected; two others only answer whether a
 * row is still the old one or already shows the replacement. They compare revisions and the
 * ordered pair of video and cover in `media_ids`.
 */
import { codeError, errorStatus } from '#core/data/errors.ts';
import { isUuidString } from '#core/data/guards.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ContentRow } from '../adapter/content.records.ts';
import type { ThumbnailReceipt } from '../adapter/ephemeralReplies.records.ts';

export interface ReelCoverSnapshot {
  phase: 'idle' | 'preparing' | 'preview' | 'saving' | 'uncertain' | 'error';
  /**
   * Null whenever there is no picture to show, including after an attempt has ended.
   */
  previewUrl: string | null;
  error: string | null;
  /** A step is in progress. */
  running: boolean;
}

/**
 * Names the uploaded picture before the Reel uses it; the receipt must later carry the same
 * `assetId`.
 */
export interface StagedReelCover {
  assetId: string;
  requestId: string;
}

export const coverTexts = {
  prepareFailed: 'Non è stato possibile preparare la copertina. Il Reel resta invariato.',
  prepareCancelled: 'Preparazione annullata.',
  prepareExpired: 'Preparazione scaduta. Chiudi e riprova dal Reel.',
  previewExpired: 'Anteprima scaduta. Chiudi e riprova dal Reel.',
  verifyFirst: 'Verifica lo stesso tentativo prima di modificarlo.',
  verifyOther: 'Verifica prima questa copertina di un altro Reel, che non è confermata.',
  verifyLater: 'Verifica lo stesso tentativo quando torni al Reel.',
  verify: 'Il risultato richiede una verifica. Riprova lo stesso tentativo.',
  stillSending: 'Lo stesso tentativo è ancora in corso. Attendi prima di verificarlo.',
  slow: 'Il tentativo è ancora in corso. La verifica conserverà la stessa copertina e gli stessi identificativi.',
  gone: 'Il Reel non è più disponibile in questo profilo. Chiudi e verifica dalla tua lista.',
} as const;

/**
 * Only a 409 says that the Reel changed; other refusals share the general text.
 */
export const refusalText = (error: unknown) =>
  errorStatus(error) === 409
    ? 'Il Reel è cambiato. Chiudi e riaprilo per verificarlo.'
    : 'Non è possibile aggiornare questa copertina. Il Reel resta invariato.';

export const coverError = (message: string, status?: number) =>
  Object.assign(new Error(message), { status });

export function verifyOwnedReelDetail(row: ContentRow, id: string, owner: ProfileTarget) {
  // Exactly two different media are accepted, the video first and the cover second. A third lands
  // in `others` and makes the check fail.
  const [video, cover, ...others] = row.media_ids;
  const isOwned =
    row.id === id &&
    row.kind === 'reel' &&
    row.state === 'published' &&
    row.can_edit === true &&
    row.revision > 0 &&
    row.author_context_type === owner.context_type &&
    row.author_context_id === owner.context_id;
  const isWhole = isUuidString(video) && isUuidString(cover) && video !== cover && !others.length;
  // A foreign Reel and an incomplete one get the same 403, so the caller cannot tell them apart by
  // the error.
  if (!isOwned || !isWhole) throw coverError('Reel non disponibile nel profilo attivo.', 403);
  return row;
}

export function verifyThumbnailReceipt(
  receipt: ThumbnailReceipt,
  { id, revision, media_ids: [video, cover] }: ContentRow,
  staged: StagedReelCover,
): ThumbnailReceipt {
  // The receipt must follow directly on the row that was read: from revision 4 it has to say 5,
  // name the same video and old cover, and carry the staged picture as the new one.
  const isOurs =
    receipt.id === id &&
    receipt.revision === revision + 1 &&
    receipt.primary_asset_id === video &&
    receipt.previous_thumbnail_asset_id === cover &&
    receipt.thumbnail_asset_id === staged.assetId;
  // Has a code of its own because the change may well have been made; only its confirmation does
  // not fit.
  if (!isOurs) throw codeError('REEL_THUMBNAIL_ACK_UNCONFIRMED');
  return receipt;
}

/**
 * Joining keeps the order, so swapped media count as a change even at the same revision.
 */
export const isUnchanged = (row: ContentRow, before: ContentRow) =>
  row.revision === before.revision && row.media_ids.join() === before.media_ids.join();

/** A later revision may have another cover already. */
export function showsReplacement(row: ContentRow, receipt: ThumbnailReceipt): boolean {
  const [video, cover] = row.media_ids;
  // For a receipt at revision 5, a row at 4 is too old, a row at 5 must show the new cover, and a
  // row at 6 passes with another one. The video must match in each case.
  if (row.revision < receipt.revision || video !== receipt.primary_asset_id) return false;
  return row.revision > receipt.revision || cover === receipt.thumbnail_asset_id;
}
