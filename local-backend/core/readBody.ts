/*
 * Turns a request into fields and files for `answer`: the query of a GET, a record from the body,
 * or a multipart form. A form is either handed on in chunks together with the media store or read
 * whole before it is parsed, depending on its declared length.
 */
import { type Body, chunksOf, maxTextBytes, parseForm, readAll, readRecord } from './body.ts';
import { withLargeForm } from './largeForm.ts';
import type { MediaStore } from './media.ts';
import { refuse } from './refusal.ts';

/** Reads a request whole before its transaction begins, since nothing may wait inside one. */
export async function withBody<T>(
  request: Request,
  { maxUploadBytes, store }: { maxUploadBytes: number; store: MediaStore },
  answer: (body: Body) => Promise<T>,
): Promise<T> {
  if (request.method === 'GET') {
    return answer({ fields: Object.fromEntries(new URL(request.url).searchParams), files: {} });
  }
  const type = request.headers.get('content-type') ?? '';
  if (!type.startsWith('multipart/form-data')) {
    return answer({
      fields: (await readRecord(request)) ?? refuse(400, 'invalid_body'),
      files: {},
    });
  }
  const limit = maxUploadBytes + maxTextBytes;
  // Without the header this is Number(null), so 0, and the form is read whole below, under the
  // same limit.
  if (Number(request.headers.get('content-length')) > maxTextBytes) {
    return withLargeForm(chunksOf(request, limit), { type, limit }, store, answer);
  }
  return answer(parseForm(await readAll(request, limit), type, limit));
}
