/*
 * Turns a chosen file into an attachment draft with a preview address, or throws.
 * `prepareChatAttachment` leads: it classifies the file, refuses video and whatever exceeds the
 * limit of its kind, then sends an image through `prepareChatImage` and `encode`, and an audio
 * through `normalizeAudioFile`. Object URLs for reading a file live inside `withAddress`, while
 * the preview URL passes to the caller, who ends it with `revokeAttachmentPreview`.
 */
import { chatAudioTypes, chatImageMaxBytes, chatImageTypes } from '../sync/attachment.records.ts';
import {
  type AttachmentDraft,
  audioTypeOf,
  chatAttachmentLimits,
  classifyAttachment,
  extensionOf,
  isMp4,
  typeOf,
} from './attachmentDraft.records.ts';

/* The message of every error here is shown to the person as it stands. */

const readableImage = /^image\/(?:jpe?g|png|webp|gif|hei[cf])$/;

async function withAddress<T>(file: Blob, read: (address: string) => Promise<T>): Promise<T> {
  const address = URL.createObjectURL(file);
  try {
    // The `await` matters: without it `finally` would revoke the address while `read` is still
    // loading from it.
    return await read(address);
  } finally {
    URL.revokeObjectURL(address);
  }
}

/**
 * An MP4 container can hold sound alone or a film, so the browser loads its metadata and the
 * picture size decides. Both sides are 0 when there is no picture, and also after an error or when
 * nothing has loaded within 2200 ms; all of these give false.
 */
export async function hasVideoTrack(file: File): Promise<boolean> {
  if (!isMp4(file)) return false;
  return withAddress(file, async (src) => {
    const video = document.createElement('video');
    await new Promise((settle) => {
      video.addEventListener('loadedmetadata', settle);
      video.addEventListener('error', settle);
      setTimeout(settle, 2200);
      Object.assign(video, { muted: true, playsInline: true, preload: 'metadata', src });
    });
    const hasPicture = video.videoWidth > 0 && video.videoHeight > 0;
    // Dropping the source and loading again makes the element let go of the file before its
    // address is revoked.
    video.removeAttribute('src');
    video.load();
    return hasPicture;
  });
}

/** Gives an audio a name and a type that the backend knows, such as `audio/mpeg` for `audio/mp3`. */
export function normalizeAudioFile(file: File): File {
  // A known type without an extension is still rebuilt: `nota` becomes `nota.m4a`, and a nameless
  // file `audio.m4a`. The type then follows from the new name.
  const hasExtension = extensionOf(file.name) !== '';
  if (hasExtension && chatAudioTypes.includes(file.type)) return file;
  const name = hasExtension ? file.name : `${file.name || 'audio'}.m4a`;
  return new File([file], name, { type: audioTypeOf(name), lastModified: file.lastModified });
}

/** A drawing may need its transparency; a photo that came as PNG would stay far too large. */
const largestPng = 1024 ** 2;

async function encode(image: HTMLImageElement, scale: number, type: string): Promise<Blob> {
  const canvas = document.createElement('canvas');
  // At least one pixel a side: 5000 × 1 at scale 0.2 would round to a height of 0, which cannot be
  // encoded.
  canvas.width = Math.max(1, Math.round(image.naturalWidth * scale));
  canvas.height = Math.max(1, Math.round(image.naturalHeight * scale));
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('Preparazione immagine non disponibile');
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(image, 0, 0, canvas.width, canvas.height);
  const write = (type: string) =>
    new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.84)).catch(() => null);

  let blob = await write('image/webp');
  // A web view that cannot write WebP answers with PNG. In a JPEG, transparency would turn black.
  const isDrawing = type === 'image/png' && blob?.type === type && blob.size <= largestPng;
  if (blob && blob.type !== 'image/webp' && !isDrawing) {
    // Paints the white behind the pixels already drawn, so the image need not be drawn again.
    surface.globalCompositeOperation = 'destination-over';
    surface.fillStyle = 'white';
    surface.fillRect(0, 0, canvas.width, canvas.height);
    blob = await write('image/jpeg');
  }
  // The blob is finished by now, so shrinking the canvas lets its large pixel buffer go early.
  Object.assign(canvas, { width: 1, height: 1 });
  if (!blob) throw new Error('Impossibile preparare l’immagine');
  return blob;
}

/** Scaled down and encoded anew, unless that gains nothing. Of a GIF the first frame remains. */
export async function prepareChatImage(
  file: File,
  longestSide: number = chatAttachmentLimits.imageMaxDimension,
): Promise<File> {
  if (!readableImage.test(typeOf(file))) {
    throw new Error('Formato immagine non supportato. Usa JPG, PNG, WebP, GIF o HEIC.');
  }
  return withAddress(file, async (src) => {
    const image = Object.assign(new Image(), { decoding: 'async', src });
    await image.decode().catch((cause: unknown) => {
      throw new Error('Immagine non leggibile o formato non supportato', { cause });
    });
    const { naturalWidth: width, naturalHeight: height } = image;
    if (!width || !height) throw new Error('Dimensioni immagine non valide');
    // Never enlarges: with a longest side of 2000, 4000 × 3000 gets 0.5 and becomes 2000 × 1500,
    // while 800 × 600 keeps 1.
    const scale = Math.min(1, longestSide / Math.max(width, height));
    const blob = await encode(image, scale, file.type);
    const isSendable = chatImageTypes.includes(file.type) && file.size <= chatImageMaxBytes;
    // The original stays when encoding saves 4% or less: of 1000 bytes, a result of 960 is dropped
    // and one of 900 is used.
    if (scale === 1 && isSendable && blob.size >= 0.96 * file.size) return file;
    const stem = file.name.trim().replace(/\.[^.]*$/, '') || 'immagine';
    // The extension follows the type actually written: `foto.heic` encoded as JPEG becomes
    // `foto.jpg`.
    const name = `${stem}.${blob.type.replace('image/', '').replace('jpeg', 'jpg')}`;
    return new File([blob], name, { type: blob.type, lastModified: file.lastModified });
  });
}

export async function prepareChatAttachment(chosen: File): Promise<AttachmentDraft> {
  if (!(chosen instanceof File) || chosen.size === 0) throw new Error('File non valido');
  const type = classifyAttachment(chosen);
  if (type === 'video' || (type === 'audio' && (await hasVideoTrack(chosen)))) {
    throw new Error('I video non sono ancora supportati in chat. Usa una foto o un file audio.');
  }
  if (!type) throw new Error('Formato allegato non supportato');
  const isImage = type === 'image';
  if (chosen.size > chatAttachmentLimits[isImage ? 'imageBytes' : 'audioBytes']) {
    throw new Error(
      isImage ? 'File troppo grande. Massimo 12 MB.' : 'File troppo grande. Massimo 20 MB.',
    );
  }
  const file = isImage ? await prepareChatImage(chosen) : normalizeAudioFile(chosen);
  // The earlier limit is for the file as chosen, this one for what is sent, since encoding may
  // shrink a large photo enough.
  if (isImage && file.size > chatImageMaxBytes) {
    throw new Error('Il file preparato supera il limite consentito');
  }
  return {
    file,
    type,
    previewUrl: URL.createObjectURL(file),
    name: file.name || (isImage ? 'Immagine' : 'Audio'),
    size: file.size,
    compressed: isImage && file.size < chosen.size,
  };
}

export function revokeAttachmentPreview(draft: AttachmentDraft | null): void {
  if (draft) URL.revokeObjectURL(draft.previewUrl);
}
