/** Whoever has waited for this long reads what is wrong. */
const longestMs = 10_000;

/** Settles once the page is gone, or still there after a while. */
let departure: Promise<void> = Promise.resolve();

function leave({ isTrusted }: Event): void {
  // A sign-out asks in the same way whether anything is unsaved.
  if (!isTrusted) return listen();
  departure = new Promise((settle) => {
    // One that the browser keeps for the way back comes back with its failures, and reads again.
    window.addEventListener('pagehide', () => settle(), { once: true });
    const stay = () => {
      settle();
      listen();
    };
    // No timer runs while the browser asks whether to leave.
    setTimeout(() => setTimeout(stay, longestMs));
  });
}

/** Once: some Firefoxes keep no page for the way back that still has this listener when it goes. */
const listen = () => globalThis.window?.addEventListener('beforeunload', leave, { once: true });
listen();
globalThis.window?.addEventListener('pageshow', listen);

/**
 * Firefox and Safari end what a page fetches as soon as the next one is asked for, and show the old one until
 * that arrives. Such a failure is told only if the page is still there a while later.
 */
export async function tellIfStaying(error: unknown): Promise<never> {
  await departure;
  throw error;
}
