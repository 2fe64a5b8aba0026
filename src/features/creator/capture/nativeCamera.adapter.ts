/*
 * Opens the shell's camera or gallery and turns what comes back into a file with its duration.
 * Photos are converted directly, while videos and gallery picks go through resolveNativeMedia,
 * which on iOS can first have a video encoded into a temporary copy. A caller may pass
 * assertCurrent; it runs again after the slow steps there, so the work ends by throwing once the
 * screen is gone.
 */
import { errorCode } from '#core/data/errors.ts';
import { isNativePlatform, nativePlatform } from '#core/native/platform.ts';
import { shellPlugin } from '#core/native/shellPlugin.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { filesByUri, toNativeMediaFile } from './nativeFile.adapter.ts';
import {
  isEphemeralFileUrl,
  isVideoResult,
  type NativeMediaFile,
  nativeMediaKinds,
  type NativeMediaResult,
} from './nativeMedia.records.ts';

/**
 * Each value is unknown because the shell's reply is checked at run time before anything relies on
 * it.
 */
type PreparedVideo = Partial<
  Record<'preparedEphemeralVideo' | 'uri' | 'format' | 'durationSec', unknown>
>;

interface CameraPlugin {
  checkPermissions(): Promise<{ camera: string; photos: string }>;
  takePhoto(options: object): Promise<NativeMediaResult>;
  recordVideo(options: object): Promise<NativeMediaResult>;
  chooseFromGallery(options: object): Promise<{ results?: NativeMediaResult[] }>;
  prepareEphemeralVideo(video: { uri: string }): Promise<PreparedVideo | undefined>;
}

const camera = shellPlugin<CameraPlugin>('Camera', {
  checkPermissions: true,
  takePhoto: true,
  recordVideo: true,
  chooseFromGallery: true,
  prepareEphemeralVideo: true,
});

interface Cancellable {
  /** The shell wants the camera closed. True: the screen that opened it is given up. */
  onCancel?(): unknown;
}

interface Finishing {
  /** On iOS the shell then encodes a video anew, into what the backend takes. */
  prepareForEphemeralUpload?: boolean;
  /** Throws once the screen that asked is gone. */
  assertCurrent?(): void;
}

export const isNativeApp = isNativePlatform;

/**
 * A browser has no shell to ask, so the answer there is a plain yes; it asks for itself when a
 * camera is opened.
 */
export const checkCameraPermissions = async () =>
  isNativeApp() ? camera.checkPermissions() : { camera: 'granted', photos: 'granted' };

async function withNativeCameraCancel<T>(
  open: (options: { quillorantCancellationId?: string }) => Promise<T>,
  onCancel: Cancellable['onCancel'],
): Promise<T> {
  // Without a handler, or off iOS, the camera opens with no id and nothing listens.
  if (!onCancel || nativePlatform() !== 'ios') return open({});
  const id = crypto.randomUUID();
  const stop = onWindowEvent('quillorantNativeCameraCancel', (request) => {
    // The event is shared by the whole window, and the id keeps one capture from answering for
    // another.
    if (request?.id !== id) return;
    try {
      const answer = onCancel();
      // The answer is written while the event is being handled, so only a plain true counts. A
      // promise leaves it false, and the next line keeps its rejection from going unhandled.
      request.retired = answer === true;
      Promise.resolve(answer).catch(() => {});
    } catch {
      request.retired = false;
    }
  });
  try {
    return await open({ quillorantCancellationId: id });
  } finally {
    stop();
  }
}

/**
 * Whatever cannot be confirmed comes back as null instead of an error. A copy with a bad duration
 * is thus still named, and the caller can delete it.
 */
