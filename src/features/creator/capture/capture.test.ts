/*
 * Checks the capture controllers and their pure helpers against a fake camera, fake timers and
 * counted object URLs. Time moves only when a test advances it, so waits of several seconds run at
 * once and the order of competing calls is fixed. Two sets show leaks: running holds the camera
 * tracks still on, and held the object URLs not yet released.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#ui/overlays/toast.tsx';
import { fakeCamera } from './camera.fixtures.ts';
import { createCameraStream } from './cameraStream.controller.ts';
import { constraintLadder, isFlipSwipe, photoCut } from './capture.records.ts';
import { createMediaPicker } from './mediaPicker.controller.ts';
import { createShutter } from './shutter.controller.ts';
import { readVideoMetadata } from './videoMetadata.controller.ts';

vi.mock('#ui/overlays/toast.tsx', () => ({ toast: { error: vi.fn(), dismiss: vi.fn() } }));
vi.mock('#features/chat/composer/prepareAttachment.controller.ts', () => ({
  prepareChatImage: async () => new File([], 'a.webp', { type: 'image/webp' }),
}));
// The tests that need a duration set their own answer; photos are never read for one.
vi.mock('./videoMetadata.controller.ts');

const held = new Set<string>();
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('alert', vi.fn());
  held.clear();
  // Each URL made is noted here and struck out when revoked, so what remains in held is what the
  // code still owns.
  URL.createObjectURL = () => {
    const url = `blob:${crypto.randomUUID()}`;
    held.add(url);
    return url;
  };
  URL.revokeObjectURL = (url) => void held.delete(url);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The element is a plain object with just the members that the controller touches. A readyState of
 * 2 or more passes for a picture, 0 for a stream without frames.
 */
function liveCamera(readyState: number) {
  const player = { play: async () => {}, pause() {}, load() {} };
  const video = { ...player, videoWidth: 1280, videoHeight: 720, readyState };
  return { video, camera: createCameraStream({ current: video as unknown as HTMLVideoElement }) };
}

test('a start that lost its turn stops the stream that it got', async () => {
  const { running, getUserMedia, openStream } = fakeCamera();
  const prompt = Promise.withResolvers<MediaStream>();
  // The first request hangs like an unanswered permission prompt, so the second start can overtake
  // it.
  getUserMedia.mockReturnValueOnce(prompt.promise);
  const { camera } = liveCamera(2);
  const first = camera.start(constraintLadder('user', false));
  await vi.advanceTimersByTimeAsync(200);
  camera.stop();
  const second = camera.start(constraintLadder('environment', false));
  await vi.advanceTimersByTimeAsync(200);
  // The late stream opens a second track; the size of 1 proves that the first start stopped it and
  // left the winner's alone.
  prompt.resolve(openStream());
  expect([await first, await second, running.size]).toEqual([false, true, 1]);
  camera.dispose();
  expect(running.size).toBe(0);
});

test('a stream without frames counts as a failed attempt', async () => {
  const { running, getUserMedia } = fakeCamera();
  const { camera, video } = liveCamera(0);
  const started = camera.start(constraintLadder('user', false));
  // The first attempt ends at 3460 ms: 140 before the start, 40 to settle and 41 polls of 80.
  // After another 120 the second stream opens at 3580, so at 3700 it is being polled and the
  // frames come in time for it.
  await vi.advanceTimersByTimeAsync(3700);
  video.readyState = 2;
  await vi.advanceTimersByTimeAsync(200);
  expect([await started, getUserMedia.mock.calls.length, running.size]).toEqual([true, 2, 1]);
});

// Time is rounded to whole seconds and ends at the 15 second limit. The third row is one byte over
// the limit of 100, and the last is empty, which the mock below rejects as unreadable.
test.each([
  [4400, 10, [4]],
  [20_000, 10, [15]],
  [1000, 101, []],
  [100, 0, []],
])('a recording stopped after %i ms, of %i bytes, gives %j', async (ms, recordedBytes, seconds) => {
  // It reports 1 second whatever the recording, so the expected 4 and 15 cannot have come from the
  // file.
  vi.mocked(readVideoMetadata).mockImplementation(async ({ size }) => {
    if (size === 0) throw new Error('Only sound');
    return { duration: 1, width: 9, height: 16 };
  });
  const { openStream } = fakeCamera({ recordedBytes });
  const receive = vi.fn();
  const limits = { aspectRatio: '9:16', maxDurationMs: 15_000, maxFileBytes: 100 };
  const shutter = createShutter({ ...limits, onCapture: receive, onRecordingComplete: receive });
  shutter.startRecording(openStream());
  vi.advanceTimersByTime(ms);
  shutter.stopRecording();
  await vi.advanceTimersByTimeAsync(0);
  expect(receive.mock.calls.map(([media]) => media.durationSec)).toEqual(seconds);
  // A refused recording shows exactly one error and a delivered one shows none.
  expect(toast.error).toHaveBeenCalledTimes(1 - seconds.length);
  expect(shutter.getSnapshot()).toEqual({ isRecording: false, progress: 0 });
});

