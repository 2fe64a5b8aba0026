/**
 * Tells a file's kind from its first bytes, by comparing signatures in turn until one fits. Each
 * byte becomes one character, so '\xff' stands for the byte 255; input that is too short gives a
 * shorter text and fits nothing.
 */
const ascii = (bytes: Uint8Array, from: number, to: number) =>
  String.fromCharCode(...bytes.subarray(from, to));

const isoBrands: Record<string, string> = {
  'qt  ': 'video/quicktime',
  'M4A ': 'audio/mp4',
  'M4B ': 'audio/mp4',
  avif: 'image/avif',
  avis: 'image/avif',
  heic: 'image/heic',
  heix: 'image/heic',
  mif1: 'image/heif',
};

/** What the bytes are, whatever the sender calls them; null when we do not know the kind. */
export function fileType(bytes: Uint8Array): string | null {
  const start = ascii(bytes, 0, 12);
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  if (/^GIF8[79]a/.test(start)) return 'image/gif';
  if (/^RIFF[^]{4}WEBP/.test(start)) return 'image/webp';
  if (/^RIFF[^]{4}WAVE/.test(start)) return 'audio/wav';
  if (start.startsWith('%PDF-')) return 'application/pdf';
  if (start.startsWith('OggS')) return 'audio/ogg';
  if (start.startsWith('ID3') || /^\xff[\xe2\xe3\xf2\xf3\xfa\xfb]/.test(start)) return 'audio/mpeg';
  if (start.startsWith('\x1a\x45\xdf\xa3') && ascii(bytes, 0, 64).includes('webm')) {
    return 'video/webm';
  }
  // The brand follows `ftyp`: 'avif' gives image/avif, while one that is not listed, such as
  // 'isom', counts as video/mp4.
  if (start.slice(4, 8) === 'ftyp') return isoBrands[start.slice(8, 12)] ?? 'video/mp4';
  return null;
}
