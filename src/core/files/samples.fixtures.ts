/*
 * Builds small files in memory that carry a place, a date or an odd structure, so that tests can
 * see what a cleaner takes out. Helpers write big-endian numbers and put lengths and names around
 * content. The builders nest these around three shared marks of a place: an Exif block, an XMP
 * text and a plain coordinate string. Some lengths are computed and others written by hand, so
 * content and sizes have to be changed together. `positionIn` and `isDated` search finished bytes
 * for the marks.
 */
import { readFileSync } from 'node:fs';
import { crc32 } from 'node:zlib';
import { type Bytes, bytesOf, isAt, joined, viewOf } from './bytes.ts';

const decoded = (text: string) => new Uint8Array(Buffer.from(text, 'base64'));

/** 24 × 16 pixels, red above and blue below. */
const jpeg = decoded(
  '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAA0JCgsKCA0LCgsODg0PEyAVExISEyccHhcgLikxMC4pLSwzOko+MzZGNywtQFdBRkxOUlNSMj5aYVpQYEpRUk//2wBDAQ4ODhMREyYVFSZPNS01T09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT09PT0//wAARCAAQABgDASIAAhEBAxEB/8QAFgABAQEAAAAAAAAAAAAAAAAAAAQG/8QAFhABAQEAAAAAAAAAAAAAAAAAABNh/8QAFQEBAQAAAAAAAAAAAAAAAAAAAAX/xAAWEQADAAAAAAAAAAAAAAAAAAAAFWH/2gAMAwEAAhEDEQA/AMxbS2oLFlhDC+6pfbRBYEMDqn//2Q==',
);
const png = decoded(
  'iVBORw0KGgoAAAANSUhEUgAAABgAAAAQBAMAAAD+CqKmAAAAMFBMVEX/AADuABHdACLMADO7AESqAFWZAGaIAHd3AIhmAJlVAKpEALszAMwiAN0RAO4AAP8lworGAAAAO0lEQVQI103BQQEAEADAwFVQQQUVVFBBBRVUUEEFFVRQQQW+uwMLQhSSkIUiVKEJXRjCFJawhSNc4ckHGRdfoQLKecQAAAAASUVORK5CYII=',
);
const webp = decoded(
  'UklGRmIAAABXRUJQVlA4IFYAAADwAwCdASoYABAAPpE6l0eloyIhMAgAsBIJbDuAG9Yir+gAC1ay8J6AAP7sF40Z8avX/7S//4oad9+1H//UJuf/5CbgkES5bxwZz2ZEqLwNEiNFk3VwAA==',
);
const film = new URL('../../../local-backend/seed/stories/media/pizza.mp4', import.meta.url);

/**
 * Keeps the last `width` bytes: 18 gives 0 0 0 18, and with a width of 2 just 0 18. Higher bytes
 * are dropped without an error, so the value has to fit. Little-endian formats reverse the result.
 */
const number = (value: number, width = 4) => {
  const bytes = new Uint8Array(4);
  viewOf(bytes).setUint32(0, value);
  return bytes.slice(4 - width);
};

/** Taken in Milan, with the phone on this side. */
const exifOf = (side: number) =>
  joined([
    bytesOf('MM\0*\0\0\0\x08\0\x02'),
    bytesOf(`\x01\x12\0\x03\0\0\0\x01\0${String.fromCharCode(side)}\0\0`),
    bytesOf('\x88\x25\0\x04\0\0\0\x01\0\0\0\x26\0\0\0\0'),
    bytesOf('\0\x01\0\x12\0\x02\0\0\0\x07\0\0\0\x38\0\0\0\0WGS-84\0\0'),
  ]);
const xmp = bytesOf('<x:xmpmeta><exif:GPSLatitude>45,27.8N</exif:GPSLatitude></x:xmpmeta>');
/**
 * These are 18 bytes. The mp3 and wave samples write that length by hand as \x12, and the outer
 * size of the aiff sample counts it too, so a longer text needs those changed.
 */
const position = bytesOf('+45.4642+009.1900/');

/**
 * The length counts its own two bytes but not the marker: 18 bytes of content are announced as 20.
 */
const segment = (marker: string, ...content: Bytes[]) => {
  const whole = joined(content);
  return joined([bytesOf(`\xff${marker}`), number(whole.length + 2, 2), whole]);
};

/** With what phones add: a copy for editors, a remark, and a film of the moment after the end. */
const jpegOf = (side: number) =>
  joined([
    jpeg.subarray(0, 2),
    segment('\xe1', bytesOf('Exif\0\0'), exifOf(side)),
    segment('\xe1', bytesOf('http://ns.adobe.com/xap/1.0/\0'), xmp),
    bytesOf('\xff\xff'),
    segment('\xfe', position),
    jpeg.subarray(2),
    position,
  ]);

