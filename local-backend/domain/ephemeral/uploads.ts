import type { Asset } from '../../core/media.ts';
import { refuse } from '../../core/refusal.ts';
import { type Call, mediaIdsOf, type StoredContent } from './access.ts';

export const mediaPurpose = 'ephemeral';

export type Upload = Asset & { role: 'primary' | 'thumbnail'; duration_ms: number | null };

/** A file that was sent for the acting context and has not been given up. */
export function findUpload({ db, context }: Call, by: 'id' | 'request_id', value: string) {
  return db.get<Upload>(
    `SELECT asset.*, upload.purpose AS role, duration_ms
     FROM ephemeral_upload upload JOIN media_asset asset ON asset.id = asset_id
     WHERE context_id = ? AND ${by} = ?
       AND (account_id IS NOT NULL OR id IN (SELECT asset_id FROM media_use))`,
    context.id,
    value,
  );
}

/** A story has one picture or video; a Reel a video, then its cover. */
export function requireFiles(call: Call, kind: StoredContent['kind'], ids: readonly string[]) {
  const [primary, cover] = ids.map(
    (id) => findUpload(call, 'id', id) ?? refuse(400, 'invalid_asset'),
  );
  const isReel = primary?.mime_type.startsWith('video/') && cover?.role === 'thumbnail';
  if (primary?.role !== 'primary' || (kind === 'reel' ? !isReel : cover)) {
    refuse(400, 'invalid_asset_type');
  }
}

/** The keeper's name ends in the author's id, by which an erasure finds the files. */
export function keepFiles({ media }: Call, content: StoredContent): void {
  media.keep(`ephemeral:${content.id}:${content.author_id}`, mediaIdsOf(content));
}
