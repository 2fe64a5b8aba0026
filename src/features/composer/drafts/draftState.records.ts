import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostDraftSummary, StoredPostDraft } from '#storage/drafts/draft.records.ts';
import type {
  Audience,
  CreatePostCommand,
  UpdatePostCommand,
} from '../workflow/postWorkflow.records.ts';
import type { PostDraftOriginal } from './draftOriginal.records.ts';
import { freezeDraftValue } from './draftValues.records.ts';
import {
  type ComposerImage,
  draftHasContent,
  emptyDraftMetadata,
  type PostDraftMetadata,
  type PostDraftSnapshot,
} from './postDraft.records.ts';

export type DraftView = 'inline' | 'modal';
export type PostDraftCommand = CreatePostCommand | UpdatePostCommand;

export interface DraftSelection {
  readonly surface: 'home-create' | 'company-create' | 'edit';
  readonly operation: 'create' | 'update';
  readonly postId: string | null;
}

export interface PostDraftStatus {
  readonly phase: 'ready' | 'checking' | 'retired';
  /** Grows whenever screens must bind again. */
  readonly epoch: number;
  readonly id: number | null;
}

/** The right of one binding to run one publish. */
export interface PostDraftLease {
  readonly binding: object;
  readonly view: DraftView;
}

/** The one draft of a session. Screens see only its snapshots. */
export interface PostDraftState {
  readonly id: number;
  readonly selection: DraftSelection;
  original: PostDraftOriginal | null;
  requestId: string;
  content: string;
  images: readonly ComposerImage[];
  metadata: PostDraftMetadata;
  /** Shown in the dialog rather than inline. */
  open: boolean;
  parked: boolean;
  exitPending: boolean;
  conflict: boolean;
  /** The author has begun: a default no longer changes the audience. */
  audienceStarted: boolean;
  defaultAudience: Audience | null;

  lease: PostDraftLease | null;
  /** Set while a create or update call runs. */
  flight: object | null;
  /** Kept unchanged until its outcome is known. */
  command: PostDraftCommand | null;
  commandState: 'pending' | 'confirmed' | 'uncertain' | null;
  /** An attempt may have arrived, so no later failure drops the command. */
  wasUncertain: boolean;
  /** The last attempt was refused for sure: repeating it leads nowhere. */
  wasRefused: boolean;
  confirmedId: string | null;
  /** The screen has reported the confirmed post. */
  saved: boolean;
  durableCleared: boolean;

  storageInspected: boolean;
  storageLoading: boolean;
  storageError: string | null;
  durableSummary: PostDraftSummary | null;
}

/** Everything that a reset puts back. */
export const blankDraft = (requestId: string) =>
  ({
    requestId,
    original: null,
    content: '',
    images: Object.freeze([]),
    metadata: emptyDraftMetadata(),
    open: false,
    parked: false,
    exitPending: false,
    audienceStarted: false,
    command: null,
    commandState: null,
    wasUncertain: false,
    wasRefused: false,
    confirmedId: null,
    saved: false,
    durableCleared: false,
    storageError: null,
    durableSummary: null,
  }) satisfies Partial<PostDraftState>;

export const newDraft = (
  id: number,
  selection: DraftSelection,
  requestId: string,
): PostDraftState => ({
  ...blankDraft(requestId),
  id,
  selection: Object.freeze(selection),
  conflict: false,
  defaultAudience: null,
  lease: null,
  flight: null,
  storageInspected: false,
  storageLoading: false,
});

/** An edit draft starts as the post that it edits. */
export function editedContent(original: PostDraftOriginal, post: PostRecord) {
  const { content, media, mentions = [], poll } = original;
  return freezeDraftValue<Partial<PostDraftState>>({
    original,
    content,
    images: media.map((image) => ({ ...image, existing: true })),
    metadata: {
      ...emptyDraftMetadata(),
      mentions: [...mentions],
      location: post.location ?? '',
      externalLink: post.external_link ?? '',
      pollQuestion: poll?.question ?? '',
      pollOptions: poll?.options ?? ['', ''],
      pollConfirmed: poll !== null,
      pollConsent: null,
    },
    open: true,
  });
}

export function applyAudienceDefault(draft: PostDraftState): void {
  const { defaultAudience: privacy, metadata } = draft;
  const isTaken = draft.audienceStarted || draft.lease || draft.flight || draft.command;
  if (!privacy || isTaken || metadata.privacyOrigin === 'explicit') return;
  if (metadata.privacy === privacy) return;
  draft.metadata = Object.freeze({ ...metadata, privacy, privacyOrigin: 'auto' });
}

/** Only for create drafts, all of whose images are files. */
export function toStoredDraft(draft: PostDraftState): StoredPostDraft {
  const { requestId, content, metadata, images, command } = draft;
  return { requestId, content, metadata, images, command } as StoredPostDraft;
}

export const isBeingSent = ({ lease, flight }: PostDraftState) => Boolean(lease || flight);

export const isDraftBusy = (draft: PostDraftState) => isBeingSent(draft) || draft.storageLoading;

const isUncertain = (draft: PostDraftState) =>
  Boolean(draft.command || draft.durableSummary?.uncertain);

export const isDiscardable = (draft: PostDraftState) => !isUncertain(draft) || draft.wasRefused;

/** As its current binding sees it. */
export function snapshotOf(draft: PostDraftState): PostDraftSnapshot {
  const { id, selection, original, content, images, metadata, requestId, open } = draft;
  const { parked, exitPending, conflict, storageLoading, storageError } = draft;
  return Object.freeze({
    ...selection,
    id,
    original,
    content,
    images,
    metadata,
    requestId,
    open,
    parked,
    exitPending,
    conflict,
    storageLoading,
    storageError,
    hasContent: draftHasContent(draft),
    commandPrivacy: draft.command?.privacy ?? null,
    available: true,
    busy: isDraftBusy(draft),
    uncertain: isUncertain(draft),
    discardable: isDiscardable(draft),
  });
}
