import { isRecord, parseJson, type PlainRecord } from '#core/data/guards.ts';
import { refuse } from './refusal.ts';

export interface FormFile {
  name: string;
  bytes: Uint8Array;
}

export interface Body {
  /** A JSON record, the text fields of a form, or the query of a plain GET. */
  fields: PlainRecord;
  files: Record<string, FormFile>;
}

/** Reads a request whole before its transaction begins, since nothing may wait inside one. */
export async function readBody(request: Request): Promise<Body> {
  if (request.method === 'GET') {
    return { fields: Object.fromEntries(new URL(request.url).searchParams), files: {} };
  }
  const type = request.headers.get('content-type') ?? '';
  if (!type.startsWith('multipart/form-data')) {
    const fields = parseJson((await request.text()) || '{}');
    return isRecord(fields) ? { fields, files: {} } : refuse(400, 'invalid_body');
  }
  const body: Body = { fields: {}, files: {} };
  const form = await request.formData().catch(() => refuse(400, 'invalid_body'));
  for (const [name, value] of form) {
    if (typeof value === 'string') body.fields[name] = value;
    else body.files[name] = { name: value.name, bytes: new Uint8Array(await value.arrayBuffer()) };
  }
  return body;
}
