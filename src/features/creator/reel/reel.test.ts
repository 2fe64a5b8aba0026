/*
 * Checks price reading, the preparation of a chosen video and the browser camera, with fake timers
 * in place of real waiting. Toasts and the reading of video metadata are mocked, and fakeCamera
 * stands in for the devices. The controllers are driven through their public methods and judged by
 * getSnapshot, by the callbacks they call and by what is still running.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { toast } from '#ui/overlays/toast.tsx';
import { fakeCamera } from '../capture/camera.fixtures.ts';
import { readVideoMetadata } from '../capture/videoMetadata.controller.ts';
import { lensBar, switchTarget } from './lenses.records.ts';
import { createReelCamera } from './reelCamera.controller.ts';
import { amountValue } from '#core/display/amounts.ts';
import { reelPrice } from './reelForm.records.ts';
import { createReelPreparation } from './reelPreparation.controller.ts';

// Vitest lifts these mocks above the imports, so the controllers below already receive them when
// they load.
vi.mock('#ui/overlays/toast.tsx', () => ({ toast: { error: vi.fn() } }));
vi.mock('../capture/videoMetadata.controller.ts');
vi.mock('#features/ephemeral/cover/captureReelCover.controller.ts');

beforeEach(() => {
  vi.useFakeTimers();
  // Wipes the recorded toast calls, on which the "not called" and exact-call checks rely.
  vi.clearAllMocks();
  Object.assign(URL, { createObjectURL: () => 'blob:reel', revokeObjectURL() {} });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// A dot before three digits separates thousands, while before one digit it marks decimals: '1.500'
// is 1500 but '12.5' is twelve and a half.
test.each([
  ['25 euro', '25€/h'],
  ['28.000,00', '28000€/h'],
  ['12,5', '12,50€/h'],
  ['12.5', '12,50€/h'],
  ['12,', '12€/h'],
  ['1.500', '1500€/h'],
  ['1.500,00', '1500€/h'],
  ['0', null],
  ['1,2,3', null],
])('a price typed as %s reads %s', (typed, label) => {
  // '12,5' passes amountValue, becomes the number 12.5 in reelPrice, then '12.50', and is shown as
  // '12,50€/h'.
  expect(reelPrice({ priceText: amountValue(typed), priceType: 'hourly' }).price_label).toBe(label);
});

describe('preparing a video', () => {
  const video = (name = 'a') => new File(['film'], name, { type: 'video/mp4' });
  // Answers one read only, so each prepared file needs its own call, queued beforehand in the
  // order of the reads.
  const lasting = (duration: number) =>
    vi.mocked(readVideoMetadata).mockResolvedValueOnce({ duration, width: 9, height: 16 });
  // Never resolves by itself; it rejects with the signal's reason once aborted. The code under
  // test must therefore pass a signal, or the test fails here.
  const neverRead = () =>
    vi
      .mocked(readVideoMetadata)
      .mockImplementationOnce(
        (_, { signal } = {}) =>
          new Promise((_, fail) => signal!.addEventListener('abort', () => fail(signal!.reason))),
      );

  test('a newer file ends the older without a word; 15.5 seconds are the most', async () => {
    const { prepareReelVideo, getSnapshot } = createReelPreparation(() => {});
    // The queue gives the endless read to 'old' and the 15.5 seconds to 'new'. Promise.all can
    // finish only if starting the second ends the first.
    neverRead();
    lasting(15.5);
    await Promise.all([prepareReelVideo(video('old')), prepareReelVideo(video('new'))]);
    expect(getSnapshot().video?.file.name).toBe('new');
    expect(toast.error).not.toHaveBeenCalled();
    // Just above the limit. The refusal shows a toast but leaves the earlier video in place.
    lasting(15.51);
    await prepareReelVideo(video('refused'));
    expect(toast.error).toHaveBeenCalledWith('Video troppo lungo. Massimo 15 secondi.');
    expect(getSnapshot()).toMatchObject({ stage: null, video: { file: { name: 'new' } } });
  });

  // Each row holds the foreground flag and the exact toast calls expected: time runs out in both
  // cases, but in the background nothing is said.
  test.each([
    [true, [['Preparazione video scaduta. Seleziona di nuovo il video.']]],
    [false, []],
  ])('after 8 seconds it has ended (foreground: %s)', async (foreground, toasts) => {
    const preparation = createReelPreparation(() => {});
    neverRead();
    void preparation.prepareReelVideo(video());
    preparation.setForeground(foreground);
    await vi.advanceTimersByTimeAsync(8000);
    expect(preparation.getSnapshot()).toEqual({ stage: null, video: null });
    expect(vi.mocked(toast.error).mock.calls).toEqual(toasts);
  });

  test('a film that cannot be chosen again has more time', async () => {
    const preparation = createReelPreparation(() => {});
    neverRead();
    // The second argument marks a film that cannot be picked again; after 60 seconds, far beyond
    // the usual 8, it is still at 'verify'.
    void preparation.prepareReelVideo(video(), true);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(preparation.getSnapshot().stage).toBe('verify');
  });

  test('a call in the middle does not cost what was filmed', async () => {
    const { setForeground, ...preparation } = createReelPreparation(() => {});
    neverRead();
    void preparation.prepareReelVideo(video('filmed'));
    setForeground(false);
    // Queued before the return to the foreground, because that return makes the controller read
    // the same file again. The first read would never have finished.
    lasting(5);
    setForeground(true);
    // Moves no time on, but lets the pending promises settle.
    await vi.advanceTimersByTimeAsync(0);
    expect(preparation.getSnapshot().video?.file.name).toBe('filmed');
  });
});

describe('the camera', () => {
  // Joins the fake's helpers, the two callback mocks and the real controller in one object, so
  // that a test can drive and inspect it in one place.
  function reelCamera(labels?: string[]) {
    const events = { onRecorded: vi.fn(), openSystemCapture: vi.fn() };
    return { ...fakeCamera({ labels }), ...events, ...createReelCamera(events) };
  }

  test.each([
    [
      ['Back Ultra Wide Camera', 'Front Camera', 'Back Telephoto Camera', 'Back Camera'],
      { main: 'Back Camera', lenses: ['0.5x', '1x', '2x'], other: undefined },
    ],
    [
      ['Fotocamera anteriore', 'Fotocamera posteriore'],
      { main: 'Fotocamera posteriore', lenses: [], other: 'Fotocamera anteriore' },
    ],
    [['FaceTime HD'], { main: 'FaceTime HD', lenses: [], other: undefined }],
  ])('opens on the main lens of %j', async (labels, expected) => {
    const camera = reelCamera(labels);
    await camera.openReelCamera();
    const { devices, selectedId, stream } = camera.getSnapshot();
    // The main lens is read from the track of the stream itself, not from selectedId, so it shows
    // which camera was really opened.
    expect({
      main: stream?.getVideoTracks()[0]?.getSettings().deviceId,
      lenses: lensBar(devices, selectedId).options.map(({ word }) => word),
      other: switchTarget(devices, selectedId)?.label,
    }).toEqual(expected);
    expect(camera.running.size).toBe(1);
  });

  test('closed while it opens, it keeps no stream', async () => {
    const camera = reelCamera();
    // Deliberately not awaited: the close has to come while the opening is still waiting for its
    // stream.
    const opening = camera.openReelCamera();
    camera.closeReelCamera();
    await opening;
    expect([camera.running.size, camera.getSnapshot().isOpen]).toEqual([0, false]);
  });

  test('stops by itself after 15 seconds and hands over the file', async () => {
    const camera = reelCamera();
    await camera.openReelCamera();
    camera.startReelRecording();
    // Whole seconds are rounded down, so shortly before the limit the counter reads 14; the next
    // 100 ms reach it.
    vi.advanceTimersByTime(14_900);
    expect(camera.getSnapshot()).toMatchObject({ isRecording: true, seconds: 14 });
    vi.advanceTimersByTime(100);
    expect(camera.onRecorded.mock.lastCall![0].name).toMatch(/^flash-reel-hd-\d+\.webm$/);
    expect([camera.running.size, camera.getSnapshot().isOpen]).toEqual([0, false]);
  });

  test('without a type to record in, the device’s own camera takes over', async () => {
    const camera = reelCamera();
    // With no supported type createRecorder throws, and startReelRecording closes the camera
    // before it calls openSystemCapture.
    MediaRecorder.isTypeSupported = () => false;
    await camera.openReelCamera();
    camera.startReelRecording();
    expect(camera.openSystemCapture).toHaveBeenCalledOnce();
    expect(camera.running.size).toBe(0);
  });
});
