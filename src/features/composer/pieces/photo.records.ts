export const postImageLimits = Object.freeze({
  count: 8,
  bytes: 10 * 1024 * 1024,
  pixels: 40_000_000,
  outputWidth: 2048,
});

export const postImageTypes = ['image/jpeg', 'image/png', 'image/webp'];

/** `x` and `y` run from 0 to 1 across the margin that the crop leaves; zoom 1 is the largest crop. */
export interface CropSelection {
  x: number;
  y: number;
  zoom: number;
}

export const centredCrop: CropSelection = Object.freeze({ x: 0.5, y: 0.5, zoom: 1 });

interface Size {
  width: number;
  height: number;
}

/** Its message is shown to the author as it is. */
export const composerError = (message: string) => new Error(message);

export const isPostPhoto = (file: unknown): file is Blob =>
  file instanceof Blob &&
  postImageTypes.includes(file.type) &&
  file.size > 0 &&
  file.size <= postImageLimits.bytes;

export function checkPostPhoto<F extends Blob>(file: F): F {
  if (!isPostPhoto(file)) throw composerError('Usa foto JPEG, PNG o WebP fino a 10 MiB.');
  return file;
}

const clamp = (value: number) => Math.min(1, Math.max(0, value));

/** The 4:3 part of the photo, in its own pixels. */
export function computeCropRect(width: number, height: number, { x, y, zoom }: CropSelection) {
  const isFinite = [width, height, x, y].every(Number.isFinite);
  if (!isFinite || width <= 0 || height <= 0 || !(zoom >= 1 && zoom <= 3)) {
    throw composerError('Inquadratura non valida.');
  }
  const cropWidth = Math.min(width, (height * 4) / 3) / zoom;
  const cropHeight = (cropWidth * 3) / 4;
  return {
    x: (width - cropWidth) * clamp(x),
    y: (height - cropHeight) * clamp(y),
    width: cropWidth,
    height: cropHeight,
  };
}

/** The selection after the photo has followed a pointer across a stage of this width. */
export function dragCrop(
  photo: Size,
  start: CropSelection,
  moved: { x: number; y: number },
  stageWidth: number,
): CropSelection {
  const crop = computeCropRect(photo.width, photo.height, start);
  const scale = stageWidth / crop.width;
  return {
    x: clamp(start.x - moved.x / (Math.max(1, photo.width - crop.width) * scale)),
    y: clamp(start.y - moved.y / (Math.max(1, photo.height - crop.height) * scale)),
    zoom: start.zoom,
  };
}

/** Exactly 4:3 in whole pixels, and never enlarged. */
export function outputSize(cropWidth: number): Size {
  const width = Math.max(4, Math.floor(Math.min(postImageLimits.outputWidth, cropWidth) / 4) * 4);
  return { width, height: (width * 3) / 4 };
}

export const preparedName = (name: string) =>
  `${name.replace(/\.[^.]*$/, '').slice(0, 100)}-post.jpg`;