async function prepareVideo({ uri }: NativeMediaResult) {
  const unavailable = new Error('Preparazione video non disponibile in questa versione dell’app.');
  if (typeof uri !== 'string') throw unavailable;
  const reply = await camera.prepareEphemeralVideo({ uri }).catch((error: unknown) => {
    throw errorCode(error) === 'UNIMPLEMENTED' ? unavailable : error;
  });
  const { preparedEphemeralVideo, uri: copy, format, durationSec } = reply ?? {};
  const isSound =
    format === 'mov' && typeof durationSec === 'number' && durationSec > 0 && durationSec <= 15.5;
  // Only a number above 0 and up to 15.5 counts, and only for a mov: 15.5 is kept, while 15.6 or
  // the text '12' gives null.
  return {
    copy: preparedEphemeralVideo === true && isEphemeralFileUrl(copy) ? copy : null,
    duration: isSound ? durationSec : null,
  };
}

async function resolveNativeMedia(
  given: NativeMediaResult,
  prefix: string,
  { prepareForEphemeralUpload, assertCurrent }: Finishing,
): Promise<NativeMediaFile> {
  // The screen may go while the file is being read, hence the check after it. A missing or
  // unreadable duration becomes 0.
  async function finish(result: NativeMediaResult): Promise<NativeMediaFile> {
    const file = await toNativeMediaFile(result, prefix, assertCurrent);
    assertCurrent?.();
    return { file, durationSec: Number(result.metadata?.duration) || 0, result };
  }

  assertCurrent?.();
  if (!prepareForEphemeralUpload || nativePlatform() !== 'ios' || !isVideoResult(given)) {
    return finish(given);
  }
  const { copy, duration } = await prepareVideo(given);
  try {
    assertCurrent?.();
    if (!copy || !duration) throw new Error('Preparazione video non confermata.');
    const metadata = { format: 'mov', duration };
    // The await matters: a bare return would run the finally block at once and delete the copy
    // while it is still being read.
    return await finish({ type: nativeMediaKinds.video, uri: copy, format: 'mov', metadata });
  } finally {
    if (copy) {
      // The copy goes whether the reading worked or not, and a failed deletion does not spoil a
      // good result. The check after it can still throw, which then replaces the file as the
      // outcome.
      await filesByUri.deleteFile({ path: copy }).catch(() => {});
      assertCurrent?.();
    }
  }
}

/**
 * Shared by the camera and the gallery, so that a photo is asked for in the same way from both.
 */
const photoOptions = { quality: 92, correctOrientation: true, editable: 'no' };

export async function captureNativePhoto({ onCancel }: Cancellable = {}): Promise<NativeMediaFile> {
  const options = {
    ...photoOptions,
    presentationStyle: 'fullscreen',
    saveToGallery: false,
    includeMetadata: true,
  };
  const result = await withNativeCameraCancel(
    (cancellation) => camera.takePhoto({ ...options, ...cancellation }),
    onCancel,
  );
  return { file: await toNativeMediaFile(result, 'quillorant-photo'), durationSec: 0, result };
}

export async function recordNativeVideo(how: Cancellable & Finishing = {}) {
  how.assertCurrent?.();
  const options = { saveToGallery: false, isPersistent: false, includeMetadata: true };
  const result = await withNativeCameraCancel(
    (cancellation) => camera.recordVideo({ ...options, ...cancellation }),
    how.onCancel,
  );
  return resolveNativeMedia(result, 'quillorant-video', how);
}

/** Null when nothing was chosen. */
export async function pickNativeMedia(
  kind: keyof typeof nativeMediaKinds = 'all',
  how: Finishing = {},
) {
  how.assertCurrent?.();
  // Spreading false adds nothing, so the photo options go along only when photos alone are asked
  // for.
  const { results } = await camera.chooseFromGallery({
    mediaType: nativeMediaKinds[kind],
    allowMultipleSelection: false,
    includeMetadata: true,
    presentationStyle: 'fullscreen',
    ...(kind === 'photo' && photoOptions),
  });
  // With multiple selection off, the first entry is the whole choice; a missing list and an empty
  // one are treated alike.
  return results?.[0] ? resolveNativeMedia(results[0], 'quillorant-gallery', how) : null;
}
