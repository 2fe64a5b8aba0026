/**
 * Phones store photos as a pair: the plain picture and a map that lets bright screens show more of
 * its light. Small round portraits look glaring that way, so they are shown from the first alone.
 */

type Bytes = Uint8Array<ArrayBuffer>;

interface JpegSegment {
  marker: number;
  /** Of the marker's first byte, fill bytes before its code included. */
  start: number;
  /** Of the content, after the length. */
  data: number;
  end: number;
}

interface JpegCodestream {
  start: number;
  end: number;
  /** Bits of a sample. */
  precision: number;
  /** The marker that says how the picture is coded. */
  sof: number;
  segments: JpegSegment[];
}

const maxFileBytes = 8 * 1024 * 1024;
const maxSegments = 4096;
const [startOfImage, endOfImage, startOfScan, lonelyMarker] = [0xd8, 0xd9, 0xda, 0x01];
const isFrame = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
/** Stuffed bytes and restarts, which occur between the bits of a scan only. */
const belongsToScan = (marker: number) => marker === 0 || (marker >= 0xd0 && marker <= 0xd7);

/** Reads one picture from its first to its last marker; null when anything is out of order. */
function parseJpegCodestream(bytes: Bytes, start: number): JpegCodestream | null {
  if (bytes[start] !== 0xff || bytes[start + 1] !== startOfImage) return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const segments: JpegSegment[] = [];
  let frame: { precision: number; sof: number } | null = null;
  let scans = 0;
  let inScan = false;
  let at = start + 2;
  while (at < bytes.length && segments.length < maxSegments) {
    const marked = inScan ? bytes.indexOf(0xff, at) : at;
    if (bytes[marked] !== 0xff) return null;
    at = marked;
    while (bytes[at] === 0xff) at += 1;
    const marker = bytes[at];
    at += 1;
    if (marker === undefined || marker === startOfImage) return null;
    if (marker === endOfImage)
      return frame && scans ? { ...frame, start, end: at, segments } : null;
    if (marker === lonelyMarker) continue;
    if (belongsToScan(marker)) {
      if (inScan) continue;
      return null;
    }

    const length = at + 2 <= bytes.length ? view.getUint16(at) : 0;
    const [data, end] = [at + 2, at + length];
    if (length < 2 || end > bytes.length) return null;
    segments.push({ marker, start: marked, data, end });
    inScan = marker === startOfScan;
    if (inScan) {
      if (length < 6 || !bytes[data] || length !== 6 + 2 * bytes[data]) return null;
      scans += 1;
    } else if (isFrame(marker)) {
      if (frame || length < 8) return null;
      const components = bytes[data + 5]!;
      const hasArea = view.getUint16(data + 1) > 0 && view.getUint16(data + 3) > 0;
      const isCounted = components >= 1 && components <= 4 && length === 8 + 3 * components;
      if (!hasArea || !isCounted) return null;
      frame = { precision: bytes[data]!, sof: marker };
    }
    at = end;
  }
  return null;
}

const isoSignature = 'urn:iso:std:iso:ts:21496:-1\0';
const mpfSignature = 'MPF\0';
const xmpSignature = 'http://ns.adobe.com/xap/1.0/\0';
const longXmpSignature = 'http://ns.adobe.com/xmp/extension/\0';
const gainMapDescription = [
  'http://ns.apple.com/HDRGainMap/1.0/',
  'urn:com:apple:photo:2020:aux:hdrgainmap',
  'HDRGainMapVersion',
];
/** Other ways to describe the light of a picture: taking the map away would change how it looks. */
const otherDescription = /hdr-gain-map|BaseRenditionIsHDR|SMPTE|smpte|Smpte/;

const latin1 = new TextDecoder('latin1');

/** `version` names the standard only, `full` describes the map; null for anything unsound. */
function parseGainMapMetadata(content: DataView): 'version' | 'full' | null {
  const size = content.byteLength;
  if (size < 4 || content.getUint32(0) !== 0) return null;
  if (size === 4) return 'version';
  const flags = content.getUint8(4);
  const channels = flags & 0x80 ? 3 : 1;
  if (flags & 0x3f || size !== 21 + 40 * channels) return null;
  const natural = (at: number) => BigInt(content.getUint32(at));
  const whole = (at: number) => BigInt(content.getInt32(at));

  const [baseN, baseD, alternateN, alternateD] = [5, 9, 13, 17].map(natural);
  if (baseN || !baseD || !alternateN || !alternateD) return null;
  for (let at = 21; at < size; at += 40) {
    const [minN, maxN, baseOffset, otherOffset] = [at, at + 8, at + 24, at + 32].map(whole);
    const gamma = natural(at + 16);
    const [minD, maxD, ...others] = [4, 12, 20, 28, 36].map((field) => natural(at + field));
    if (!gamma || !minD || !maxD || others.includes(0n)) return null;
    if (baseOffset! < 0n || otherOffset! < 0n || maxN! * minD < minN! * maxD) return null;
  }
  return 'full';
}

