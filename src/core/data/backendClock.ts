let aheadMs = 0;
/** When the page's own clock stood at 0, by the backend's. */
let pageBegan = -Infinity;
let compared: number | undefined;

/** When a token ends, by this device's clock as it was when the token came, and by the backend's. */
export function compareClocks(own: number, backend: number): void {
  // Told again whenever a tab comes to the front: the device may have put its clock right since.
  if (backend === compared) return;
  compared = backend;
  const ahead = own - backend;
  // What a reply needs to arrive is no difference.
  aheadMs = Math.abs(ahead) < 30_000 ? 0 : ahead;
  pageBegan = Date.now() - aheadMs - performance.now();
}

/**
 * For whatever is compared with a time that the backend wrote. The page's own clock cannot be set back, but
 * may stop while the device sleeps.
 */
export const backendNow = (): number =>
  Math.max(Date.now() - aheadMs, pageBegan + performance.now());
