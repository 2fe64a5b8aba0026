import { withWriteTimeout } from '#core/data/writeTimeout.ts';

export type CvImage = Uint8Array | null;

const longestWaitMs = 15_000;

/**
 * The picture at `address`, cropped to fill that size, as a JPEG file: the PDF writer takes half a
 * second to unpack a PNG. Null after any failure, as a CV without a picture is still a CV.
 */
export async function loadCvImage(
  address: string | null | undefined,
  width: number,
  height: number,
): Promise<CvImage> {
  if (!address) return null;
  try {
    const file = await read(address);
    const image = file ? await decode(file) : await show(address);
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const surface = canvas.getContext('2d', { willReadFrequently: true })!;
    surface.fillStyle = 'white';
    surface.fillRect(0, 0, width, height);
    const scale = Math.max(width / image.width, height / image.height);
    const [wide, high] = [image.width * scale, image.height * scale];
    surface.drawImage(image, (width - wide) / 2, (height - high) / 2, wide, high);
    if ('close' in image) image.close();
    const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.9));
    return drawn && new Uint8Array(await drawn.arrayBuffer());
  } catch {
    return null;
  }
}

/** Null where the page's own policy refuses the call: a hosted page may show pictures from anywhere. */
async function read(address: string): Promise<Blob | null> {
  const signal = AbortSignal.timeout(longestWaitMs);
  const response = await fetch(address, { signal }).catch((error: unknown) => {
    if (signal.aborted || !address.startsWith('https:')) throw error;
    return null;
  });
  if (response && !response.ok) throw new Error(`CV_PICTURE_${response.status}`);
  return response && response.blob();
}

/**
 * Some hosts give their leave to draw a picture only to whoever asks for it. The copy that the browser
 * has kept since the profile showed the picture is without, so it is asked for under another address.
 */
const show = (address: string) =>
  withWriteTimeout(
    () => load(address).catch(() => load(`${address}${address.includes('?') ? '&' : '?'}cv`)),
    longestWaitMs,
  );

/** Not by `decode`: some engines refuse to decode what they can draw. */
const load = (src: string) =>
  new Promise<HTMLImageElement>((onload, onerror) => {
    const image = new Image();
    // Drawn without leave, it would make the canvas unreadable.
    image.crossOrigin = 'anonymous';
    Object.assign(image, { onload: () => onload(image), onerror, src });
  });

async function decode(file: Blob): Promise<ImageBitmap | HTMLImageElement> {
  try {
    return await createImageBitmap(file, { imageOrientation: 'from-image' });
  } catch {
    const image = Object.assign(new Image(), { src: URL.createObjectURL(file) });
    await image.decode().finally(() => URL.revokeObjectURL(image.src));
    return image;
  }
}
