import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Body } from './body.ts';
import type { FormReply, FormWork } from './formReader.ts';
import { type MediaStore, noteCleaned, removeUnneeded } from './media.ts';
import { refuse } from './refusal.ts';
import { createTurns } from './turns.ts';
import { inThread } from './thread.ts';

type Store = Pick<MediaStore, 'db' | 'files'>;

/** On a busy machine too, 30 MB take no longer. */
const patienceMs = 60_000;
/** Each takes a few times its size of memory until it is answered. */
const places: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];

function inTurn<T>(run: () => Promise<T>): Promise<T> {
  const result = places.shift()!.then(run);
  places.push(result.catch(() => {}));
  return result;
}

const turn = createTurns();

/** Of all that comes in, one piece is written in each round of the event loop. */
async function* inPieces(chunks: AsyncIterable<Uint8Array>) {
  for await (const chunk of chunks) {
    await turn();
    yield chunk;
  }
}

/**
 * A form that would hold up everybody. It is written to the disk as it comes, so that a slow line keeps
 * nobody waiting, and taken apart in a thread when its turn has come.
 */
export async function withLargeForm<T>(
  chunks: AsyncIterable<Uint8Array>,
  form: Omit<FormWork, 'path'>,
  store: Store,
  answer: (body: Body) => Promise<T>,
): Promise<T> {
  const path = join(store.files.incoming(), crypto.randomUUID());
  try {
    await writeFile(path, inPieces(chunks), { mode: 0o600 });
    return await inTurn(async () => {
      const reply = await inThread<FormReply>(new URL('formReader.ts', import.meta.url), {
        data: { ...form, path } satisfies FormWork,
        patienceMs,
      });
      if ('refusal' in reply) refuse(reply.refusal, reply.message);
      return useCleaned(reply, store, answer);
    });
  } finally {
    await rm(path, { force: true });
  }
}

/** The files are in their place before the command begins, which nobody can interrupt. */
async function useCleaned<T>(
  { body, cleaned }: Exclude<FormReply, { refusal: number }>,
  store: Store,
  answer: (body: Body) => Promise<T>,
): Promise<T> {
  try {
    for (const [name, file] of Object.entries(cleaned)) {
      noteCleaned(body.files[name]!.bytes, file);
      await store.files.writeAhead(file.digest, file.bytes);
    }
    return await answer(body);
  } catch (error) {
    for (const { digest } of Object.values(cleaned)) removeUnneeded(store, digest);
    throw error;
  }
}
