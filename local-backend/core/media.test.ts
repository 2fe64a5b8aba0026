/*
 * Drives uploads through a fresh test backend: what a command stores, what the timed tasks and the
 * server's start clear away, and what a signed address answers. `store` and `addressOf` run
 * commands, and the addresses are then opened with `backend.fetch`. Nothing waits for real time:
 * the tests move the backend's clock, which decides both when an unused upload goes and when an
 * address expires.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { positionIn, samples } from '#core/files/samples.fixtures.ts';
import { openTestBackend } from '../testing.ts';
import { day } from './clock.ts';
import { failureOf } from './refusal.ts';

let backend: Awaited<ReturnType<typeof openTestBackend>>;
/**
 * The eight bytes that open a PNG and eight more without meaning, enough for the type to be read.
 * The range table below counts on the length of 16.
 */
const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 1, 2, 3, 4, 5, 6, 7, 8]);
/**
 * One id for all calls of `store`, so a second call in a test is the same upload sent again.
 */
const requestId = '5a2f6f2c-3f0e-4b38-8c3e-0f9d7a1c2b3d';

beforeEach(async () => {
  backend = await openTestBackend();
});

function store(bytes: Uint8Array = png, types = ['image/png'], maxBytes = 1000) {
  const accountId = backend.auth.byEmail('sara@example.com')!.id;
  const upload = { accountId, purpose: 'post', requestId, bytes, types, maxBytes };
  return backend.command(({ media }) => media.store(upload));
}
/**
 * Gives back the result where nothing is refused, so one expectation can serve both outcomes, as
 * in the table of picture sizes.
 */
function refusalOf(work: () => unknown) {
  try {
    return work();
  } catch (error) {
    return failureOf(error);
  }
}
const addressOf = (asset: ReturnType<typeof store>) =>
  backend.command(({ media }) => media.address(asset, 60), 'http://127.0.0.1').signed_url;

describe('an upload', () => {
  it('is stored once for its id, and refused when the id brings other bytes', () => {
    const first = store();
    expect(store()).toEqual(first);
    // One byte more changes the digest under the same id, which is a conflict and not a repeat.
    const other = new Uint8Array([...png, 9]);
    expect(refusalOf(() => store(other))).toMatchObject({ status: 409 });
  });

  it('is what its bytes say, whatever it is called', () => {
    const page = new TextEncoder().encode('<svg onload="alert(1)">');
    expect(refusalOf(() => store(page))).toMatchObject({ status: 400 });
    expect(refusalOf(() => store(png, ['image/jpeg']))).toMatchObject({ status: 400 });
    // Sixteen bytes against a limit of four: length is checked before type.
    expect(refusalOf(() => store(png, ['image/png'], 4))).toMatchObject({ status: 413 });
  });

  it.each([
    [8000, 5000, 200],
    [16_000, 16_000, 413],
  ])('of %i × %i pixels is answered %i, however small the file', (width, height, status) => {
    // Four big-endian numbers of four bytes each follow the signature, with the width at 8 and the
    // height at 12 of this block. The last byte stays zero.
    const header = new DataView(new ArrayBuffer(17));
    for (const [place, value] of [13, 0x49484452, width, height].entries()) {
      header.setUint32(4 * place, value);
    }
    const picture = new Uint8Array([...png.subarray(0, 8), ...new Uint8Array(header.buffer)]);
    // 8000 × 5000 is exactly the 40,000,000 pixels allowed, and only more is refused. The size of
    // 25 is the 8 bytes of signature and these 17.
    expect(refusalOf(() => store(picture))).toMatchObject(
      status === 200 ? { size: 25 } : { status },
    );
  });

  it('is stored without the place where it was taken', async () => {
    const sent = samples.jpeg(6);
    const asset = store(sent, ['image/jpeg'], 10_000);
    const kept = new Uint8Array(await (await backend.fetch(addressOf(asset))).arrayBuffer());
    // The sample must carry a position to begin with, or the null for the kept file would prove
    // nothing.
    expect([positionIn(sent), positionIn(kept)]).toEqual(['WGS-84', null]);
    expect(asset.size).toBe(kept.length);
    // Sent again, it is still the same file.
    expect(store(sent, ['image/jpeg'], 10_000)).toEqual(asset);
  });

  it('goes after a day unless something uses it', async () => {
    const asset = store();
    const count = () =>
      backend.db.all('SELECT * FROM media_asset WHERE request_id = ?', requestId).length;
    backend.command(({ media }) => media.keep('post:1', [asset.id]));
    backend.clock.advance(2 * day);
    backend.runTasks();
    expect(count()).toBe(1);
    // An empty list takes away the last use. The asset is two days old by now, so the next run may
    // remove it.
    backend.command(({ media }) => media.keep('post:1', []));
    // Also while other timed work fails, here on a search that cannot be read.
    backend.db.run(
      "UPDATE job_saved_search SET notify_in_app = 1, alerts_from = '', filters = '{'",
    );
    expect(backend.runTasks).toThrow('timed work failed');
    expect(count()).toBe(0);
    // The address is signed anew and valid, so the answer is 404 for the missing row, not 400.
    expect((await backend.fetch(addressOf(asset))).status).toBe(404);
  });
});