function pngOf(side: number): Bytes {
  // The length counts the content alone, while the checksum also covers the name.
  const chunk = (name: string, content: Bytes) => {
    const named = joined([bytesOf(name), content]);
    return joined([number(content.length), named, number(crc32(named))]);
  };
  const text = joined([bytesOf('XML:com.adobe.xmp\0\0\0\0\0'), xmp]);
  const notes = [chunk('eXIf', exifOf(side)), chunk('iTXt', text)];
  // The signature has 8 bytes and the IHDR chunk 4 + 4 + 13 + 4, which makes 33. IHDR has to stay
  // the first chunk, so the notes go in right behind it.
  return joined([png.subarray(0, 33), ...notes, png.subarray(33)]);
}

function webpOf(side: number): Bytes {
  // Sizes are little-endian here. RIFF wants a padding byte after odd content, and none is added:
  // the Exif block has 64 bytes and the XMP text 68.
  const chunk = (name: string, content: Bytes) =>
    joined([bytesOf(name), number(content.length).toReversed(), content]);
  // VP8X stores width and height less one: \x17 is 23 for 24 pixels, \x0f is 15 for 16. The plain
  // picture loses its first 12 bytes, the RIFF head that is written anew below.
  const chunks = joined([
    chunk('VP8X', bytesOf('\x0c\0\0\0\x17\0\0\x0f\0\0')),
    webp.subarray(12),
    chunk('EXIF', exifOf(side)),
    chunk('XMP ', xmp),
  ]);
  // Counts the four bytes of `WEBP` and the chunks, but not `RIFF` and the size itself.
  const size = number(chunks.length + 4).toReversed();
  return joined([bytesOf('RIFF'), size, bytesOf('WEBP'), chunks]);
}

/**
 * The size includes the 8 bytes of size and name, so a box around `position` says 26.
 */
const box = (name: string, ...content: Bytes[]) => {
  const whole = joined(content);
  return joined([number(whole.length + 8), bytesOf(name), whole]);
};

/** Noon of a day in 2024, as films count. */
const taken = number(3_800_000_000);
/**
 * The long form is version 1, with times of 64 bits: an upper half of zero, then `taken`. Both
 * forms thus hold the same four bytes for `isDated` to find.
 */
const clock = (name: string, isLong = false) =>
  isLong
    ? box(name, number(0x01000000), number(0), taken, number(0), taken, number(1000))
    : box(name, number(0), taken, taken, number(1000));

/** What is odd about each, and still shown by everybody. */
export const oddFiles: Record<string, Bytes> = {
  'a WebP with bytes after its last chunk': joined([webp, position]),
  'a JPEG with an empty segment': joined([
    jpeg.subarray(0, 2),
    bytesOf('\xff\xe3\0\0\xff\xe4\0\x02\xff\x01'),
    segment('\xfe', position),
    jpeg.subarray(2),
  ]),
  'a film that arrives in pieces': joined([
    box('ftyp', bytesOf('iso5')),
    box('moov', clock('mvhd')),
    box('moof', box('mfhd', number(0)), box('udta', position), box('traf', box('meta', position))),
    box('mdat', bytesOf('film')),
  ]),
  'a film with notes in the middle of a track': joined([
    box('ftyp', bytesOf('isom')),
    box('moov', box('trak', box('mdia', clock('mdhd'), box('minf', box('udta', position))))),
  ]),
};

/** Each says three times when it was taken. */
export const datedFilms = [false, true].map((isLong) => {
  // The same time stands at three depths: in the film, in its track and in the media of that
  // track.
  const media = box('mdia', clock('mdhd', isLong));
  const track = box('trak', clock('tkhd', isLong), media);
  return joined([box('ftyp', bytesOf('isom')), box('moov', clock('mvhd', isLong), track)]);
});
// The same for WebM, where a size byte has its top bit set: \x88 announces the 8 bytes of `taken`
// written twice, and \x8b the 11 bytes of that element with its name and size.
datedFilms.push(
  joined([
    bytesOf('\x1a\x45\xdf\xa3\x80\x15\x49\xa9\x66\x8b\x44\x61\x88'),
    taken,
    taken,
    bytesOf('\x1f\x43\xb6\x75'),
  ]),
);
export const isDated = (bytes: Bytes) => Buffer.from(bytes).includes(taken);

