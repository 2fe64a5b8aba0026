/*
 * Turns what the creator entered into the patches that are sent, and a failed Reel publication
 * into a sentence for the person. Both patch builders run the presentation through the validator,
 * so an invalid one throws before anything is sent; the story builder also checks its plain fields
 * first. For failures, `tagReelPublishFailure` writes a note onto the error at the stage where it
 * arose, and `reelPublishErrorMessage` reads that note later. An error must therefore keep its
 * identity between the two, since a copy or a wrapper would lose the note.
 */
import { isEphemeralMediaRejectionCode } from '#backend/mediaRejection.ts';
import { type BackendError, errorCode, errorStatus } from '#core/data/errors.ts';
import { characters, exact, flag, having, list, oneOf, text } from '#core/data/exact.ts';
import type { ContentRow } from './content.records.ts';
import type { ContentPatch } from './ephemeralPatch.records.ts';
import {
  invalidPresentation,
  type StoryOverlay,
  type StoryPresentation,
  storyDefaults,
  validateEphemeralPresentation,
} from './presentation.records.ts';

/** What the creator needs to know of a row that it saved or listed. */
export type SavedRow = Pick<ContentRow, 'id' | 'revision'> &
  Partial<Pick<ContentRow, 'state' | 'media_ids'>>;

export interface Publication extends SavedRow {
  /** An earlier attempt had arrived after all, so what was changed since then is not in it. */
  isEarlier?: boolean;
}

export interface StoryDraftInput extends Omit<StoryPresentation, 'overlays' | 'aspect_ratio'> {
  media?: { blob?: Blob | null; type?: string } | null;
  mediaBlob?: Blob | null;
  media_ids?: readonly string[];
  /** The draft that is being continued, or its id. */
  native_draft?: SavedRow | null;
  draft_id?: string | null;
  caption?: string;
  overlays?: readonly (StoryOverlay & { isEditing?: boolean })[];
  visibility?: { followers: boolean; recruiters: boolean };
  lifetime?: ContentPatch['lifetime'];
  highlight_title?: string | null;
  job_category?: string;
}

export interface ReelPublishInput {
  file: Blob;
  thumbnailFile: Blob;
  /** In seconds. */
  duration: number;
  title?: string | null;
  category?: string | null;
  tags?: readonly string[];
  color_theme?: string;
  price_type?: 'hourly' | 'total' | null;
  price_amount?: number | null;
  price_label?: string | null;
}

/** Without the editor's own mark on the overlay that is being typed. */
export function normalizeStoryOverlays(edited: StoryDraftInput['overlays'] = []): StoryOverlay[] {
  // The mark is taken off before the validation, so it cannot end up in a patch. A missing list
  // becomes an empty one.
  const overlays = edited.map(({ isEditing: _isEditing, ...overlay }) => overlay);
  return (validateEphemeralPresentation({ overlays }) as { overlays: StoryOverlay[] }).overlays;
}

/**
 * The media ids must be 36 characters of hexadecimal digits and hyphens.
 */
const storyFields = having({
  caption: characters(0, 2000),
  category: characters(0, 120),
  title: characters(0, 120),
  visibility: exact({ followers: flag, recruiters: flag }),
  lifetime: oneOf('24h', '48h', 'highlight'),
  mediaIds: list(text(36, 36, /^[0-9a-f-]+$/i), 2, 1),
});

export function buildStoryPublishPatch(
  input: StoryDraftInput,
  mediaIds: readonly string[],
): ContentPatch {
  // Visibility and lifetime get no default: a story without them is refused instead of being shown
  // to an audience that nobody chose. The type is `unknown` so that the check below narrows it,
  // which makes both of them certain for the patch.
  const fields: unknown = {
    caption: input.caption ?? '',
    category: input.job_category ?? 'altro',
    title: input.highlight_title ?? '',
    visibility: input.visibility,
    lifetime: input.lifetime,
    mediaIds,
  };
  if (!storyFields(fields)) throw invalidPresentation();
  const { caption, category, title, visibility, lifetime } = fields;
  // Followers become `audience_workers` and recruiters `audience_companies`. A title is kept only
  // for a highlight, where an empty one becomes "Vetrina"; with a lifetime of 24h it is sent as
  // null even if it was filled in.
  return {
    caption,
    category,
    privacy: 'followers',
    audience_workers: visibility.followers,
    audience_companies: visibility.recruiters,
    lifetime,
    highlight_title: lifetime === 'highlight' ? title || 'Vetrina' : null,
    presentation: validateEphemeralPresentation({
      overlays: normalizeStoryOverlays(input.overlays),
      audio: input.audio ?? storyDefaults.audio,
      media_transform: input.media_transform ?? storyDefaults.media_transform,
      filter_id: input.filter_id ?? storyDefaults.filter_id,
      aspect_ratio: storyDefaults.aspect_ratio,
    }),
    media_ids: [...mediaIds],
  };
}

