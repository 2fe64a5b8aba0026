export type CaptureMode = 'photo' | 'video';
export type Facing = 'user' | 'environment';
export type FlashMode = 'off' | 'auto' | 'on';
export type MediaType = 'image' | 'video';

export interface CapturedMedia {
  blob: Blob;
  /** An object URL, which whoever receives the record has to release. */
  url: string;
  mediaType: MediaType;
  durationSec?: number;
}

export interface NativeCaptureOutcome {
  status: 'success' | 'cancelled' | 'error' | 'empty';
}

const recorderTypes = [
  'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
  'video/mp4;codecs=avc1',
  'video/webm;codecs=vp8,opus',
  'video/webm;codecs=vp9,opus',
];

/** Empty when this browser records nothing that the backend takes. */
export const preferredRecorderMimeType = () =>
  recorderTypes.find((type) => globalThis.MediaRecorder?.isTypeSupported?.(type)) ?? '';

export const oppositeFacing = (facing: Facing): Facing =>
  facing === 'environment' ? 'user' : 'environment';

/** From the picture that we want down to any that the device gives. */
export function constraintLadder(facing: Facing, audio: boolean): MediaStreamConstraints[] {
  const facingMode = { ideal: facing };
  const size = { width: { ideal: 1920 }, height: { ideal: 1080 } };
  return [
    { facingMode, ...size, frameRate: { ideal: 30, max: 30 } },
    { facingMode },
    { facingMode: { ideal: oppositeFacing(facing) } },
    true,
  ].map((video) => ({ video, audio }));
}

export function stopTracks(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

const photoWidth = 1440;

/** The size of a photo, and the largest centred region of the camera's picture in its shape. */
export function photoCut(cameraWidth: number, cameraHeight: number, aspectRatio: string) {
  const photoHeight =
    aspectRatio === '9:16' ? 2560 : Math.round((photoWidth * cameraHeight) / cameraWidth);
  const shape = photoWidth / photoHeight;
  const isWider = cameraWidth / cameraHeight > shape;
  const width = isWider ? Math.round(cameraHeight * shape) : cameraWidth;
  const height = isWider ? cameraHeight : Math.round(cameraWidth / shape);
  const x = Math.round((cameraWidth - width) / 2);
  const y = Math.round((cameraHeight - height) / 2);
  return { photo: { width: photoWidth, height: photoHeight }, x, y, width, height };
}

export interface TouchPoint {
  x: number;
  y: number;
  time: number;
}

export function isFlipSwipe(from: TouchPoint, to: TouchPoint): boolean {
  const vertical = Math.abs(to.y - from.y);
  return vertical >= 72 && vertical > 1.25 * Math.abs(to.x - from.x) && to.time - from.time <= 650;
}
