import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { storyMusicClipSeconds } from '#features/ephemeral/presentation/storyMusic.records.ts';
import { gainOf, isSilent } from './storyAudio.records.ts';

export interface ClipOptions {
  url: string;
  start: number;
  /** A preview plays once, at the plain volume; the editor's music loops, on a curved one. */
  kind: 'preview' | 'loop';
  /** From 0 to 1 through the clip. */
  onProgress(progress: number): void;
  onEnd(): void;
}

const resumeDelayMs = 120;

/** iPhones ignore an element's volume; a gain node they obey. */
function connectGain(element: HTMLAudioElement) {
  try {
    const context = new AudioContext();
    const node = context.createGain();
    node.gain.value = 0;
    context.createMediaElementSource(element).connect(node).connect(context.destination);
    return { context, gain: node.gain };
  } catch {
    return null;
  }
}

/** Plays fifteen seconds of a track until it is disposed of, and rests while the page is away. */
export function playClip({ url, start, kind, onProgress, onEnd }: ClipOptions) {
  const element = Object.assign(document.createElement('audio'), {
    crossOrigin: 'anonymous',
    preload: 'auto',
    src: url,
    currentTime: start,
  });
  // In the page, so that whatever silences the page finds it.
  document.body.append(element);
  const graph = kind === 'loop' ? connectGain(element) : null;
  const listening = new AbortController();
  const { signal } = listening;
  let resumeTimer: ReturnType<typeof setTimeout> | undefined;

  function play(): Promise<void> {
    if (!isDocumentVisible()) return Promise.resolve();
    graph?.context.resume().catch(() => {});
    return element.play();
  }
  function pause(): void {
    clearTimeout(resumeTimer);
    element.pause();
  }
  function resume(): void {
    clearTimeout(resumeTimer);
    resumeTimer = setTimeout(() => play().catch(() => {}), resumeDelayMs);
  }
  function follow(): void {
    if (!isDocumentVisible()) return pause();
    const progress = (element.currentTime - start) / storyMusicClipSeconds;
    if (progress < 1 && !element.ended) return onProgress(Math.max(0, progress));
    if (kind === 'preview') return onEnd();
    element.currentTime = start;
    play().catch(() => {});
  }

  const on = (target: EventTarget, names: string[], listener: () => void) => {
    for (const name of names) target.addEventListener(name, listener, { signal });
  };
  on(element, ['timeupdate', 'ended'], follow);
  on(window, ['blur', 'pagehide'], pause);
  on(window, ['focus', 'pageshow'], resume);
  on(document, ['freeze'], pause);
  on(document, ['visibilitychange', 'resume'], () => (isDocumentVisible() ? resume() : pause()));
  play().catch(() => signal.aborted || onEnd());

  return Object.freeze({
    pause,
    resume,
    setVolume(volume: number) {
      element.muted = isSilent(volume);
      if (graph) graph.gain.setTargetAtTime(gainOf(volume), graph.context.currentTime, 0.015);
      else element.volume = kind === 'loop' ? gainOf(volume) : volume;
    },
    dispose() {
      listening.abort();
      pause();
      element.remove();
      graph?.context.close().catch(() => {});
    },
  });
}
