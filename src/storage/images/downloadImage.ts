/*
 * Streams an image into memory and checks, in this order, the declared type, the declared length,
 * the running size and the type that the bytes themselves show. Every failed check throws an error
 * with a code as its message.
 */
import { detectImageType, presentationCacheLimits } from '../cache/cache.records.ts';

export type FetchImage = (url: string, init: RequestInit) => Promise<Response>;

const { maxImageBytes } = presentationCacheLimits;

function insist(condition: unknown, code: string): asserts condition {
  if (!condition) throw new Error(code);
}

/**
 * The bytes behind a signed address, given up as soon as they are too many or no longer wanted.
 * `assertCurrent` is asked at every step.
 */
export async function downloadImage(
  url: string,
  mimeType: string,
  fetchImage: FetchImage,
  assertCurrent: () => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const { ok, headers, body } = await fetchImage(url, {
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    cache: 'no-store',
  });
  insist(body, 'LOCAL_IMAGE_STREAM_REQUIRED');
  const reader = body.getReader();
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    assertCurrent();
    // Parameters and case are dropped: `Image/PNG; q=1` becomes `image/png`.
    const type = headers.get('content-type')?.split(';')[0]?.trim().toLowerCase();
    insist(ok && type === mimeType, 'LOCAL_IMAGE_DOWNLOAD_UNAVAILABLE');
    // A missing length counts as 0 and an unreadable one as NaN; both pass here, and the count in
    // the loop decides.
    insist(!(Number(headers.get('content-length')) > maxImageBytes), 'LOCAL_IMAGE_TOO_LARGE');
    for (;;) {
      const { done, value } = await reader.read();
      assertCurrent();
      if (done) break;
      size += value.length;
      insist(size <= maxImageBytes, 'LOCAL_IMAGE_TOO_LARGE');
      chunks.push(value);
    }
  } catch (error) {
    // Stops the rest of the download; a failure of that must not replace the error thrown below.
    reader.cancel().catch(() => {});
    throw error;
  } finally {
    reader.releaseLock();
  }
  const bytes = new Uint8Array(size);
  let at = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, at);
    at += chunk.length;
  }
  insist(detectImageType(bytes) === mimeType, 'LOCAL_IMAGE_BYTES_INVALID');
  return bytes;
}
