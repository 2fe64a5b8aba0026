/*
 * Holds the media that a story is made of, whether picked, captured, resumed from a draft or taken
 * up again. Each way in ends in show, which patches the snapshot, releases the URLs that dropped
 * out of it and outdates slower choices. Picking and resuming wait for other work, so each takes a
 * turn from choices and discards its result if that turn has passed. Only a picked file opens the
 * editor from here.
 */
import { createLatest } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { prepareChatImage } from '#features/chat/composer/prepareAttachment.controller.ts';
import type { EphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import type { SavedRow } from '#features/ephemeral/adapter/creator.records.ts';
import { hasEphemeralMediaType } from '#features/ephemeral/adapter/ephemeralMedia.records.ts';
import { storyDefaults } from '#features/ephemeral/adapter/presentation.records.ts';
import type { CapturedMedia, MediaType } from './capture.records.ts';
import type { StoryMedia } from '../story/story.records.ts';
import { captureErrorText } from './nativeMedia.records.ts';
import { readVideoMetadata, unreadableVideo } from './videoMetadata.controller.ts';

export type MediaTransform = Record<'x' | 'y' | 'scale' | 'rotation', number>;

export interface StoryMediaState {
  /** Null for a resumed draft, whose file the backend has already. */
  mediaBlob: Blob | null;
  /** That file, as it came back. */
  draftBlob: Blob | null;
  mediaUrl: string | null;
  mediaType: MediaType | null;
  durationSec: number;
  mediaTransform: MediaTransform;
  /**
   * Equal to mediaUrl right after a pick, but it stays when a capture replaces the media, so the
   * two can name different URLs.
   */
  lastPickedThumb: string | null;
}

export interface ServerDraftMedia extends SavedRow {
  native_draft?: SavedRow | null;
  media_transform?: MediaTransform | null;
}

export interface MediaPickerOptions {
  creator: Pick<EphemeralCreator, 'assertCurrent' | 'resolveDraftMedia'>;
  maxFileBytes: number;
  maxDurationSec: number;
  onEnterEditor(): void;
}

const largestImage = 10 * 1024 ** 2;
const durationTolerance = 0.25;
const noMedia = {
  mediaBlob: null,
  draftBlob: null,
  mediaUrl: null,
  mediaType: null,
  durationSec: 0,
  mediaTransform: storyDefaults.media_transform,
};

/** The photo or video that a story is made of. It releases each object URL that it stops showing. */
export function createMediaPicker(options: MediaPickerOptions) {
  const { creator, maxFileBytes, maxDurationSec } = options;
  const state = createSnapshot<StoryMediaState>({ ...noMedia, lastPickedThumb: null });
  const choices = createLatest();

  // The new state stands before an old URL is revoked, and a URL still named by either field is
  // spared. Pick A, then capture B: A lives on as the thumb. Pick C next, and both A and B are
  // released.
  function show(change: Partial<StoryMediaState>): void {
    choices.retire();
    const before = state.getSnapshot();
    state.patch(change);
    const { mediaUrl, lastPickedThumb } = state.getSnapshot();
    for (const url of new Set([before.mediaUrl, before.lastPickedThumb])) {
      if (url && url !== mediaUrl && url !== lastPickedThumb) URL.revokeObjectURL(url);
    }
  }

  function resetMedia(): void {
    const { mediaUrl, lastPickedThumb: thumb } = state.getSnapshot();
    // A thumb that shares the media's URL goes with it; one from an earlier pick is kept.
    show({ ...noMedia, lastPickedThumb: thumb === mediaUrl ? null : thumb });
  }

  function accept(mediaBlob: File, mediaType: MediaType, durationSec: number): void {
    const mediaUrl = URL.createObjectURL(mediaBlob);
    show({ ...noMedia, mediaBlob, mediaUrl, mediaType, durationSec, lastPickedThumb: mediaUrl });
    options.onEnterEditor();
  }

  async function pickFile(file: File): Promise<void> {
    // Size is judged before type, and whatever is not a video gets the image limit: a PDF of 20 MB
    // is called too large, not unsupported.
    if (file.size > (file.type.startsWith('video/') ? maxFileBytes : largestImage)) {
      return alert('File troppo grande (max32MiB video /10MiB immagini)');
    }
    const isPhoto = file.type.startsWith('image');
    const isReady = hasEphemeralMediaType(file);
    if (!isPhoto && !isReady) return alert('Tipo file non supportato');
    // Taken only after the checks above, so a file refused there does not cancel a pick still
    // being read.
    const isCurrent = choices.begin();
    try {
      // Browsers show more kinds of photos, such as a phone's HEIC, than the backend takes.
      const media = isPhoto && !isReady ? await prepareChatImage(file) : file;
      const duration = isPhoto ? 0 : (await readVideoMetadata(file)).duration;
      if (!isCurrent()) return;
      if (duration > maxDurationSec + durationTolerance) {
        return alert(`Il video supera ${maxDurationSec} secondi.`);
      }
      // Rounding brings the tolerated excess back to the limit: 15.2 seconds are kept as 15.
      accept(media, isPhoto ? 'image' : 'video', Math.round(duration));
    } catch (error) {
      // The failure of a pick that has been overtaken stays silent, as its file no longer matters.
      if (isCurrent()) alert(captureErrorText(error, unreadableVideo));
    }
  }

  /** Downloaded once: the signed address lapses after a minute, and a player asks again. */
  async function restoreMediaFromServerDraft(draft?: ServerDraftMedia | null): Promise<void> {
    if (!draft) return;
    // This has to come before begin: it goes through show, which retires the current turn and
    // would cancel this very download.
    resetMedia();
    const isCurrent = choices.begin();
    // The remaining facts go into the state as they are. A failure from here on rejects to the
    // caller, whereas pickFile shows an alert.
    const { url, ...facts } = await creator.resolveDraftMedia(draft.native_draft ?? draft);
    const reply = await fetch(url, { credentials: 'omit' });
    if (!reply.ok) throw new Error('File multimediale non disponibile');
    const draftBlob = await reply.blob();
    // Both checks precede the object URL, so a download that comes too late leaves nothing to
    // release.
    creator.assertCurrent();
    if (!isCurrent()) return;
    const mediaTransform = draft.media_transform ?? noMedia.mediaTransform;
    show({ ...facts, draftBlob, mediaUrl: URL.createObjectURL(draftBlob), mediaTransform });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    // Clears the thumb as well, unlike resetMedia, and outdates a pick or download still under
    // way.
    dispose: () => show({ ...noMedia, lastPickedThumb: null }),
    operations: Object.freeze({
      /** Takes the change of a file input, or anything of its shape. */
      onPickFile({ target }: { target: { files: ArrayLike<File> | null } }): void {
        const file = target.files?.[0];
        if (file) void pickFile(file);
      },
      // The URL was made by the caller, but from here on it is this picker's to release.
      setCapturedMedia: ({ blob, url, mediaType, durationSec = 0 }: CapturedMedia) =>
        show({ ...noMedia, mediaBlob: blob, mediaUrl: url, mediaType, durationSec }),
      /** For a story that goes on: its last address was released with the editor. */
      takeUp({ blob, draftBlob, mediaType, durationSec }: StoryMedia, transform: MediaTransform) {
        // One of the two blobs must be present; createObjectURL throws on null.
        const mediaUrl = URL.createObjectURL((blob ?? draftBlob)!);
        const media = { mediaBlob: blob, draftBlob, mediaUrl, mediaType, durationSec };
        show({ ...media, mediaTransform: transform });
      },
      resetMedia,
      restoreMediaFromServerDraft,
    }),
  });
}
