import { isPageSeen, onWindowEvent } from './windowEvents.ts';

const reducedMotion = () => globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

export const prefersReducedMotion = () => reducedMotion()?.matches ?? false;

/** Whether somebody would see a movement and has not asked for stillness. */
export function isMotionWelcome(): boolean {
  return isPageSeen() && !prefersReducedMotion();
}

/** Ends a running movement as soon as it is no longer welcome; the returned function stops asking. */
export function endWithMotion(end: () => void): () => void {
  const media = reducedMotion();
  const check = () => {
    if (!isMotionWelcome()) end();
  };
  const leave = onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
    if (!isActive) end();
  });
  document.addEventListener('visibilitychange', check);
  media?.addEventListener('change', check);
  return () => {
    leave();
    document.removeEventListener('visibilitychange', check);
    media?.removeEventListener('change', check);
  };
}

/** Resolves once the page was drawn as it is now, or soon if it is hidden and never drawn. */
export function afterPaint(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, 100);
  });
}