/**
 * Only the ids of files already uploaded go into the patch; the blobs and the duration in the
 * input are not read here.
 */
export function buildReelPatch(input: ReelPublishInput, media_ids: string[]): ContentPatch {
  const { title = null, category = null, tags = [], color_theme = '#0ea5e9' } = input;
  const { price_type = null, price_amount = null, price_label = null } = input;
  // The price goes in whole or not at all. An hourly price of 0 gives null for type, amount and
  // label and `show_rate: false`, so no label is left without an amount.
  const price =
    price_amount !== null && price_amount > 0
      ? { price_type, price_amount, price_label, show_rate: true }
      : { price_type: null, price_amount: null, price_label: null, show_rate: false };
  return {
    title,
    category,
    privacy: 'public',
    audience_workers: true,
    audience_companies: true,
    presentation: validateEphemeralPresentation({ tags, ...price, color_theme }, 'reel'),
    media_ids,
  };
}

/**
 * For each stage, the word that the person reads and a short code to quote.
 */
const reelPublishStages = {
  input: ['dati Reel', 'RV-I400'],
  'video-upload': ['video', 'RV-V400'],
  'thumbnail-upload': ['copertina', 'RV-T400'],
  details: ['dati Reel', 'RV-F400'],
  'draft-create': ['bozza', 'RV-D400'],
  publish: ['pubblicazione', 'RV-P400'],
} as const;
export type ReelPublishStage = keyof typeof reelPublishStages;

interface ReelPublishFailure {
  stage: ReelPublishStage;
  code: string;
  reason?: string;
}

/**
 * Codes that may appear in the message as they are. Others become `VALIDATION_400`, because a code
 * can also be a whole sentence.
 */
const isNamedCode = oneOf(
  'BACKEND_400',
  'INVALID_EPHEMERAL_MEDIA',
  'INVALID_EPHEMERAL_REQUEST',
  'INVALID_EPHEMERAL_PRESENTATION',
  'EPHEMERAL_CREATOR_INVALID',
);

/** Notes on a refusal where it arose, in words that hold nothing of the person's data. */
export function tagReelPublishFailure(error: unknown, stage: ReelPublishStage): void {
  // Other statuses leave the error without a note, so its own message is shown.
  if (errorStatus(error) !== 400) return;
  const code = errorCode(error);
  const reason = (error as BackendError).ephemeralMediaRejection;
  const failure: ReelPublishFailure = {
    stage,
    code: isNamedCode(code) ? code : 'VALIDATION_400',
    ...(isEphemeralMediaRejectionCode(reason) && { reason }),
  };
  // The error itself is changed, so whoever catches it further up finds the note. A second call
  // replaces the first note.
  Reflect.set(error as object, 'reelPublishFailure', Object.freeze(failure));
}

export function reelPublishErrorMessage(error: unknown): string {
  const { message, reelPublishFailure: failure } = (error ?? {}) as {
    message?: string;
    reelPublishFailure?: ReelPublishFailure;
  };
  // Without a note the error's own message is used, or the general sentence when that is empty or
  // there was no error object.
  if (!failure) return message || 'Errore persistente durante il caricamento del video.';
  const [label, stageCode] = reelPublishStages[failure.stage];
  // A missing reason is dropped. A `BACKEND_400` at the stage `publish` reads "Dati non validi:
  // pubblicazione (RV-P400/BACKEND_400)."
  const codes = [stageCode, failure.code, failure.reason?.toUpperCase()].filter(Boolean);
  return `Dati non validi: ${label} (${codes.join('/')}).`;
}
