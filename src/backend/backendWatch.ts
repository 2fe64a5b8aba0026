import { isDocumentVisible, sendWindowEvent } from '#core/page/windowEvents.ts';

const longestPause = 60_000;
const longestLook = 5000;
const betweenLooks = 1000;
let isLooking = false;
let pause = 0;
let lastFound = 0;

const after = (milliseconds: number) => new Promise((end) => setTimeout(end, milliseconds));

/**
 * Looks for a backend that left a read unanswered, and tells every screen as soon as it speaks again: a
 * browser may go on believing in a network that carries nothing. Where the backend answers all the time
 * and only one call hangs, that is repeated ever more rarely.
 */
export async function awaitBackend(address: string): Promise<void> {
  if (isLooking) return;
  isLooking = true;
  let isBack = Date.now() - lastFound > 2 * longestPause;
  await after(betweenLooks);
  while (!isDocumentVisible() || !(await isAnswering(address))) {
    isBack = true;
    await after(betweenLooks);
  }
  pause = isBack ? 0 : Math.min(2 * pause + betweenLooks, longestPause);
  // Whom a busy backend has turned away together must not all come back together.
  await after(pause * (0.5 + Math.random() / 2));
  lastFound = Date.now();
  isLooking = false;
  sendWindowEvent('vesk:backend-back');
}

/** Any answer will do, so none of it is looked at. */
async function isAnswering(address: string): Promise<boolean> {
  const { href } = new URL('/auth/v1/health', address);
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(), longestLook);
  try {
    await fetch(href, { mode: 'no-cors', cache: 'no-store', signal: silence.signal });
    return true;
  } catch {
    return false;
  } finally {
    clearTimeout(timer);
  }
}
