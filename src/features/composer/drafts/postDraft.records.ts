import { contextType, having, oneOf, text } from '#core/data/exact.ts';
import { type ActiveContext, isActingRole } from '#core/identity/scope.ts';
import type { PostDraftMetadata as StoredMetadata } from '#storage/drafts/draft.records.ts';
import type { Audience } from '../workflow/postWorkflow.records.ts';
import type { PostDraftOriginal } from './draftOriginal.records.ts';
import { freezeDraftValue } from './draftValues.records.ts';

/** The composer's settings. Edit drafts, which are never stored, have two more than the vault keeps. */
export interface PostDraftMetadata extends Omit<StoredMetadata, 'pollConsent'> {
  /** The change of the poll for which the author has agreed to lose its votes. */
  pollConsent?: string | null;
  /** The editor of a published post's audience has taken the draft over. */
  publishedAudience?: boolean;
}

/** A picture of a draft: one chosen now, or one that the edited post has already. */
export interface ComposerImage {
  readonly file?: Blob;
  readonly request_id?: string;
  readonly previewUrl?: string;
  readonly url?: string;
  readonly id?: string;
  readonly order?: number;
  readonly existing?: boolean;
}

/** A draft as screens see it. */
export interface PostDraftSnapshot {
  readonly id: number | null;
  readonly operation: 'create' | 'update' | null;
  readonly surface: 'home-create' | 'company-create' | 'edit' | null;
  readonly postId: string | null;
  /** The edited post as it was read. */
  readonly original: PostDraftOriginal | null;
  readonly content: string;
  readonly images: readonly ComposerImage[];
  readonly metadata: PostDraftMetadata;
  readonly hasContent: boolean;
  /** Of the publish; the same for every attempt. */
  readonly requestId: string | null;
  readonly commandPrivacy: Audience | null;
  readonly open: boolean;
  readonly available: boolean;
  readonly busy: boolean;
  /** A publish was sent and nobody knows how it ended. */
  readonly uncertain: boolean;
  /** False while deleting it could lose a publish that may still complete. */
  readonly discardable: boolean;
  /** The edited post has changed since. */
  readonly conflict: boolean;
  /** Set aside, to be taken up again later. */
  readonly parked: boolean;
  readonly exitPending: boolean;
  readonly storageLoading?: boolean;
  readonly storageError?: string | null;
}

export const emptyDraftMetadata = (): PostDraftMetadata =>
  freezeDraftValue<PostDraftMetadata>({
    location: '',
    externalLink: '',
    pollQuestion: '',
    pollOptions: ['', ''],
    pollConfirmed: false,
    pollEditing: false,
    composerMode: 'compact',
    mentions: [],
  });

/** What a screen sees that has no draft, or not any more. */
export const emptyDraftSnapshot = freezeDraftValue<PostDraftSnapshot>({
  id: null,
  operation: null,
  surface: null,
  postId: null,
  original: null,
  content: '',
  images: [],
  metadata: emptyDraftMetadata(),
  hasContent: false,
  requestId: null,
  commandPrivacy: null,
  open: false,
  available: false,
  busy: false,
  uncertain: false,
  discardable: false,
  conflict: false,
  parked: false,
  exitPending: false,
});

interface DraftContent extends Pick<PostDraftSnapshot, 'content' | 'images' | 'metadata'> {
  /** What would be published, while it is not known to be. */
  command: object | null;
  /** Found on the device. */
  durableSummary: object | null;
}

/** Whether anything would be lost with it. */
export function draftHasContent(draft: DraftContent): boolean {
  const { location, externalLink, pollQuestion, pollOptions, pollConfirmed } = draft.metadata;
  return Boolean(
    draft.content.trim() ||
      draft.images.length ||
      location ||
      externalLink ||
      pollQuestion ||
      pollOptions?.some(Boolean) ||
      pollConfirmed ||
      draft.command ||
      draft.durableSummary,
  );
}

export const canAuthorPosts = ({
  context_type,
  role,
}: Pick<ActiveContext, 'context_type' | 'role'>) =>
  role === 'owner' || (context_type === 'company' && isActingRole(role));

const readyScope = having({
  isReady: oneOf(true),
  context_type: contextType,
  context_id: text(1),
  role: text(1),
  authority_version: text(64, 64, /^[0-9a-f]+$/i),
});

/** With another key a draft belongs to another context and must not be shown; null owns none. */
export const draftOwnerKey = (
  scope: Pick<
    ActiveContext,
    'isReady' | 'context_type' | 'context_id' | 'role' | 'authority_version'
  >,
): string | null =>
  readyScope(scope) ? JSON.stringify([scope.context_type, scope.context_id]) : null;
