// The script of a thread: it takes a form apart that lies on the disk, and cleans its files.
import { readFileSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { withoutMetadata } from '#core/files/withoutMetadata.ts';
import { type Body, parseForm } from './body.ts';
import type { Cleaned } from './media.ts';
import { digestOf } from './signing.ts';

export interface FormWork {
  path: string;
  /** The content type, with the boundary between the parts. */
  type: string;
  limit: number;
}

export type FormReply =
  { body: Body; cleaned: Record<string, Cleaned> } | { refusal: number; message: string };

function read({ path, type, limit }: FormWork): FormReply {
  try {
    const body = parseForm(readFileSync(path), type, limit);
    const cleaned = Object.entries(body.files).map(([name, { bytes }]) => {
      const clean = withoutMetadata(bytes);
      return [name, { bytes: clean, digest: digestOf(clean) }] as const;
    });
    return { body, cleaned: Object.fromEntries(cleaned) };
  } catch (error) {
    if (!(error instanceof Error && 'refusal' in error)) throw error;
    return { refusal: Number(error.refusal), message: error.message };
  }
}

const reply = read(workerData as FormWork);
const buffers =
  'body' in reply
    ? [...Object.values(reply.body.files), ...Object.values(reply.cleaned)].map(
        ({ bytes }) => bytes.buffer as ArrayBuffer,
      )
    : [];
parentPort!.postMessage(reply, [...new Set(buffers)]);
