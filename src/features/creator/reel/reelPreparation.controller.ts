import { createSnapshot } from '#core/data/snapshot.ts';
import { captureReelCover } from '#features/ephemeral/cover/captureReelCover.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { captureErrorText } from '../capture/nativeMedia.records.ts';
import { readVideoMetadata, unreadableVideo } from '../capture/videoMetadata.controller.ts';
import { type PreparationStage, reelLimits, type ReelVideo } from './reelVideo.records.ts';

export interface PreparationState {
  /** Null unless a video is being prepared. */
  stage: PreparationStage | null;
  video: ReelVideo | null;
}

/** Checks a video and takes its cover. One at a time: a newer one ends the older without a word. */
export function createReelPreparation(assertCurrent: () => void, first?: ReelVideo) {
  const state = createSnapshot<PreparationState>({ stage: null, video: null });
  let job: AbortController | null = null;
  let isAlive = true;
  let isForeground = true;
  /**
   * The phone's camera hands its video over before the page is back in the foreground, and a call may
   * come while one is examined. What was filmed here could not be chosen again.
   */
  let waiting: File | null = null;
  const films = new WeakSet<File>();

  function assertShown(): void {
    if (!isAlive) throw new Error('Native media request cancelled');
  }

  function report(error: unknown, fallback: string): void {
    if (isAlive) toast.error(captureErrorText(error, fallback));
  }

  function cancel(): void {
    job?.abort(new DOMException('Preparazione annullata.', 'AbortError'));
    job = null;
    waiting = null;
    state.patch({ stage: null });
  }

  function show(video: Omit<ReelVideo, 'previewUrl'> | null): void {
    const { video: last } = state.getSnapshot();
    state.patch({ video: video && { ...video, previewUrl: URL.createObjectURL(video.file) } });
    if (last) URL.revokeObjectURL(last.previewUrl);
  }

  if (first) show(first);

  function clear(): void {
    cancel();
    show(null);
  }

  async function examine(file: File, signal: AbortSignal) {
    assertCurrent();
    state.patch({ stage: 'verify' });
    const facts = await readVideoMetadata(file, { signal, assertCurrent });
    signal.throwIfAborted();
    if (facts.duration > reelLimits.seconds) {
      throw new Error('Video troppo lungo. Massimo 15 secondi.');
    }
    state.patch({ stage: 'optimize' });
    const cover = await captureReelCover(file, { signal, assertCurrent });
    signal.throwIfAborted();
    return { ...facts, file, cover, duration: Number(facts.duration.toFixed(2)) };
  }

  async function prepareReelVideo(file: File | null | undefined, isFilm = false): Promise<void> {
    cancel();
    if (!file || !isAlive) return;
    if (isFilm) films.add(file);
    if (!isForeground) {
      waiting = file;
      return;
    }
    if (!file.type.startsWith('video/')) return toast.error('Per favore, seleziona un file video.');
    if (file.size > reelLimits.bytes) return toast.error('Video troppo grande: massimo32MiB.');
    const mine = new AbortController();
    job = mine;
    waiting = file;
    const expire = () =>
      mine.abort(new Error('Preparazione video scaduta. Seleziona di nuovo il video.'));
    const { preparationMs, filmPreparationMs } = reelLimits;
    const timer = setTimeout(expire, films.has(file) ? filmPreparationMs : preparationMs);
    try {
      const video = await examine(file, mine.signal);
      // Only now: a file that is refused must not take the film before it away.
      if (job === mine) show(video);
    } catch (error) {
      if (job === mine) report(error, unreadableVideo);
    } finally {
      clearTimeout(timer);
      if (job === mine) cancel();
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    assertShown,
    report,
    prepareReelVideo,
    setForeground(foreground: boolean) {
      isForeground = foreground;
      // In the background this ends the examination and keeps the video for the return.
      if (waiting && !(foreground && job)) void prepareReelVideo(waiting);
    },
    clear,
    dispose() {
      isAlive = false;
      clear();
    },
  });
}
export type ReelPreparation = ReturnType<typeof createReelPreparation>;
