/** First byte and the one after the last; an empty span when the range cannot be met. */
function rangeOf(header: string, size: number): [number, number] {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  if (first) return [Number(first), Math.min(last ? Number(last) + 1 : size, size)];
  return last ? [Math.max(0, size - Number(last)), size] : [0, 0];
}

/** A file, or the part that a player asks for: without that, it could not begin in the middle. */
export function filePart(request: Request, file: Blob, headers: Headers): Response {
  const range = request.headers.get('range');
  const [from, to] = range ? rangeOf(range, file.size) : [0, file.size];
  if (range && from >= to) {
    return new Response(null, {
      status: 416,
      headers: { 'content-range': `bytes */${file.size}` },
    });
  }
  headers.set('accept-ranges', 'bytes');
  headers.set('content-length', String(to - from));
  if (range) headers.set('content-range', `bytes ${from}-${to - 1}/${file.size}`);
  const body = request.method === 'HEAD' ? null : file.slice(from, to);
  return new Response(body, { status: range ? 206 : 200, headers });
}
