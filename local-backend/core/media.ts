import { withoutMetadata } from '#core/files/withoutMetadata.ts';
import type { Clock } from './clock.ts';
import type { Database } from './database.ts';
import type { Files } from './files.ts';
import { fileType } from './fileType.ts';
import { isHugePicture } from './pictureSize.ts';
import { filePart } from './range.ts';
import { json, refuse } from './refusal.ts';
import { digestOf, sameText, type Signer } from './signing.ts';

export interface Asset {
  id: string;
  account_id: string | null;
  purpose: string;
  request_id: string;
  digest: string;
  mime_type: string;
  size: number;
  name: string | null;
  created_at: string;
}

/** An upload as it is kept. */
export interface Cleaned {
  bytes: Uint8Array;
  digest: string;
}

/** Uploads that were looked through before their command began, by the bytes that were sent. */
const cleaned = new WeakMap<Uint8Array, Cleaned>();
export const noteCleaned = (sent: Uint8Array, file: Cleaned) => void cleaned.set(sent, file);

function cleanedOf(sent: Uint8Array): Cleaned {
  const bytes = withoutMetadata(sent);
  return { bytes, digest: digestOf(bytes) };
}

interface Upload {
  accountId: string;
  /** Which feature's file it is, such as `post` or `chat`. */
  purpose: string;
  /** The id that the client made for this upload; sent again it gives the same asset. */
  requestId: string;
  bytes: Uint8Array;
  /** The types that the feature takes, as read from the bytes. */
  types: readonly string[];
  /** For kinds that `fileType` cannot tell: what the feature itself has read from the bytes. */
  provenType?: string | undefined;
  maxBytes: number;
  name?: string;
}

export interface Media {
  store(upload: Upload): Asset;
  find(id: string): Asset | null;
  /** From now on `owner`, such as `post:<id>`, uses exactly these assets. */
  keep(owner: string, assetIds: readonly string[]): void;
  /** Gives up an upload that nothing uses, and refuses any other. */
  discard(id: string): void;
  /** An address that anybody may open until it expires, in the form that clients expect. */
  address(asset: Asset, seconds: number): MediaAddress;
  /**
   * For replies that are read again and again: the same address for up to `seconds`, so that no picture
   * loads anew, and valid for at least as long. Null where there is no such file.
   */
  steadyAddress(id: string | null, seconds: number): string | null;
  /** The same for a document: by the ending of its address a phone chooses what opens it. */
  steadyDocument(id: string, seconds: number): string | null;
}

interface MediaAddress {
  signed_url: string;
  expires_in: number;
  mime_type: string;
}

export interface MediaStore {
  db: Database;
  clock: Clock;
  files: Files;
  signer: Signer;
}

export const signedPath = '/storage/v1/object/sign/media/';

export function openMedia({ db, clock, files, signer }: MediaStore, origin: string): Media {
  const find = (id: string) => db.get<Asset>('SELECT * FROM media_asset WHERE id = ?', id) ?? null;
  function sign(id: string, expires: number, ending = ''): string {
    const token = `${expires}.${signer.mac('media', id, expires)}`;
    return `${origin}${signedPath}${id}${ending}?token=${token}`;
  }
  function steadily(seconds: number): number {
    const span = seconds * 1000;
    return (Math.floor(clock.ms() / span) + 2) * span;
  }
  return {
    find,
    store({ accountId, purpose, requestId, bytes: sent, types, provenType, maxBytes, name }) {
      // Where a photo was taken is nobody's business, however it gets here.
      const { bytes, digest } = cleaned.get(sent) ?? cleanedOf(sent);
      const earlier = db.get<Asset>(
        'SELECT * FROM media_asset WHERE account_id = ? AND purpose = ? AND request_id = ?',
        accountId,
        purpose,
        requestId,
      );
      if (earlier) return earlier.digest === digest ? earlier : refuse(409, 'request_id_reused');
      if (sent.length > maxBytes) refuse(413, 'file_too_large');
      const type = provenType ?? fileType(bytes);
      if (!type || !types.includes(type)) refuse(400, 'file_type_unsupported');
      if (type.startsWith('image/') && isHugePicture(bytes)) refuse(413, 'picture_too_large');
      if (!files.has(digest)) files.write(digest, bytes);
      const asset: Asset = {
        id: crypto.randomUUID(),
        account_id: accountId,
        purpose,
        request_id: requestId,
        digest,
        mime_type: type,
        size: bytes.length,
        name: name ?? null,
        created_at: clock.now(),
      };
      db.insert('media_asset', { ...asset });
      return asset;
    },
    keep(owner, assetIds) {
      db.run('DELETE FROM media_use WHERE used_by = ?', owner);
      for (const id of new Set(assetIds)) db.insert('media_use', { asset_id: id, used_by: owner });
    },
    discard(id) {
      if (db.get('SELECT 1 FROM media_use WHERE asset_id = ?', id)) refuse(409, 'file_in_use');
      // Nobody's files are cleared away soon.
      db.update('media_asset', id, { account_id: null });
    },
    address: (asset, seconds) => ({
      signed_url: sign(asset.id, clock.ms() + seconds * 1000),
      expires_in: seconds,
      mime_type: asset.mime_type,
    }),
    steadyAddress: (id, seconds) => id && find(id) && sign(id, steadily(seconds)),
    steadyDocument(id, seconds) {
      const asset = find(id);
      return asset && sign(id, steadily(seconds), `.${asset.mime_type.split('/')[1]}`);
    },
  };
}

/**
 * Removes uploads that nothing used within a day, at once where their account is gone, and files
 * that no asset needs any more.
 */
export function clearUnusedMedia({ db, clock, files }: MediaStore): void {
  const removed = db.all<{ digest: string }>(
    `DELETE FROM media_asset WHERE (created_at < ? OR account_id IS NULL)
       AND NOT EXISTS (SELECT 1 FROM media_use WHERE asset_id = media_asset.id)
     RETURNING digest`,
    clock.after(-86_400_000),
  );
  for (const { digest } of removed) removeUnneeded({ db, files }, digest);
}

/** The same bytes may be somebody else's file too. */
export function removeUnneeded({ db, files }: Pick<MediaStore, 'db' | 'files'>, digest: string) {
  if (!db.get('SELECT 1 FROM media_asset WHERE digest = ?', digest)) files.remove(digest);
}

/** Answers a signed address, whole or the asked range of it, as players need to seek. */
export async function sendMedia(store: MediaStore, request: Request): Promise<Response> {
  const url = new URL(request.url);
  const id = url.pathname.slice(signedPath.length).replace(/\.\w+$/, '');
  const [expires = '', mac = ''] = (url.searchParams.get('token') ?? '').split('.');
  const { db, clock, files, signer } = store;
  const good = sameText(mac, signer.mac('media', id, Number(expires)));
  if (!good || Number(expires) <= clock.ms()) return json(400, { error: 'InvalidJWT' });
  const asset = db.get<Asset>('SELECT * FROM media_asset WHERE id = ?', id);
  const file = asset && (await files.read(asset.digest));
  if (!file) return json(404, { error: 'not_found' });

  const headers = new Headers({
    'content-type': asset.mime_type,
    'x-content-type-options': 'nosniff',
    // Whoever signs out, or whose story has ended, leaves no picture in the browser.
    'cache-control': 'no-store',
  });
  return filePart(request, file, headers);
}
