import { isRecord, type PlainRecord } from '#core/guards.ts';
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
    return { fields: readRecord(await request.text()), files: {} };
  }
  const body: Body = { fields: {}, files: {} };
  for (const [name, value] of await request.formData()) {
    if (typeof value === 'string') body.fields[name] = value;
    else body.files[name] = { name: value.name, bytes: new Uint8Array(await value.arrayBuffer()) };
  }
  return body;
}

function readRecord(text: string): PlainRecord {
  try {
    const value: unknown = JSON.parse(text || '{}');
    if (isRecord(value)) return value;
  } catch {
    // Refused below, like a body that is a list or a number.
  }
  return refuse(400, 'invalid_body');
}
