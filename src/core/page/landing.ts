/**
 * Brings the place that an address names to the top, and keeps it there while the content around it
 * still loads: what grows above would push it off the screen. Whoever touches the page ends that, and
 * so does the returned function.
 */
export function landOn(place: HTMLElement, page: HTMLElement): () => void {
  const show = () => place.scrollIntoView({ block: 'start', behavior: 'instant' });
  show();
  if (typeof ResizeObserver === 'undefined') return () => {};
  const sizes = new ResizeObserver(show);
  sizes.observe(page);
  const listening = new AbortController();
  const leave = () => {
    sizes.disconnect();
    listening.abort();
  };
  for (const input of ['pointerdown', 'touchstart', 'wheel', 'keydown']) {
    addEventListener(input, leave, { signal: listening.signal, capture: true, passive: true });
  }
  return leave;
}
