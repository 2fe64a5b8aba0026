import { createLatest, type IsCurrent } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { stopTracks } from './capture.records.ts';

export interface CameraState {
  cameraStarting: boolean;
  /** A stream is attached and shows frames. */
  cameraReady: boolean;
  /** "unsupported", or why the last start failed. */
  cameraError: unknown;
  /** The camera has started on this device before. */
  permissionGranted: boolean;
}

const permissionKey = 'vesk_camera_permission_granted';
const waits = { beforeStart: 140, settle: 40, poll: 80, firstFrame: 3200, afterFailure: 120 };
const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

function wasGranted(): boolean {
  try {
    return localStorage.getItem(permissionKey) === '1';
  } catch {
    return false;
  }
}

function rememberGranted(): void {
  try {
    localStorage.setItem(permissionKey, '1');
  } catch {
    // A private window keeps nothing.
  }
}

/** The camera's live picture in a video element. The last start or stop wins. */
export function createCameraStream(videoRef: { current: HTMLVideoElement | null }) {
  const state = createSnapshot<CameraState>({
    cameraStarting: false,
    cameraReady: false,
    cameraError: null,
    permissionGranted: wasGranted(),
  });
  const starts = createLatest();
  let stream: MediaStream | null = null;

  function release(): void {
    stopTracks(stream);
    stream = null;
    const video = videoRef.current;
    if (!video?.srcObject) return;
    video.pause();
    video.srcObject = null;
    video.load();
  }

  /** Some cameras give a stream and never a frame. */
  async function showsFrames(isCurrent: IsCurrent): Promise<boolean> {
    const video = videoRef.current;
    if (!video) return false;
    Object.assign(video, { playsInline: true, autoplay: true, muted: true, srcObject: stream });
    await pause(waits.settle);
    // Not awaited: without a frame it never settles.
    if (isCurrent()) video.play().catch(() => {});
    for (let waited = 0; waited <= waits.firstFrame && isCurrent(); waited += waits.poll) {
      if (video.videoWidth > 0 && video.videoHeight > 0 && video.readyState >= 2) return true;
      await pause(waits.poll);
    }
    return false;
  }

  async function open(constraints: MediaStreamConstraints, isCurrent: IsCurrent): Promise<void> {
    const opened = await navigator.mediaDevices.getUserMedia(constraints);
    // Nobody else knows of this stream: left running, it would keep the camera's light on.
    if (!isCurrent()) return stopTracks(opened);
    stream = opened;
    if (!(await showsFrames(isCurrent))) throw new Error('Video stream not ready');
  }

  async function start(ladder: readonly MediaStreamConstraints[]): Promise<boolean> {
    if (!navigator.mediaDevices?.getUserMedia) {
      state.patch({ cameraError: 'unsupported' });
      toast.error('Fotocamera non supportata da questo browser', { id: 'camera' });
      return false;
    }
    if (state.getSnapshot().cameraStarting) return false;
    const isCurrent = starts.begin();
    state.patch({ cameraStarting: true, cameraReady: false, cameraError: null });
    release();
    await pause(waits.beforeStart);
    let failure: unknown;
    for (const constraints of ladder) {
      if (!isCurrent()) return false;
      try {
        await open(constraints, isCurrent);
        if (!isCurrent()) return false;
        rememberGranted();
        state.patch({ cameraStarting: false, cameraReady: true, permissionGranted: true });
        return true;
      } catch (error) {
        if (!isCurrent()) return false;
        failure = error;
        release();
        await pause(waits.afterFailure);
      }
    }
    if (!isCurrent()) return false;
    const cameraError = failure ?? new Error('Camera start failed');
    console.warn('Camera not available:', cameraError);
    state.patch({ cameraStarting: false, cameraError });
    toast.error('Impossibile avviare la fotocamera', { id: 'camera' });
    return false;
  }

  function stop(): void {
    starts.retire();
    release();
    // It would cover the controls of the next step.
    toast.dismiss('camera');
    state.patch({ cameraStarting: false, cameraReady: false });
  }

  const { subscribe, getSnapshot } = state;
  return Object.freeze({
    subscribe,
    getSnapshot,
    start,
    stop,
    stream: () => stream,
    dispose: stop,
  });
}
