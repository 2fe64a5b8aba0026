/** Loads and decodes a picture off screen. False when it fails, takes too long or is aborted. */
export function loadImage(url: string, withinMs: number, signal: AbortSignal): Promise<boolean> {
  if (signal.aborted) return Promise.resolve(false);
  const image = new Image();
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const giveUp = () => {
    image.removeAttribute('src');
    resolve(false);
  };
  const timer = setTimeout(giveUp, withinMs);
  signal.addEventListener('abort', giveUp);
  image.decoding = 'async';
  image.src = url;
  image.decode().then(() => resolve(true), giveUp);
  return promise.finally(() => {
    clearTimeout(timer);
    signal.removeEventListener('abort', giveUp);
  });
}
