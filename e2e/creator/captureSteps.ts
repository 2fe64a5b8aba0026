import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, type Page } from '../harness/index.ts';

export const withCamera = { permissions: ['camera', 'microphone'] };

const demoFile = (name: string) =>
  readFileSync(join(import.meta.dirname, '../../local-backend/seed/stories', name));
const video = (buffer: Buffer) => ({ name: 'video.mp4', mimeType: 'video/mp4', buffer });

export const shortVideo = video(demoFile('media/pizza.mp4'));
export const longVideo = video(demoFile('tooLong.mp4'));
export const textAsVideo = video(Buffer.from('Lista della spesa: chiodi, colla, carta vetrata'));

export async function choose(page: Page, button: string, file: typeof shortVideo): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button, exact: true }).click();
  await (await chooser).setFiles(file);
}

/** From now on the returned function counts the tracks of camera and microphone that still run. */
export async function watchCameras(page: Page) {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = [];
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
    const liveTracks = () => tracks.filter(({ readyState }) => readyState === 'live').length;
    Object.assign(window, { liveTracks, recordedSlices: 0 });
    const { start } = MediaRecorder.prototype;
    let slices = 0;
    MediaRecorder.prototype.start = function (sliceMs) {
      this.addEventListener('dataavailable', ({ data }) => {
        if (data.size > 0) Object.assign(window, { recordedSlices: (slices += 1) });
      });
      start.call(this, sliceMs);
    };
  });
  return () => page.evaluate<number>('liveTracks()');
}

/** Needs `watchCameras`. On a busy machine the encoder's first frames come seconds after the start. */
export const waitForFootage = (page: Page) =>
  expect.poll(() => page.evaluate<number>('recordedSlices')).toBeGreaterThan(1);

/** On a busy machine the fifteen seconds may be over before, and the button gone. */
export const stopFilming = (page: Page, name: string) =>
  page
    .getByRole('button', { name, exact: true })
    .evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click());

/** As a browser that records no MP4. Its WebM names no length. */
export const recordOnlyWebm = (page: Page) =>
  page.addInitScript(() => {
    MediaRecorder.isTypeSupported = (type) => type.startsWith('video/webm');
  });
