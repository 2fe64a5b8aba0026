/*
 * Holds the rules for attachment data that need no browser state: limits, the form in which a
 * draft is kept, the kind of a file and the wording of its size. A draft is split by
 * toKeptAttachment before it is stored and joined again by fromKeptAttachment. Names and types
 * pass through extensionOf and typeOf first, so the lists are compared in lower case.
 */
import type { ChatMediaKind } from '../sync/attachment.records.ts';

const MiB = 1024 * 1024;
export const chatAttachmentLimits = {
  imageBytes: 12 * MiB,
  audioBytes: 20 * MiB,
  imageMaxDimension: 2048,
};

export interface AttachmentDraft {
  /** Null while it is being prepared, and when that failed. */
  file: File | null;
  type: ChatMediaKind;
  previewUrl: string;
  name: string;
  size: number;
  compressed: boolean;
}

/** As it lies among what is written: the file apart, since the device keeps it in no other way. */
export interface KeptAttachment {
  file: File | null;
  attachment: Omit<AttachmentDraft, 'file' | 'previewUrl'> | null;
}

export function toKeptAttachment(draft: AttachmentDraft | null): KeptAttachment {
  if (!draft) return { file: null, attachment: null };
  // An object address is valid only in the page that made it, so it is not kept.
  const { file, previewUrl: _ofThisPage, ...attachment } = draft;
  return { file, attachment };
}

/**
 * Null unless both parts are there. The preview address is left blank; the attachment controller
 * makes a new one when it takes the draft.
 */
export const fromKeptAttachment = ({ file, attachment }: KeptAttachment): AttachmentDraft | null =>
  file && attachment && { ...attachment, file, previewUrl: '' };

const audioTypes = new Map([
  ['m4a', 'audio/mp4'],
  ['m4b', 'audio/mp4'],
  ['mp4', 'audio/mp4'],
  ['mp3', 'audio/mpeg'],
  ['wav', 'audio/wav'],
  ['aac', 'audio/aac'],
  ['ogg', 'audio/ogg'],
  ['oga', 'audio/ogg'],
  ['opus', 'audio/opus'],
  ['flac', 'audio/flac'],
  ['caf', 'audio/x-caf'],
  ['aif', 'audio/aiff'],
  ['aiff', 'audio/aiff'],
  ['amr', 'audio/amr'],
]);
const imageExtensions = ['jpg', 'jpeg', 'png', 'webp', 'gif', 'heic', 'heif'];
const videoExtensions = ['mov', 'm4v', 'webm', 'avi'];
const mp4Types = ['video/mp4', 'application/mp4'];
/**
 * Types that say only how a file is packed, or nothing at all. They are read as audio when the
 * name gives no answer.
 */
const audioContainers = [
  ...mp4Types,
  'video/x-m4a',
  'application/x-m4a',
  'application/octet-stream',
  'application/ogg',
];

type Named = Pick<File, 'name' | 'type'>;
/**
 * Only letters and digits after the last dot count: "Nota.M4A " gives m4a, and a name without an
 * extension gives an empty string.
 */
export const extensionOf = (name: string) =>
  /\.([a-z\d]+)$/i.exec(name.trim())?.[1]?.toLowerCase() ?? '';
export const typeOf = (file: Named) => file.type.trim().toLowerCase();
/**
 * A name with an unknown or missing extension falls back to audio/mp4.
 */
export const audioTypeOf = (name: string) => audioTypes.get(extensionOf(name)) ?? 'audio/mp4';
export const isMp4 = (file: Named) =>
  extensionOf(file.name) === 'mp4' || mp4Types.includes(typeOf(file));
/**
 * Goes by the name alone and counts mp4 as video, whereas classifyAttachment takes the same
 * extension for audio.
 */
export const isVideoName = (name: string) =>
  ['mp4', ...videoExtensions].includes(extensionOf(name));

/** The name counts first: phones give a voice note the type of a video, or none at all. */
export function classifyAttachment(file: Named): ChatMediaKind | 'video' | null {
  const [extension, type] = [extensionOf(file.name), typeOf(file)];
  // Comes before the types, so note.m4a is audio even when its type is video/mp4.
  if (audioTypes.has(extension)) return 'audio';
  if (imageExtensions.includes(extension)) return 'image';
  if (videoExtensions.includes(extension)) return 'video';
  if (type.startsWith('image/')) return 'image';
  // Has to stand before the general video test: a file named voice with type video/mp4 is audio,
  // while video/quicktime falls through to video.
  if (type.startsWith('audio/') || audioContainers.includes(type)) return 'audio';
  return type.startsWith('video/') ? 'video' : null;
}

export function formatAttachmentSize(bytes: number): string {
  // Written as a negation so that NaN ends here too and reads 0 B, as negative sizes do.
  if (!(bytes >= 1024)) return `${bytes > 0 ? bytes : 0} B`;
  const [amount, unit] = bytes < MiB ? [bytes / 1024, 'KB'] : [bytes / MiB, 'MB'];
  // One decimal below 10, none from there on: 1536 bytes give 1.5 KB and 256000 give 250 KB.
  return `${amount.toFixed(amount < 10 ? 1 : 0)} ${unit}`;
}
