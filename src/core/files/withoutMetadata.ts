import { type Bytes, isAt } from './bytes.ts';
import { cleanJpeg, cleanPng, cleanWebp } from './pictures.ts';
import { cleanOgg } from './ogg.ts';
import {
  cleanAiff,
  cleanCaf,
  cleanFilm,
  cleanFlac,
  cleanMp3,
  cleanPdf,
  cleanWave,
  cleanWebm,
} from './recordings.ts';

type Cleaner = (bytes: Bytes) => Bytes;

/** By how such a file begins; some say their kind only after a length. */
const cleaners: readonly (readonly [string, number, Cleaner])[] = [
  ['\xff\xd8\xff', 0, cleanJpeg],
  ['\x89PNG\r\n\x1a\n', 0, cleanPng],
  ['WEBP', 8, cleanWebp],
  ['WAVE', 8, cleanWave],
  ['AIFF', 8, cleanAiff],
  ['AIFC', 8, cleanAiff],
  ['caff', 0, cleanCaf],
  ['fLaC', 0, cleanFlac],
  ['OggS', 0, cleanOgg],
  ['ftyp', 4, cleanFilm],
  ['\x1a\x45\xdf\xa3', 0, cleanWebm],
  ['ID3', 0, cleanMp3],
  ['%PDF-', 0, cleanPdf],
];

/**
 * The same file without what cameras and phones write into it: where and when it was taken, with which
 * device, by whom. It looks and sounds as before. The same bytes always give the same ones.
 */
export function withoutMetadata(bytes: Bytes): Bytes {
  const cleaner = cleaners.find(([mark, at]) => isAt(bytes, at, mark));
  return cleaner ? cleaner[2](bytes) : bytes;
}

/** The same for a chosen or recorded file. */
export async function cleanFile(file: Blob): Promise<File> {
  const bytes = withoutMetadata(new Uint8Array(await file.arrayBuffer()));
  const name = file instanceof File ? file.name : '';
  return new File([bytes as Uint8Array<ArrayBuffer>], name, { type: file.type });
}
