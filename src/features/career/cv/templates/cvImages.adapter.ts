export type CvImage = Uint8Array | null;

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
    const response = await fetch(address, { signal: AbortSignal.timeout(15_000) });
    if (!response.ok) return null;
    const image = await decode(await response.blob());
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const surface = canvas.getContext('2d', { willReadFrequently: true })!;
    surface.fillStyle = 'white';
    surface.fillRect(0, 0, width, height);
    const scale = Math.max(width / image.width, height / image.height);
    const [wide, high] = [image.width * scale, image.height * scale];
    surface.drawImage(image, (width - wide) / 2, (height - high) / 2, wide, high);
    if ('close' in image) image.close();
    const file = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.9));
    return file && new Uint8Array(await file.arrayBuffer());
  } catch {
    return null;
  }
}

async function decode(file: Blob): Promise<ImageBitmap | HTMLImageElement> {
  try {
    return await createImageBitmap(file, { imageOrientation: 'from-image' });
  } catch {
    const image = Object.assign(new Image(), { src: URL.createObjectURL(file) });
    await image.decode().finally(() => URL.revokeObjectURL(image.src));
    return image;
  }
}
