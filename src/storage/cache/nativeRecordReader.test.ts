/*
 * Checks that the reader returns a file's text intact and refuses deviating names, folders,
 * answers, sizes and page addresses with one error code. A fresh iOS device holding one valid file
 * is set up before each test, and its list of calls shows whether a refusal came before any native
 * access.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { openDevice } from '../storage.fixtures.ts';

const folder = 'quillorant-presentation-cache';
/**
 * The shortest form the reader accepts: 64 hex digits and two dotted parts.
 */
const name = `${'a'.repeat(64)}.index.json`;
const refused = 'LOCAL_CIPHERTEXT_TRANSPORT_UNAVAILABLE';

/**
 * Creating the reader inside this async function turns a refused localURL, which throws at once,
 * into a rejection.
 */
async function read(file = name, changed: { maxBytes?: number; localURL?: string } = {}) {
  const { createNativeRecordReader } = await import('./nativeRecordReader.ts');
  const readFile = createNativeRecordReader({
    folder,
    maxBytes: 100,
    localURL: 'capacitor://localhost/Home',
    convertFileSrc: (uri) => uri.replace('file://', 'capacitor://localhost/_capacitor_file_'),
    ...changed,
  });
  return new TextDecoder().decode(await readFile(file));
}

let device: ReturnType<typeof openDevice>;
beforeEach(() => {
  device = openDevice('ios');
  // The accented letter takes two bytes in UTF-8, so these 12 characters are 13 bytes.
  device.files.set(`${folder}/${name}`, '{"perché":1}');
});

it('reads a file through the web view', async () => {
  expect(await read()).toBe('{"perché":1}');
});

it.each(['../secrets.json', `${'a'.repeat(64)}/index.json`, 'index.json'])(
  'refuses the name %s before any access',
  async (file) => {
    await expect(read(file)).rejects.toThrow(refused);
    expect(device.calls).toEqual([]);
  },
);

// Parsing a URL folds both spellings of the upward step away, so those two rows are caught only by
// looking at the raw address.
it.each([
  `file://other/var/${folder}`,
  `file:///var/a%2Fb/${folder}`,
  `file:///var/../${folder}`,
  `file:///var/%2e%2e/${folder}`,
  `file:///var/${folder}?a`,
  `https://x.it/${folder}`,
  'file:///var/elsewhere',
])('refuses the folder %s', async (uri) => {
  device.plugins.getUri = () => ({ uri });
  await expect(read()).rejects.toThrow(refused);
});

// The last two rows carry correct headers for 5 bytes, so only counting the body as it arrives
// exposes 6 or 4.
it.each<[string, { status?: number; headers?: Record<string, string> }, string]>([
  ['the whole file', { status: 200 }, '12345'],
  ['another length', { headers: { 'Content-Length': '6' } }, '12345'],
  ['another range', { headers: { 'Content-Range': 'bytes 0-4/6' } }, '12345'],
  ['a byte more', {}, '123456'],
  ['a byte less', {}, '1234'],
])('refuses an answer with %s', async (_what, init, body) => {
  device.files.set(`${folder}/${name}`, '12345');
  const headers = { 'Content-Range': 'bytes 0-4/5', 'Content-Length': '5', ...init.headers };
  // The merged headers come last, because those inside init would otherwise replace them all.
  vi.stubGlobal('fetch', async () => new Response(body, { status: 206, ...init, headers }));
  await expect(read()).rejects.toThrow(refused);
});

it('refuses an empty file and a large one', async () => {
  await expect(read(name, { maxBytes: 5 })).rejects.toThrow(refused);
  device.files.set(`${folder}/${name}`, '');
  await expect(read()).rejects.toThrow(refused);
});

// A user name is not part of the host, so that row would match the origin without its separate
// check.
it.each([
  'https://quillorant.test/',
  'http://localhost/',
  'capacitor://localhost:8080/',
  'capacitor://giulia@localhost/',
  'capacitor://localhost.example/',
])('refuses the page %s before any access', async (localURL) => {
  await expect(read(name, { localURL })).rejects.toThrow(refused);
  expect(device.calls).toEqual([]);
});
