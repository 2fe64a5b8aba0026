const whenIdle = () => new Promise((start) => requestIdleCallback(start));

/** The browser puts a script away a moment after it ran. */
const puttingAwayMs = 2000;

/**
 * Runs what a first visit fetched until `shownAt` once more, in an empty frame: only what ran twice do
 * browsers put away compiled, and the second visit would compile everything again before Home is there.
 */
export async function keepCompiled(shownAt: number): Promise<void> {
  const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const fetched = resources.filter(
    ({ name, startTime, transferSize, encodedBodySize }) =>
      // What the browser had already is not sent again, though it may ask whether it still holds.
      name.endsWith('.js') && startTime < shownAt && transferSize > encodedBodySize,
  );
  if (!fetched.length) return;

  const frame = document.createElement('iframe');
  frame.hidden = true;
  document.body.append(frame);
  for (const { name } of fetched) {
    await whenIdle();
    const script = frame.contentDocument!.createElement('script');
    script.type = 'module';
    script.src = name;
    await new Promise((end) => {
      script.onload = end;
      script.onerror = end;
      frame.contentDocument!.body.append(script);
    });
  }
  setTimeout(() => frame.remove(), puttingAwayMs);
}
