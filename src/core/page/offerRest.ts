/**
 * For a text inside a box that cuts it: shows the hidden button after the box while something is cut, at
 * once, or the page would move, and again when the text grows with its font or its column.
 */
export function offerRest(text: HTMLElement | null) {
  if (!text) return;
  const box = text.parentElement!;
  const measure = () => {
    // A parked page has no layout. Without its buttons it would come back shorter, and then jump.
    if (!text.offsetHeight) return;
    box.nextElementSibling?.toggleAttribute('hidden', text.offsetHeight <= box.clientHeight + 1);
  };
  measure();
  if (typeof ResizeObserver === 'undefined') return;
  const observer = new ResizeObserver(measure);
  observer.observe(text);
  return () => observer.disconnect();
}
