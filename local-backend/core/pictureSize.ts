import { imageDimensionsFromData } from 'image-dimensions';

/** The same as clients take for a post. */
const maxPixels = 40_000_000;

/** A small file can hold a picture that fills the memory of everybody who looks at it. */
export function isHugePicture(bytes: Uint8Array): boolean {
  const { width, height } = imageDimensionsFromData(bytes) ?? { width: 0, height: 0 };
  return width * height > maxPixels;
}