interface AppSegmentClass {
  /** Says something of its light that only the whole file can keep. */
  unsafe: boolean;
  /** Is described as a gain map. */
  apple: boolean;
  mpf: JpegSegment[];
  iso: { segment: JpegSegment; metadata: ReturnType<typeof parseGainMapMetadata> }[];
}

function classifyAppSegments(bytes: Bytes, { segments }: JpegCodestream): AppSegmentClass {
  const found: AppSegmentClass = { unsafe: false, apple: false, mpf: [], iso: [] };
  for (const segment of segments) {
    const { marker, data, end } = segment;
    if (marker < 0xe0 || marker > 0xef) continue;
    const text = latin1.decode(bytes.subarray(data, end));
    if (otherDescription.test(text)) found.unsafe = true;
    if (marker === 0xe1 && text.startsWith(longXmpSignature)) found.unsafe = true;
    if (marker === 0xe1 && text.startsWith(xmpSignature)) {
      if (/&|<!/.test(text)) found.unsafe = true;
      if (gainMapDescription.every((part) => text.includes(part))) found.apple = true;
    }
    if (marker !== 0xe2) continue;
    if (text.startsWith(mpfSignature)) found.mpf.push(segment);
    else if (text.startsWith(isoSignature)) {
      const from = data + isoSignature.length;
      const content = new DataView(bytes.buffer, bytes.byteOffset + from, end - from);
      found.iso.push({ segment, metadata: parseGainMapMetadata(content) });
    } else if (text.includes('urn:iso:std:iso:ts:21496')) found.unsafe = true;
  }
  return found;
}

/** Whether the index of pictures lists exactly these two, each where it is and as long as it is. */
function checkMpfPair(
  bytes: Bytes,
  mpf: JpegSegment,
  primary: JpegCodestream,
  gainMap: JpegCodestream,
): boolean {
  const indexStart = mpf.data + mpfSignature.length;
  const index = new DataView(bytes.buffer, bytes.byteOffset + indexStart, mpf.end - indexStart);
  try {
    const order = index.getUint16(0);
    const little = order === 0x4949;
    const short = (at: number) => index.getUint16(at, little);
    const long = (at: number) => index.getUint32(at, little);
    if ((!little && order !== 0x4d4d) || short(2) !== 42) return false;
    const directory = long(4);
    const count = short(directory);
    if (directory < 8 || count > 256 || directory + 6 + 12 * count > index.byteLength) return false;

    const entries = Array.from({ length: count }, (_, i) => directory + 2 + 12 * i);
    /** The value of the one entry with this tag, type and size. */
    const valueOf = (tag: number, type: number, size: number) => {
      const [entry, second] = entries.filter((at) => short(at) === tag);
      if (entry === undefined || second !== undefined) return null;
      return short(entry + 2) === type && long(entry + 4) === size ? long(entry + 8) : null;
    };
    const table = valueOf(0xb002, 7, 32);
    if (valueOf(0xb001, 4, 1) !== 2 || table === null) return false;
    return (
      long(table + 4) === primary.end &&
      long(table + 8) === 0 &&
      long(table + 20) === gainMap.end - gainMap.start &&
      long(table + 24) === gainMap.start - indexStart &&
      table + 32 <= index.byteLength
    );
  } catch {
    // Something was to be read outside the segment.
    return false;
  }
}

/** The two pictures, when the file holds these and nothing else. */
function splitGainMapPair(bytes: Bytes) {
  if (bytes.length > maxFileBytes) return null;
  const primary = parseJpegCodestream(bytes, 0);
  const gainMap = primary && parseJpegCodestream(bytes, primary.end);
  if (gainMap?.end !== bytes.length) return null;
  return {
    primary: { ...primary!, ...classifyAppSegments(bytes, primary!) },
    gainMap: { ...gainMap, ...classifyAppSegments(bytes, gainMap) },
  };
}

/** The plain picture alone; the very same bytes for any file that is not fully understood. */
export function stripHdrGainMap(bytes: Bytes): Bytes {
  const pair = splitGainMapPair(bytes);
  if (!pair) return bytes;
  const { primary, gainMap } = pair;
  const [mpf, ...moreIndexes] = primary.mpf;
  const isPlain = primary.precision === 8 && primary.sof <= 0xc2;
  const isPaired = gainMap.apple && mpf && moreIndexes.length + gainMap.mpf.length === 0;
  if (!isPlain || !isPaired || primary.unsafe || gainMap.unsafe) return bytes;
  if (!checkMpfPair(bytes, mpf, primary, gainMap)) return bytes;
  const isStandard =
    primary.iso.length === 1 &&
    gainMap.iso.length === 1 &&
    primary.iso[0]!.metadata === 'version' &&
    gainMap.iso[0]!.metadata === 'full';
  if (primary.iso.length + gainMap.iso.length > 0 && !isStandard) return bytes;

  const plain = bytes.slice(0, primary.end);
  const removed = [mpf, ...primary.iso.map(({ segment }) => segment)];
  let size = plain.length;
  for (const { start, end } of removed.sort((a, b) => b.start - a.start)) {
    plain.copyWithin(start, end, size);
    size -= end - start;
  }
  return plain.subarray(0, size);
}