/** A film that names its place in two ways, and a drone's track of where it flew. */
function filmOf(): Bytes {
  const given = new Uint8Array(readFileSync(film));
  const places = joined([position, position]);
  // One chunk at `place` holds two samples of 18 bytes. A number takes four bytes whatever its
  // value, so a track built with place 0 is as long as the final one.
  const trackOf = (place: number) => {
    const tables = [
      box('stsz', number(0), number(position.length), number(2)),
      box('stsc', ...[0, 1, 1, 2, 1].map((value) => number(value))),
      box('stco', number(0), number(1), number(place)),
    ];
    const handler = box('hdlr', number(0), number(0), bytesOf('meta'));
    return box('trak', box('mdia', handler, box('minf', box('stbl', ...tables))));
  };
  const notes = joined([box('udta', box('\xa9xyz', position)), box('meta', position)]);
  // Notes of 34 + 26 bytes and a track of 120 make 180.
  const added = notes.length + trackOf(0).length;
  // The box at byte 32 begins with its own size, so this is where it ends and where the additions
  // go in.
  const end = 32 + viewOf(given).getUint32(32);
  // The last box starts at `given.length + added`; its content, to which the new track points,
  // comes 8 bytes later.
  const whole = joined([
    given.subarray(0, end),
    notes,
    trackOf(given.length + added + 8),
    given.subarray(end),
    box('mdat', places),
  ]);
  const view = viewOf(whole);
  view.setUint32(32, end - 32 + added);
  // What follows the enlarged box has moved by `added`, so the old chunk tables must point that
  // much further. Behind the name come four bytes of version and flags, then the count at +8 and
  // the entries from +12. The search stops at `end`, because the added track lies beyond it and
  // already has its right place.
  for (let at = 32; at < end; at += 1) {
    if (!isAt(whole, at, 'stco')) continue;
    for (let index = 0; index < view.getUint32(at + 8); index += 1) {
      const entry = at + 12 + 4 * index;
      view.setUint32(entry, view.getUint32(entry) + added);
    }
  }
  return whole;
}

/** Its notes run from the second page into the third. The sums of the pages are left out. */
function oggOf(): Bytes {
  const note = joined([bytesOf('GEO='), position]);
  const sizes = [0, 1, note.length].map((size) => number(size).toReversed());
  const notes = joined([bytesOf('OpusTags'), ...sizes, note]);
  // The page has one segment whose size is a single byte, so the content must stay below 256
  // bytes.
  const page = (content: Bytes, time = 0) => {
    const head = joined([bytesOf('OggS\0\0'), number(time).toReversed(), new Uint8Array(16)]);
    return joined([head, bytesOf('\x01'), number(content.length, 1), content]);
  };
  // Byte 24 lies just behind `GEO=`: 8 bytes of name, three sizes of 4 and the key. The page break
  // parts the key from its value.
  const contents = [bytesOf('OpusHead'), notes.subarray(0, 24), notes.subarray(24)];
  // `page` is wrapped because `map` would otherwise hand it the index as its time.
  return joined([...contents.map((one) => page(one)), page(bytesOf('sound'), 960)]);
}

/** Every kind of file with a position in each place that its kind has for one. */
export const samples = {
  jpeg: jpegOf,
  png: pngOf,
  webp: webpOf,
  film: filmOf,
  webm: () =>
    joined([
      bytesOf('\x1a\x45\xdf\xa3\x80\x18\x53\x80\x67\x01\xff\xff\xff\xff\xff\xff\xff'),
      bytesOf('\x12\x54\xc3\x67\x9a\x73\x73\x97\x67\xc8\x94\x44\x87\x91'),
      position,
    ]),
  // The tag says \x1c, 28 bytes: a frame head of 10 and the 18 of the position. The file is
  // nothing but this tag.
  mp3: () => joined([bytesOf('ID3\x03\0\0\0\0\0\x1c'), bytesOf('TXXX\0\0\0\x12\0\0'), position]),
  // The outer \x2a is 42: 4 for `WAVE`, 8 + 18 for the notes and 8 + 4 for the sound.
  wave: () =>
    joined([
      bytesOf('RIFF\x2a\0\0\0WAVE'),
      bytesOf('LIST\x12\0\0\0'),
      position,
      bytesOf('data\x04\0\0\0\x01\x02\x03\x04'),
    ]),
  aiff: () =>
    joined([
      bytesOf('FORM\0\0\0\x2aAIFF'),
      ...[bytesOf('ANNO'), number(position.length), position],
      bytesOf('SSND\0\0\0\x04\x01\x02\x03\x04'),
    ]),
  // Sizes have 8 bytes here, hence the zero before the length. A size of all ones says that the
  // sound runs to the end of the file.
  caf: () =>
    joined([
      bytesOf('caff\0\x01\0\0'),
      ...[bytesOf('info'), number(0), number(position.length), position],
      bytesOf('data\xff\xff\xff\xff\xff\xff\xff\xff\x01\x02\x03\x04'),
    ]),
  flac: () =>
    joined([
      bytesOf('fLaC\0\0\0\x04\x01\x02\x03\x04'),
      ...[bytesOf('\x84'), number(position.length, 3), position],
      bytesOf('\xff\xf8\x01\x02'),
    ]),
  ogg: oggOf,
  // The first 80 bytes hold the whole Exif segment, which ends at 2 + 4 + 6 + 64 = 76, and break
  // off just inside the next one.
  pdf: () => joined([bytesOf('%PDF-1.7\nstream\n'), jpegOf(1).subarray(0, 80), xmp]),
};

/** What still stands in a file that tells where it was made. */
export const positionIn = (bytes: Bytes) =>
  /WGS-84|GPSLatitude|\+45\.4642/.exec(Buffer.from(bytes).toString('latin1'))?.[0] ?? null;