describe('the files that the server finds at its start', () => {
  it('lose the places where they were taken', async () => {
    const asset = store();
    const old = samples.jpeg(6);
    backend.stored.set('ab', old);
    // The mark that stored files are already cleaned would otherwise end the pass before it read a
    // file.
    backend.db.run('DELETE FROM core_setting WHERE name LIKE ?', 'media%');
    backend.db.update('media_asset', asset.id, { digest: 'ab', size: old.length });
    await backend.prepareFiles();
    // Cleaning changes the digest, so the row must now name another file and its shorter or longer
    // size.
    const { digest, size } = backend.command(({ media }) => media.find(asset.id))!;
    const kept = backend.stored.get(digest)!;
    expect([positionIn(kept), kept.length]).toEqual([null, size]);
    expect(backend.stored.has('ab')).toBe(false);
  });

  it('go when no row names them, also while it runs', async () => {
    const { stored, clock } = backend;
    const { digest } = store();
    stored.set('00ab', png);
    await backend.prepareFiles();
    expect([stored.has('00ab'), stored.has(digest)]).toEqual([false, true]);
    stored.set('00ab', png);
    // Timed work takes one of 256 shelves every 30 seconds. At a multiple of the whole round the
    // turn number divides by 256, which picks the first shelf, where `00ab` lies.
    const round = 256 * 30_000;
    clock.fix(Math.ceil(clock.ms() / round) * round);
    backend.runTasks();
    expect(stored.has('00ab')).toBe(false);
  });
});

describe('a signed address', () => {
  // Both ends of a range count, so `0-3` is four bytes. `-4` means the last four, an end past the
  // file is cut to 15, and a start at 16 lies outside.
  it.each([
    [null, 200, 16, null],
    ['bytes=0-3', 206, 4, 'bytes 0-3/16'],
    ['bytes=10-', 206, 6, 'bytes 10-15/16'],
    ['bytes=-4', 206, 4, 'bytes 12-15/16'],
    ['bytes=4-900', 206, 12, 'bytes 4-15/16'],
    ['bytes=16-', 416, 0, 'bytes */16'],
  ])('answers the range %s', async (range, status, length, contentRange) => {
    const headers = range ? { range } : undefined;
    const reply = await backend.fetch(addressOf(store()), { headers });
    expect(reply.status).toBe(status);
    expect(reply.headers.get('content-range')).toBe(contentRange);
    expect((await reply.arrayBuffer()).byteLength).toBe(length);
    if (status >= 300) return;
    expect(reply.headers.get('content-type')).toBe('image/png');
    expect(reply.headers.get('cache-control')).toBe('no-store');
  });

  it('stays the same in replies that are read again, and opens for as long as promised', async () => {
    const { id } = store();
    const steady = () =>
      backend.command(({ media }) => media.steadyAddress(id, 60), 'http://127.0.0.1')!;
    // The expiry is the end of the next full minute: 10:02:00 for any call within 10:00. At
    // 10:00:59 the address is the same, at 10:01:59 it still opens though new calls get another,
    // and at 10:02:01 it is over.
    backend.clock.fix('2026-03-02T10:00:01Z');
    const url = steady();
    backend.clock.advance(58_000);
    expect(steady()).toBe(url);
    backend.clock.advance(60_000);
    expect((await backend.fetch(url)).status).toBe(200);
    expect(steady()).not.toBe(url);
    backend.clock.advance(2000);
    expect((await backend.fetch(url)).status).toBe(400);
  });

  it('opens its own file only, and only for its minute', async () => {
    const url = addressOf(store());
    // The signature covers the id, so another id fails on it before any row is looked for.
    const other = url.replace(/[0-9a-f-]{36}/, crypto.randomUUID());
    expect((await backend.fetch(other)).status).toBe(400);
    // The expiry is compared with `<=`, so the address is shut at exactly 60 seconds.
    backend.clock.advance(60_000);
    expect((await backend.fetch(url)).status).toBe(400);
  });
});
