import { errorCode } from '#core/data/errors.ts';

/** One photo or video as the phone's camera plugin describes it. */
export interface NativeMediaResult {
  type?: number;
  uri?: string;
  webPath?: string;
  format?: string;
  metadata?: { format?: string; duration?: number };
}

export interface NativeMediaFile {
  file: File;
  /** 0 for photos, and when the plugin names no length. */
  durationSec: number;
  result: NativeMediaResult;
}

/** The plugin's own numbers. */
export const nativeMediaKinds = { photo: 0, video: 1, all: 2 } as const;

export function mediaFormatOf(result: NativeMediaResult, fallback: string): string {
  const word = (result.metadata?.format || result.format || fallback).toLowerCase();
  if (word === 'jpeg') return 'jpg';
  if (word === 'quicktime') return 'mov';
  return word.replace(/[^a-z0-9]/g, '') || fallback;
}

export const isVideoResult = (result: NativeMediaResult) =>
  result.type === nativeMediaKinds.video ||
  ['mp4', 'mov', 'm4v', 'webm'].includes(mediaFormatOf(result, ''));

export function mediaMimeTypeOf(result: NativeMediaResult, observed = ''): string {
  const format = mediaFormatOf(result, '');
  if (isVideoResult(result)) {
    if (format === 'mov') return 'video/quicktime';
    return format === 'webm' ? 'video/webm' : 'video/mp4';
  }
  if (['png', 'heic', 'heif'].includes(format)) return `image/${format}`;
  return /^(?:video|image)\//i.test(observed) ? observed : 'image/jpeg';
}

const decodedSlice = 1024 * 1024;

export function base64ToBlob(text: string, type: string): Blob {
  const bytes = atob(text.replace(/^data:.*?;base64,/, ''));
  const slices = [];
  for (let start = 0; start < bytes.length; start += decodedSlice) {
    const slice = new Uint8Array(Math.min(decodedSlice, bytes.length - start));
    for (let at = 0; at < slice.length; at += 1) slice[at] = bytes.charCodeAt(start + at);
    slices.push(slice);
  }
  return new Blob(slices, { type });
}

const mp4Brands = ['isom', 'iso2', 'mp41', 'mp42', 'avc1', 'M4V '];

function isNamedM4v({ uri, webPath }: NativeMediaResult): boolean {
  try {
    const name = new URL(uri || webPath || '', 'file:///').pathname.split('/').at(-1)!;
    return /^[^/?#\\\p{Cc}]*\.m4v$/iu.test(decodeURIComponent(name));
  } catch {
    return false;
  }
}

/** The gallery names no format for some videos, and the backend refuses one that is mislabelled. */
export async function sniffVideoContainer(result: NativeMediaResult, data: Blob) {
  if (!isVideoResult(result) || result.format?.trim() || result.metadata?.format?.trim()) {
    return null;
  }
  const head = await data.slice(0, 32).arrayBuffer();
  const wordAt = (start: number) => String.fromCharCode(...new Uint8Array(head, start, 4));
  if (head.byteLength < 16 || wordAt(4) !== 'ftyp') return null;
  const boxSize = new DataView(head).getUint32(0);
  if (boxSize < 16 || boxSize > data.size || boxSize % 4 !== 0) return null;
  if (wordAt(8) === 'qt  ') return 'mov';
  if (!mp4Brands.includes(wordAt(8))) return null;
  return isNamedM4v(result) ? 'm4v' : 'mp4';
}

const uploadCopyPath = /\/quillorant-ephemeral-[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}\.mov$/i;

/** Only such a file is an upload copy of ours, which may be deleted. */
export function isEphemeralFileUrl(text: unknown): text is string {
  const url = typeof text === 'string' && text.length <= 2048 ? URL.parse(text) : null;
  if (url?.protocol !== 'file:' || url.host || url.search || url.hash) return false;
  return uploadCopyPath.test(url.pathname);
}

/** What an error of a camera, a gallery or a video says to the person. */
export function captureErrorText(error: unknown, fallback: string): string {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' && message ? message : fallback;
}

const cancellationCodes = ['OS-PLUG-CAMR-0006', 'OS-PLUG-CAMR-0017', 'OS-PLUG-CAMR-0020'];

/** The person closed the camera or the gallery: nothing to tell them. */
export const isCameraCancellation = (error: unknown) =>
  cancellationCodes.includes(errorCode(error) ?? '') || /cancel/i.test(captureErrorText(error, ''));
