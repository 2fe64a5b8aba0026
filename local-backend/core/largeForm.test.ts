/*
 * Sends small multipart forms in pieces through `withLargeForm` and looks at what stays on the
 * disk. Each test has its own temporary folder, opened as a real file store, while the database is
 * a stub. One test follows a photo that is kept; the others fail in different ways and must leave
 * the folder without files.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { positionIn, samples } from '#core/files/samples.fixtures.ts';
import { openFolder } from './files.ts';
import { withLargeForm } from './largeForm.ts';
import { failureOf } from './refusal.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quillorant-forms-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const type = 'multipart/form-data; boundary=x';
const fileHead = 'content-disposition: form-data; name="file"; filename="a.jpg"\r\n\r\n';
const photo = Buffer.from(samples.jpeg(6));

function open(parts: readonly (string | Uint8Array)[], isNeeded = false) {
  const files = openFolder(folder);
  // Whatever is asked, the answer is a row if `isNeeded` is set and none otherwise.
  const db = { get: () => (isNeeded ? {} : undefined) } as never;
  async function* chunks() {
    for (const part of parts) yield Buffer.from(part as string);
  }
  const send = <T>(use: Parameters<typeof withLargeForm<T>>[3]) =>
    withLargeForm(chunks(), { type, limit: 100_000 }, { db, files }, use);
  /** Shelves with a file on them, and what is still coming in. */
  const left = () => readdirSync(folder).flatMap((name) => readdirSync(join(folder, name)));
  // `left` looks one level down, into the shelves and `incoming` alike, so a half-written file
  // would show up too.
  return { files, send, left };
}

it('gives the fields and the file, whose cleaned bytes are in their place already', async () => {
  const { files, send, left } = open(
    [
      '--x\r\ncontent-disposition: form-data; name="a"\r\n\r\nb\r\n--x\r\n',
      fileHead,
      photo,
      '\r\n--x--',
    ],
    true,
  );
  const body = await send(async (given) => given);
  expect(body.fields).toEqual({ a: 'b' });
  expect(Buffer.from(body.files.file!.bytes).equals(photo)).toBe(true);
  // A stored file is named by its digest, so the only name left is also the key to read it by.
  const [digest, ...others] = left();
  expect(others).toEqual([]);
  const kept = await (await files.read(digest!))!.bytes();
  // The command gets the photo as it was sent, with its position; the copy on the disk has lost
  // it.
  expect([positionIn(photo), positionIn(kept)]).toEqual(['WGS-84', null]);
});

describe('leaves nothing behind', () => {
  // The first three pieces lack the closing --x--, which makes the cut form. Put after another
  // part named `file`, the whole list makes the second file.
  const whole = ['--x\r\n', fileHead, photo, '\r\n--x--'];
  it.each([
    ['a form that was cut', whole.slice(0, 3), async () => {}],
    ['a second file', ['--x\r\n', fileHead, 'a\r\n', ...whole], async () => {}],
    [
      'a command that refuses the file',
      whole,
      () => Promise.reject(Object.assign(new Error('no'), { refusal: 400 })),
    ],
  ])('of %s', async (_name, parts, use) => {
    const { send, left } = open(parts);
    // Were the form accepted, this would be the undefined result of `use`, and the match below
    // would fail.
    const failure = await send(use).catch(failureOf);
    expect(failure).toMatchObject({ status: 400 });
    expect(left()).toEqual([]);
  });
});
