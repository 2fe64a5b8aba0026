import { isRecord, parseJson, type PlainRecord } from '#core/data/guards.ts';
import { refuse } from './refusal.ts';

export interface FormFile {
  name: string;
  bytes: Uint8Array;
  /** How long it plays, where the server function has a `measure`. */
  durationMs?: number | null;
}

export interface Body {
  /** A JSON record, the text fields of a form, or the query of a plain GET. */
  fields: PlainRecord;
  files: Record<string, FormFile>;
}

const maxTextBytes = 1024 * 1024;

async function readBytes({ body, headers }: Request, limit: number) {
  if (Number(headers.get('content-length')) > limit) refuse(413, 'body_too_large');
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of body?.values({ preventCancel: true }) ?? []) {
    size += chunk.length;
    if (size > limit) refuse(413, 'body_too_large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** Parsing more than this would stall everybody else's requests. */
export async function readText(request: Request): Promise<string> {
  return (await readBytes(request, maxTextBytes)).toString();
}

/** Reads a request whole before its transaction begins, since nothing may wait inside one. */
export async function readBody(request: Request, maxUploadBytes: number): Promise<Body> {
  if (request.method === 'GET') {
    return { fields: Object.fromEntries(new URL(request.url).searchParams), files: {} };
  }
  const type = request.headers.get('content-type') ?? '';
  if (!type.startsWith('multipart/form-data')) {
    const fields = parseJson((await readText(request)) || '{}');
    return isRecord(fields) ? { fields, files: {} } : refuse(400, 'invalid_body');
  }
  const bytes = await readBytes(request, maxUploadBytes + maxTextBytes);
  const form = await new Response(bytes, { headers: { 'content-type': type } })
    .formData()
    .catch(() => refuse(400, 'invalid_body'));
  const body: Body = { fields: {}, files: {} };
  for (const [name, value] of form) {
    if (typeof value === 'string') body.fields[name] = value;
    else body.files[name] = { name: value.name, bytes: new Uint8Array(await value.arrayBuffer()) };
  }
  return body;
}
