const side = 78;
const maxPixels = 65_536;

export interface TabAvatarCapture {
  /** The picture is decoded, has failed, or does not exist: there is nothing to wait for. */
  ready: boolean;
  pixels: string;
  image: HTMLImageElement | null;
  src: string;
}

const empty = (ready: boolean): TabAvatarCapture => ({ ready, pixels: '', image: null, src: '' });

/** Copies the portrait that the page already shows, so that the shell needs no address of its own. */
export function captureTabAvatar(
  container: Element,
  previous: TabAvatarCapture | null,
): TabAvatarCapture {
  const avatar = container.querySelector('[data-identity-media-ready]');
  if (avatar?.getAttribute('data-identity-media-ready') !== 'true') {
    return empty(avatar?.getAttribute('data-presentation-media-error') === 'true');
  }
  const image = avatar instanceof HTMLImageElement ? avatar : avatar.querySelector('img');
  if (!image) return empty(true);
  if (!image.complete || image.naturalWidth === 0) return empty(false);
  if (previous?.image === image && previous.src === image.src) return previous;
  return { ready: true, pixels: drawSquare(image), image, src: image.src };
}

/**
 * Base64 text of the picture as its circle shows it: a logo whole, on white, of a portrait the largest
 * centred square. Empty when it cannot be read or is too big.
 */
function drawSquare(image: HTMLImageElement): string {
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const { naturalWidth, naturalHeight } = image;
  const isWhole = getComputedStyle(image).objectFit === 'contain';
  const fitted = (isWhole ? Math.max : Math.min)(naturalWidth, naturalHeight);
  const width = (side * naturalWidth) / fitted;
  const height = (side * naturalHeight) / fitted;
  try {
    const context = canvas.getContext('2d');
    if (!context) return '';
    context.fillStyle = 'white';
    if (isWhole) context.fillRect(0, 0, side, side);
    context.drawImage(image, (side - width) / 2, (side - height) / 2, width, height);
    const pixels = canvas.toDataURL('image/png').split(',')[1] ?? '';
    return pixels.length <= maxPixels ? pixels : '';
  } catch {
    return '';
  }
}
