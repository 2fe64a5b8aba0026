import { imageDimensionsFromData } from 'image-dimensions';

/** The same as clients take for a post. */
const maxPixels = 40_000_000;

/** Where nearly all pictures say it: looking for it copies what is looked through. */
const headBytes = 65_536;

/** A small file can hold a picture that fills the memory of everybody who looks at it. */
export function isHugePicture(bytes: Uint8Array): boolean {
  const { width, height } = imageDimensionsFromData(bytes.subarray(0, headBytes)) ??
    imageDimensionsFromData(bytes) ?? { width: 0, height: 0 };
  return width * height > maxPixels;
}
