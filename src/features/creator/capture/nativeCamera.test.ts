// @vitest-environment node
import { afterEach, expect, test, vi } from 'vitest';
import { openShell } from '#core/native/shell.fixtures.ts';
import { isCameraCancellation, isEphemeralFileUrl } from './nativeMedia.records.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * The name has the exact form that isEphemeralFileUrl demands: hex groups of 8, 4, 4, 4 and 12
 * digits, then .mov.
 */
const copy = 'file:///tmp/quillorant-ephemeral-123e4567-e89b-42d3-a456-426614174000.mov';
const prepared = { preparedEphemeralVideo: true, uri: copy, format: 'mov', durationSec: 15.5 };
const clip = { type: 1, uri: 'file:///camera/clip' };
/**
 * Builds the 16 bytes that open an MP4 or MOV: a length, the word ftyp, a brand and four zero
 * bytes. The size is only what the header claims, so 8 still gives 16 bytes, but a header that the
 * sniffer turns down.
 */
const box = (brand: string, size = 16) => `\0\0\0${String.fromCharCode(size)}ftyp${brand}\0\0\0\0`;

/** A phone whose web view answers every file with a page, so that the bytes come as base64. */
async function phone(
  platform: 'ios' | 'android',
  Camera: Record<string, (options: never) => unknown>,
  bytes = 'bytes',
) {
  // The node environment has no window, and the cancel test sends its events through this one.
  vi.stubGlobal('window', new EventTarget());
  const headers = { 'content-type': 'text/html' };
  // The reply is a success, so only its text/html type makes fetchMedia discard it and fall back
  // to readFile.
  vi.stubGlobal('fetch', async () => new Response('<html>', { headers }));
  const deleteFile = vi.fn();
  const Filesystem = { readFile: () => ({ data: btoa(bytes) }), deleteFile };
  const { calls } = openShell(platform, { Camera, Filesystem });
  // Imported only now, once the globals and the shell are in place.
  return { calls, deleteFile, ...(await import('./nativeCamera.adapter.ts')) };
}

// The first two rows carry a format and skip the sniffing. In the fourth, %20 has to be decoded
// before the name counts as an .m4v. In the last, a claimed box of 8 is under the minimum of 16,
// so nothing is sniffed and the video falls back to mp4.
test.each([
  [{ uri: 'file:///a', format: 'JPEG' }, 'bytes', 'jpg', 'image/jpeg'],
  [{ uri: 'file:///a', metadata: { format: 'quicktime' } }, 'bytes', 'mov', 'video/quicktime'],
  [clip, box('qt  '), 'mov', 'video/quicktime'],
  [{ type: 1, uri: 'file:///a%20b.M4V' }, box('isom'), 'm4v', 'video/mp4'],
  [clip, box('qt  ', 8), 'mp4', 'video/mp4'],
])('%j is named and typed by what it holds', async (result, bytes, extension, type) => {
  const app = await phone('android', { chooseFromGallery: () => ({ results: [result] }) }, bytes);
  const { file } = (await app.pickNativeMedia('all', { prepareForEphemeralUpload: true }))!;
  expect(file.name).toMatch(new RegExp(`^quillorant-gallery-\\d+\\.${extension}$`));
  expect([file.type, await file.text()]).toEqual([type, bytes]);
  expect(app.calls).not.toContain('Camera.prepareEphemeralVideo');
});

// A length of 15.5 seconds passes and 15.51 does not. The fourth reply names a file that is not an
// upload copy, so it must survive the failure. The last has a good copy without bytes: the reading
// fails, and the copy still has to go.
test.each([
  [{}, 'bytes', 15.5, true],
  [{ durationSec: 15.51 }, 'bytes', 'Preparazione video non confermata.', true],
  [{ durationSec: 0 }, 'bytes', 'Preparazione video non confermata.', true],
  [{ uri: 'file:///documents/cv.pdf' }, 'bytes', 'Preparazione video non confermata.', false],
  [{}, '', 'Impossibile leggere il file multimediale', true],
])('only an upload copy of ours is deleted, and always: %j', async (reply, bytes, end, deleted) => {
  const prepareEphemeralVideo = () => ({ ...prepared, ...reply });
  const app = await phone('ios', { recordVideo: () => clip, prepareEphemeralVideo }, bytes);
  const outcome = await app.recordNativeVideo({ prepareForEphemeralUpload: true }).then(
    ({ durationSec }) => durationSec,
    (error: Error) => error.message,
  );
  expect(outcome).toBe(end);
  expect(app.deleteFile.mock.calls).toEqual(deleted ? [[{ path: copy }]] : []);
});

test('addresses that only resemble an upload copy are not taken for one', () => {
  // A query, a fragment, a host, and a leading slash that leaves no absolute URL. The long one
  // below keeps a matching file name and fails by its length alone.
  const others = [`${copy}?a`, `${copy}#a`, copy.replace('///', '//host/'), `/${copy}`];
  const tooLong = copy.replace('tmp', 'a'.repeat(2048));
  expect([...others, tooLong].filter(isEphemeralFileUrl)).toEqual([]);
});

test('the shell’s cancel request is answered at once, for its own call alone', async () => {
  const answers: unknown[] = [];
  let ownId = '';
  function ask(id: string): void {
    const detail = { id, retired: undefined };
    // Listeners run before dispatchEvent returns, so an answer written into detail can be read on
    // the next line.
    window.dispatchEvent(new CustomEvent('quillorantNativeCameraCancel', { detail }));
    answers.push(detail.retired);
  }
  const app = await phone('ios', {
    takePhoto(options: { quillorantCancellationId: string }) {
      ownId = options.quillorantCancellationId;
      for (const id of ['other', ownId, ownId]) ask(id);
      throw Object.assign(new Error('Closed'), { code: 'OS-PLUG-CAMR-0006' });
    },
  });
  const onCancel = vi.fn((): boolean => {
    throw new Error('Gone');
  });
  // The first call of onCancel returns true and later ones throw. That gives the answers in order:
  // undefined for the foreign id, true, false for the throw, and undefined once the call is over.
  onCancel.mockReturnValueOnce(true);
  await expect(app.captureNativePhoto({ onCancel })).rejects.toSatisfy(isCameraCancellation);
  ask(ownId);
  expect(answers).toEqual([undefined, true, false, undefined]);
});
