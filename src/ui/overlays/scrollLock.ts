import { useEffect } from 'react';

let locks = 0;
let restore = () => {};

/** Sets single properties, because others write to the same `style` meanwhile. */
function override(element: HTMLElement | null, values: Record<string, string>): () => void {
  if (!element) return () => {};
  const before = Object.keys(values).map((name) => [name, element.style.getPropertyValue(name)]);
  for (const [name, value] of Object.entries(values)) element.style.setProperty(name, value);
  return () => {
    for (const [name, value] of before) element.style.setProperty(name!, value!);
  };
}

function holdPage(): () => void {
  const top = window.scrollY;
  const still = { overflow: 'hidden' };
  const releases = [
    override(document.documentElement, still),
    override(document.getElementById('quillorant-content'), still),
    override(document.body, { ...still, position: 'fixed', top: `${-top}px`, width: '100%' }),
  ];
  return () => {
    for (const release of releases) release();
    if (top > 0) window.scrollTo(0, top);
  };
}

/**
 * Holds the page still until the returned function is called. Layers nest, so the page moves again
 * only when the last of them let go. Dialogs and sheets of this kit need no lock of their own.
 */
export function lockPageScroll(): () => void {
  if (locks++ === 0) restore = holdPage();
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    if (--locks === 0) restore();
  };
}

export function useScrollLock(active: boolean): void {
  useEffect(() => (active ? lockPageScroll() : undefined), [active]);
}
