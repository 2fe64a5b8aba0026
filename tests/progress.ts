const halfMinute = 30_000;

/** Says every half minute how far a long run is. */
export function createProgress(total: () => number) {
  let [done, failed] = [0, 0];
  const timer = setInterval(() => {
    console.log(`  ${done} of ${total()} done, ${failed} failed`);
  }, halfMinute);
  timer.unref();
  return {
    add(isFailure: boolean) {
      done++;
      if (isFailure) failed++;
    },
    end: () => clearInterval(timer),
  };
}
