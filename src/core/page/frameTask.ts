/** Runs `task` in the next animation frame, once however often it was asked for. */
export function createFrameTask(
  task: () => void,
  requestFrame: (run: () => void) => number = requestAnimationFrame,
  cancelFrame: (frame: number) => void = cancelAnimationFrame,
) {
  let frame: number | null = null;
  const cancel = () => {
    if (frame !== null) cancelFrame(frame);
    frame = null;
  };
  return Object.freeze({
    schedule() {
      frame ??= requestFrame(() => {
        frame = null;
        task();
      });
    },
    cancel,
    /** Runs a waiting task now instead of in the next frame. */
    flush() {
      if (frame === null) return;
      cancel();
      task();
    },
  });
}
