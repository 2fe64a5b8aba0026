export const chatImageTypes: readonly string[] = ['image/jpeg', 'image/png', 'image/webp'];
export const chatImageMaxBytes = 10 * 1024 * 1024;
export const chatAudioMaxBytes = 20 * 1024 * 1024;
/** Less than this cannot even hold a signature. */
export const chatAttachmentMinBytes = 12;

/** Looks for ASCII signs in a file. */
function readerOf(bytes: Uint8Array) {
  const at = (word: string, offset: number) =>
    Array.from(word).every((sign, index) => bytes[offset + index] === sign.charCodeAt(0));
  function within(word: string, limit = bytes.length): boolean {
    const last = Math.min(limit, bytes.length) - word.length;
    const first = word.charCodeAt(0);
    for (let i = bytes.indexOf(first); i >= 0 && i <= last; i = bytes.indexOf(first, i + 1)) {
      if (at(word, i)) return true;
    }
    return false;
  }
  const isFrame = (mask: number, sync: number) => bytes[0] === 0xff && (bytes[1]! & mask) === sync;
  return { at, within, isFrame };
}
type Signature = (file: ReturnType<typeof readerOf>) => boolean;

const mp4: Signature = ({ at, within }) => at('ftyp', 4) && within('soun') && !within('vide');
const wav: Signature = ({ at }) => at('RIFF', 0) && at('WAVE', 8);
const ogg: Signature = ({ at, within }) =>
  at('OggS', 0) && ['OpusHead', 'vorbis', 'fLaC'].some((codec) => within(codec, 4096));
const flac: Signature = ({ at }) => at('fLaC', 0);
const aiff: Signature = ({ at }) => at('FORM', 0) && (at('AIFF', 8) || at('AIFC', 8));
const webm: Signature = ({ at, within }) => {
  const names = (...codecs: string[]) => codecs.some((codec) => within(codec, 65_536));
  return at('\x1a\x45\xdf\xa3', 0) && names('A_OPUS', 'A_VORBIS') && !names('V_VP', 'V_AV1');
};

const audioSignatures = new Map<string, Signature>([
  ['audio/mp4', mp4],
  ['audio/x-m4a', mp4],
  ['audio/m4a', mp4],
  ['audio/mpeg', ({ at, isFrame }) => at('ID3', 0) || isFrame(0xe0, 0xe0)],
  ['audio/wav', wav],
  ['audio/x-wav', wav],
  ['audio/aac', ({ isFrame }) => isFrame(0xf6, 0xf0)],
  ['audio/ogg', ogg],
  ['audio/opus', ogg],
  ['audio/flac', flac],
  ['audio/x-flac', flac],
  ['audio/x-caf', ({ at }) => at('caff', 0)],
  ['audio/aiff', aiff],
  ['audio/x-aiff', aiff],
  ['audio/amr', ({ at }) => at('#!AMR\n', 0)],
  ['audio/webm', webm],
]);

export const chatAudioTypes: readonly string[] = [...audioSignatures.keys()];

export type ChatMediaKind = 'image' | 'audio';
export const attachmentKind = (type: string): ChatMediaKind =>
  audioSignatures.has(type) ? 'audio' : 'image';

/** Whether a file has a type and size that a message can carry. */
export function isChatAttachment(file: unknown): file is Blob {
  if (!(file instanceof Blob) || file.size < chatAttachmentMinBytes) return false;
  return attachmentKind(file.type) === 'audio'
    ? file.size <= chatAudioMaxBytes
    : file.size <= chatImageMaxBytes && chatImageTypes.includes(file.type);
}

/** Whether the bytes are the audio that their type claims, and no video in the same container. */
export function isAudioAttachmentBytes(bytes: unknown, type: string): boolean {
  if (!(bytes instanceof Uint8Array)) return false;
  if (bytes.length < chatAttachmentMinBytes || bytes.length > chatAudioMaxBytes) return false;
  return audioSignatures.get(type)?.(readerOf(bytes)) ?? false;
}
