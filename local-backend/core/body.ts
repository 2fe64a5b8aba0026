import {
  getMultipartBoundary,
  type MultipartPart,
  MultipartParser,
} from '@remix-run/multipart-parser';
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

export const maxTextBytes = 1024 * 1024;
/** A file and all that says what it is. */
const maxFormParts = 20;
/** Rules and receipts walk through a payload level by level, and would run out of stack. */
const maxNesting = 50;

/** What comes in, for as long as it is no more than `limit`. */
export async function* chunksOf({ body, headers }: Request, limit: number) {
  if (Number(headers.get('content-length')) > limit) refuse(413, 'body_too_large');
  let size = 0;
  try {
    for await (const chunk of body?.values({ preventCancel: true }) ?? []) {
      size += chunk.length;
      if (size > limit) refuse(413, 'body_too_large');
      yield chunk;
    }
  } catch (error) {
    if (error instanceof Error && 'refusal' in error) throw error;
    // The line was cut in the middle.
    refuse(400, 'invalid_body');
  }
}

export async function readAll(request: Request, limit: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  for await (const chunk of chunksOf(request, limit)) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/** Parsing more than this would stall everybody else's requests. */
export const readText = async (request: Request): Promise<string> =>
  (await readAll(request, maxTextBytes)).toString();

/** Asked of the text: to read a megabyte of brackets takes long, and holds up everybody. */
function isNestedDeeply(text: string): boolean {
  let depth = 0;
  let isQuoted = false;
  for (let at = 0; at < text.length; at += 1) {
    const sign = text[at];
    if (sign === '"') isQuoted = !isQuoted;
    else if (isQuoted) at += sign === '\\' ? 1 : 0;
    else if (sign === '[' || sign === '{') depth += 1;
    else if (sign === ']' || sign === '}') depth -= 1;
    if (depth > maxNesting) return true;
  }
  return false;
}

/** Null for anything but a record. */
export async function readRecord(request: Request): Promise<PlainRecord | null> {
  const text = (await readText(request)) || '{}';
  const fields = isNestedDeeply(text) ? null : parseJson(text);
  return isRecord(fields) ? fields : null;
}

/** Ends with the first part too many: hundreds of thousands would take long. */
export function parseForm(bytes: Uint8Array, type: string, limit: number): Body {
  const body: Body = { fields: {}, files: {} };
  try {
    const boundary = getMultipartBoundary(type) ?? refuse(400, 'invalid_body');
    const parser = new MultipartParser(boundary, { maxParts: maxFormParts, maxFileSize: limit });
    for (const part of parser.write(bytes)) addPart(body, part);
    parser.finish();
  } catch (error) {
    if (error instanceof Error && 'refusal' in error) throw error;
    refuse(400, 'invalid_body');
  }
  return body;
}

function addPart({ fields, files }: Body, part: MultipartPart) {
  const { name = refuse(400, 'invalid_body'), filename } = part;
  if (!part.isFile) fields[name] = part.text;
  else if (Object.keys(files).length > 0) refuse(400, 'too_many_files');
  else files[name] = { name: filename ?? '', bytes: part.bytes };
}
