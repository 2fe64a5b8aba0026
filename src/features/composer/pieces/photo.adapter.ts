/*
 * Decodes a picked image blob into a drawable source, shrinks it to a lighter copy, and encodes
 * the framed part as a new JPEG file. A decoded photo travels with its size and its own dispose
 * function, and whoever receives it has to call that function when finished. Cropping goes through
 * one drawing function, which scales the chosen rectangle onto whatever size is asked for. The
 * abort signal is read again after the long awaits, so a cancelled selection ends in an error
 * instead of a late result.
 */
import {
  checkPostPhoto,
  composerError,
  computeCropRect,
  type CropSelection,
  isPostPhoto,
  outputSize,
  postImageLimits,
  preparedName,
} from './photo.records.ts';

export interface DecodedPhoto {
  source: CanvasImageSource;
  /** Upright, whatever orientation the file stores. */
  width: number;
  height: number;
  dispose(): void;
}

const cancelled = () => composerError('Selezione annullata.');
const notPrepared = () => composerError('Impossibile preparare la foto.');

function throwIfSelectionAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw cancelled();
}

async function decodeBitmap(file: Blob, signal?: AbortSignal): Promise<DecodedPhoto | null> {
  // Null is no failure here: it sends decodePostPhoto on to the image element.
  if (typeof createImageBitmap !== 'function') return null;
  try {
    const source = await createImageBitmap(file, { imageOrientation: 'from-image' });
    return { source, width: source.width, height: source.height, dispose: () => source.close() };
  } catch (error) {
    // A cancelled selection must not fall through to the second decoder. Other failures, apart
    // from an AbortError, return null so that the element gets a try.
    throwIfSelectionAborted(signal);
    if (error instanceof DOMException && error.name === 'AbortError') throw error;
    return null;
  }
}

async function decodeElement(file: Blob, signal?: AbortSignal): Promise<DecodedPhoto> {
  const source = new Image();
  const dispose = () => source.removeAttribute('src');
  const address = URL.createObjectURL(file);
  const loaded = Promise.withResolvers<unknown>();
  // Rejecting ends the wait at once; the catch below then drops the image's src.
  const abort = () => loaded.reject(cancelled());
  source.onload = loaded.resolve;
  source.onerror = () => loaded.reject(composerError('Foto non leggibile.'));
  signal?.addEventListener('abort', abort);
  source.src = address;
  try {
    await loaded.promise;
    return { source, width: source.naturalWidth, height: source.naturalHeight, dispose };
  } catch (error) {
    dispose();
    throw error;
  } finally {
    signal?.removeEventListener('abort', abort);
    // Runs after success too: the image has loaded by then and no longer needs the address.
    URL.revokeObjectURL(address);
  }
}

export async function decodePostPhoto(file: Blob, signal?: AbortSignal): Promise<DecodedPhoto> {
  checkPostPhoto(file);
  throwIfSelectionAborted(signal);
  const photo = (await decodeBitmap(file, signal)) ?? (await decodeElement(file, signal));
  const pixels = photo.width * photo.height;
  // The limit is inclusive, so 8000 × 5000 passes. A refused photo, or one whose selection was
  // cancelled during decoding, is disposed of here because no caller will receive it.
  if (!signal?.aborted && pixels > 0 && pixels <= postImageLimits.pixels) return photo;
  photo.dispose();
  throwIfSelectionAborted(signal);
  throw composerError(
    'Questa foto è troppo grande o non leggibile. Scegli una foto fino a 40 megapixel.',
  );
}

const previewPixels = 2_000_000;

/** What the preview is drawn from: scaling the whole photo at every move of a finger drops frames. */
export function reducePhoto(photo: DecodedPhoto): DecodedPhoto {
  // The square root spreads the reduction over both sides: 4000 × 3000 gives about 0.408, hence
  // 1633 × 1225. Smaller photos give a scale above 1, which is capped so they keep their size.
  const scale = Math.sqrt(previewPixels / (photo.width * photo.height));
  const source = document.createElement('canvas');
  source.width = Math.max(1, Math.round(photo.width * Math.min(1, scale)));
  source.height = Math.max(1, Math.round(photo.height * Math.min(1, scale)));
  const { width, height } = source;
  const context = source.getContext('2d');
  if (!context) throw notPrepared();
  context.imageSmoothingQuality = 'medium';
  // The pixels are copied, so the result has its own dispose; the photo passed in is left for its
  // owner to release.
  context.drawImage(photo.source, 0, 0, width, height);
  // Safari counts the memory of a canvas until it is emptied.
  return { source, width, height, dispose: () => void (source.width = 0) };
}

export function drawCroppedImage(
  context: CanvasRenderingContext2D,
  photo: DecodedPhoto,
  selection: CropSelection,
  width: number,
  height: number,
) {
  // Throws on an invalid selection before anything is painted.
  const crop = computeCropRect(photo.width, photo.height, selection);
  // A JPEG has no transparency: what shows through would turn black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.drawImage(photo.source, crop.x, crop.y, crop.width, crop.height, 0, 0, width, height);
  return crop;
}

/** The framed part as a new JPEG. Nothing else of the picked file, such as its location, goes along. */
export async function preparePostPhoto(
  photo: DecodedPhoto,
  selection: CropSelection,
  options: { signal?: AbortSignal; assertCurrent?: () => void; name?: string } = {},
): Promise<File> {
  const { signal, assertCurrent, name = 'foto' } = options;
  throwIfSelectionAborted(signal);
  assertCurrent?.();
  // The crop's width is enough, since the output is exactly 4:3: a crop 2000 wide becomes 2000 ×
  // 1500.
  const { width, height } = outputSize(computeCropRect(photo.width, photo.height, selection).width);
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { alpha: false });
  if (!context) throw notPrepared();
  context.imageSmoothingQuality = 'high';
  drawCroppedImage(context, photo, selection, width, height);
  const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.92));
  // Emptied before the checks below, so that their errors leave no full canvas behind.
  canvas.width = 0;
  if (!jpeg) throw notPrepared();
  throwIfSelectionAborted(signal);
  assertCurrent?.();
  // toBlob may answer with a PNG where it cannot encode the requested type, and a new JPEG can
  // still exceed the byte limit.
  if (jpeg.type !== 'image/jpeg' || !isPostPhoto(jpeg)) {
    throw composerError('La foto preparata supera il limite consentito.');
  }
  return new File([jpeg], preparedName(name), { type: 'image/jpeg' });
}