test('a photo is cut from the centre, and only a quick upright swipe flips', () => {
  // A 9:16 cut of 720 rows is 405 wide, and half of the 875 columns left over, 437.5, rounds to
  // 438.
  expect(photoCut(1280, 720, '9:16')).toMatchObject({ x: 438, y: 0, width: 405, height: 720 });
  const flips = (x: number, y: number, time: number) =>
    isFlipSwipe({ x: 0, y: 0, time: 0 }, { x, y, time });
  // The first swipe sits on both limits, 72 px and 650 ms. The second is more sideways than
  // upright, and the third takes too long.
  expect([flips(0, -72, 650), flips(200, 100, 99), flips(0, 80, 700)]).toEqual([
    true,
    false,
    false,
  ]);
});

function storyMedia() {
  const signed = { url: 'https://files.test/a', mediaType: 'video', durationSec: 3 } as const;
  const creator = { assertCurrent() {}, resolveDraftMedia: async () => signed };
  const limits = { maxFileBytes: 32 * 1024 ** 2, maxDurationSec: 15 };
  const picker = createMediaPicker({ creator, ...limits, onEnterEditor() {} });
  async function pick(type: string, size = 1): Promise<void> {
    // The size is only claimed, so a file of 20 MB costs no memory.
    const file = Object.defineProperty(new File([], 'a', { type }), 'size', { value: size });
    picker.operations.onPickFile({ target: { files: [file] } });
    await vi.advanceTimersByTimeAsync(0);
  }
  return { ...picker, ...picker.operations, pick };
}

// The rows sit on either side of each limit: 10 MiB is 10,485,760 bytes, and 15 seconds carry a
// tolerance of 0.25, so 15.2 passes and 15.3 does not.
test.each([
  ['image/png', 10_485_760, 0, null],
  ['image/png', 10_485_761, 0, 'File troppo grande (max32MiB video /10MiB immagini)'],
  ['video/mp4', 20_000_000, 15.2, null],
  ['video/mp4', 1, 15.3, 'Il video supera 15 secondi.'],
  ['application/pdf', 1, 0, 'Tipo file non supportato'],
  ['video/x-matroska', 1, 3, 'Tipo file non supportato'],
])('a picked %s of %i bytes and %f s', async (type, size, duration, refusal) => {
  vi.mocked(readVideoMetadata).mockResolvedValue({ duration, width: 9, height: 16 });
  const media = storyMedia();
  await media.pick(type, size);
  expect(vi.mocked(alert).mock.calls).toEqual(refusal ? [[refusal]] : []);
  expect(held.size).toBe(refusal ? 0 : 1);
  media.resetMedia();
  expect([held.size, media.getSnapshot().lastPickedThumb]).toEqual([0, null]);
});

test('a photo of a kind that the backend does not take is encoded anew', async () => {
  const media = storyMedia();
  await media.pick('image/heic');
  expect(media.getSnapshot().mediaBlob?.type).toBe('image/webp');
});

test('a resumed draft is shown from memory, and never over a newer choice', async () => {
  vi.stubGlobal('fetch', async () => new Response('film'));
  const media = storyMedia();
  await media.restoreMediaFromServerDraft({ id: 'draft', revision: 1 });
  expect(media.getSnapshot()).toMatchObject({ mediaUrl: [...held][0], mediaBlob: null });
  // This second call releases the first film's URL at once, then loses its turn to the pick, so
  // the one URL left is the image's.
  const late = media.restoreMediaFromServerDraft({ id: 'draft', revision: 1 });
  await Promise.all([media.pick('image/png'), late]);
  expect([media.getSnapshot().mediaType, held.size]).toEqual(['image', 1]);
});
