/*
 * Turns a photo or video result of the camera plugin into a named, typed File. The bytes come by
 * fetch where that works, and otherwise from the Filesystem plugin as a Blob or base64 text. The
 * content is then sniffed for a video container when the result names no format, and the format
 * found decides both MIME type and extension.
 */
import { fetchableAddress, files } from '#core/native/files.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import {
  base64ToBlob,
  mediaFormatOf,
  mediaMimeTypeOf,
  type NativeMediaResult,
  sniffVideoContainer,
} from './nativeMedia.records.ts';

/** The camera's files lie outside our folders: they go by their whole path, and are read as bytes. */
export const filesByUri = files as unknown as {
  readFile(of: { path: string }): Promise<{ data?: Blob | string }>;
  deleteFile(of: { path: string }): Promise<void>;
};

/** Spares the detour over base64. The shell answers a path that it does not know with a page. */
async function fetchMedia({ webPath, uri }: NativeMediaResult): Promise<Blob | null> {
  try {
    // The uri can be asserted because toNativeMediaFile has already refused a result with neither
    // address.
    const reply = await fetch(webPath || (await fetchableAddress(uri!)), { cache: 'no-store' });
    const body = reply.ok ? await reply.blob() : null;
    return body?.size && !/text\/html|application\/json/.test(body.type) ? body : null;
  } catch {
    return null;
  }
}

async function readNativeMedia(result: NativeMediaResult): Promise<Blob> {
  const fetched = await fetchMedia(result);
  if (fetched) return fetched;
  if (result.uri && isNativePlatform()) {
    const { data } = await filesByUri.readFile({ path: result.uri });
    if (data instanceof Blob) return data;
    // Base64 text carries no type of its own, so the type is derived from the result.
    if (data) return base64ToBlob(data, mediaMimeTypeOf(result));
  }
  throw new Error('Impossibile leggere il file multimediale');
}

export async function toNativeMediaFile(
  result: NativeMediaResult,
  prefix = 'quillorant-media',
  assertCurrent?: () => void,
): Promise<File> {
  assertCurrent?.();
  if (!result.webPath && !result.uri) throw new Error('File multimediale non disponibile');
  const data = await readNativeMedia(result);
  // Asked again after each await, so that a caller who has moved on can stop the work by throwing.
  assertCurrent?.();
  if (data.size === 0) throw new Error('Il file multimediale risulta vuoto');
  const format = await sniffVideoContainer(result, data);
  assertCurrent?.();
  // The metadata is dropped because mediaFormatOf prefers its format: a blank one such as " "
  // would otherwise win over the sniffed "mov".
  const known = format ? { ...result, format, metadata: undefined } : result;
  const type = mediaMimeTypeOf(known, data.type);
  const extension = mediaFormatOf(known, type.startsWith('video/') ? 'mp4' : 'jpg');
  return new File([data], `${prefix}-${Date.now()}.${extension}`, { type });
}
