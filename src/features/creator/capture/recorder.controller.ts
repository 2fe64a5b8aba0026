interface RecordingOptions {
  sliceMs: number;
  tickMs: number;
  limitMs: number;
  onTick(elapsedMs: number): void;
  /** However it ended: by `stop`, at the limit, or with its stream. */
  onEnd(chunks: Blob[], elapsedMs: number): void;
}

/** Starts a recorder and keeps its time. Throws when the recorder refuses to start. */
export function record(recorder: MediaRecorder, options: RecordingOptions) {
  const chunks: Blob[] = [];
  const startedAt = performance.now();
  const elapsed = () => performance.now() - startedAt;
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) chunks.push(data);
  };
  recorder.start(options.sliceMs);

  const ticker = setInterval(() => {
    options.onTick(Math.min(elapsed(), options.limitMs));
    if (elapsed() >= options.limitMs) stop();
  }, options.tickMs);
  recorder.onstop = () => {
    clearInterval(ticker);
    options.onEnd(chunks, elapsed());
  };

  function stop(): void {
    clearInterval(ticker);
    try {
      if (recorder.state !== 'inactive') recorder.stop();
    } catch {
      // It has stopped by itself.
    }
  }

  return {
    stop,
    /** Stops, and delivers nothing. */
    discard() {
      recorder.onstop = null;
      stop();
    },
  };
}
export type Recording = ReturnType<typeof record>;
