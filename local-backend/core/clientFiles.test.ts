/*
 * Tests the handler that `openClient` makes for a folder of built files. The folder is real but
 * temporary, and is filled before the client opens it. The tests only send requests and change
 * nothing, so they can share one client and run in any order.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { openClient } from './clientFiles.ts';

const folder = mkdtempSync(join(tmpdir(), 'client-'));
/**
 * One script is inline and one has a `src`, so the policy must hold exactly one hash.
 */
const page = '<script>go()</script><script type="module" src="/assets/a.js"></script>';
mkdirSync(join(folder, 'assets'));
writeFileSync(join(folder, 'index.html'), page);
writeFileSync(join(folder, 'assets/a.js'), 'plain');
// Ten bytes, which the range test counts on.
writeFileSync(join(folder, 'song.mp3'), 'la la land');
// The text differs from the plain file's, so the answer shows which of the two was sent.
writeFileSync(join(folder, 'assets/a.js.br'), 'small');
afterAll(() => rmSync(folder, { recursive: true }));

const client = openClient(folder);
const get = (path: string, headers = {}) =>
  client(new Request(`http://127.0.0.1${path}`, { headers }));

it('gives the page for every path of the application, and 404 for a file of an older build', async () => {
  // The dot in this path must not make it pass for a missing file.
  expect(await get('/@giulia.ferrero').text()).toBe(page);
  expect(get('/assets/old.js').status).toBe(404);
});

it('allows the inline script of the page and no other', () => {
  const policy = get('/').headers.get('content-security-policy')!;
  expect(policy).toContain("script-src 'self' 'sha256-");
  expect(policy.match(/sha256/g)).toHaveLength(1);
});

it('sends the smallest form that is accepted, and nothing that the browser still has', async () => {
  expect(await get('/assets/a.js', { 'accept-encoding': 'gzip, br' }).text()).toBe('small');
  expect(await get('/assets/a.js').text()).toBe('plain');
  const etag = get('/').headers.get('etag')!;
  expect(get('/', { 'if-none-match': etag }).status).toBe(304);
});

it('sends music from where somebody wants to hear it', async () => {
  const part = get('/song.mp3', { range: 'bytes=3-5' });
  expect([part.status, part.headers.get('content-range')]).toEqual([206, 'bytes 3-5/10']);
  expect(await part.text()).toBe('la ');
  // The last byte is number 9, so a range from 10 has nothing to give.
  expect(get('/song.mp3', { range: 'bytes=10-' }).status).toBe(416);
  expect(get('/song.mp3').headers.get('accept-ranges')).toBe('bytes');
});
