import type { PartitionKey } from '#storage/cache/cache.records.ts';

/** One draft for each acting context and composer. */
export interface PostDraftVaultKey {
  accountId: string;
  contextType: 'worker' | 'company';
  contextId: string;
  surface: 'home-create' | 'company-create';
}

export interface DraftMention {
  context_type: 'worker' | 'company';
  context_id: string;
  alias: string;
}

export type DraftPrivacy = 'public' | 'followers' | 'private';

/** The composer's settings of a draft. */
export interface PostDraftMetadata {
  privacy?: DraftPrivacy;
  privacyOrigin?: 'auto' | 'explicit';
  location?: string;
  externalLink?: string;
  pollQuestion?: string;
  pollOptions?: readonly string[];
  pollConfirmed?: boolean;
  pollEditing?: boolean;
  pollConsent?: null;
  composerMode?: 'compact' | 'ai';
  mentions?: readonly DraftMention[];
}

/** What is kept of the command that publishes a draft: enough to send the same one again. */
export interface DraftPublishCommand {
  request_id: string;
  content: string;
  privacy: DraftPrivacy;
  poll?: { question: string; options: readonly string[] } | null;
  location?: string;
  external_link?: string | null;
  mentions?: readonly DraftMention[];
}

export interface StoredPostDraft {
  requestId: string;
  content: string;
  metadata: PostDraftMetadata;
  images: readonly { file: Blob; request_id: string }[];
  /** The publish command whose outcome is not known. */
  command: DraftPublishCommand | null;
}

export interface PostDraftSummary {
  requestId: string;
  /** A publish was sent and nobody knows how it ended. */
  uncertain: boolean;
}

/**
 * Private drafts of posts, encrypted on the device. `assertCurrent` throws when the caller's
 * binding has ended; its error ends the operation and comes back unchanged.
 */
export interface PostDraftVault {
  peek(key: PostDraftVaultKey): Promise<PostDraftSummary | null>;
  write(key: PostDraftVaultKey, draft: StoredPostDraft, assertCurrent?: () => void): Promise<true>;
  read(key: PostDraftVaultKey, assertCurrent?: () => void): Promise<StoredPostDraft | null>;
  /** The server refused the command: the draft may change again. */
  markRejected(key: PostDraftVaultKey, requestId: string): Promise<boolean>;
  /** False when the stored draft must stay: another one, changed elsewhere, or uncertain. */
  remove(
    key: PostDraftVaultKey,
    requestId: string,
    options?: { confirmed?: boolean },
  ): Promise<boolean>;
  purgeAccount(accountId: string): Promise<void>;
}

const mebibyte = 1024 * 1024;

export const POST_DRAFT_LIMITS = Object.freeze({
  images: 8,
  imageBytes: 10 * mebibyte,
  totalBytes: 24 * mebibyte,
  jsonBytes: 128 * 1024,
});

/** Of everything that one account keeps. */
export const postDraftQuota = Object.freeze({ parts: 64, bytes: 96 * mebibyte, slots: 16 });

export interface PostDraftEnvelope {
  iv: string;
  cipher: string;
}

/** The names under which an account and one of its drafts are kept: digests, never ids. */
export interface PostDraftPlace {
  partition: string;
  slot: string;
}

/** Replaces a draft's head only while it still is the expected one, under the same key. */
export interface PostDraftHeadChange {
  keyId: string;
  /** JSON text of the stored head, "null" for none. */
  expected: string;
  head: PostDraftEnvelope;
}

export interface PostDraftPart {
  /** "body", or the number of an image. */
  part: string;
  envelope: PostDraftEnvelope;
}

export interface PostDraftRevision {
  /** Null when nothing of the draft shall stay but its head. */
  revision: string | null;
  parts: readonly PostDraftPart[];
  /** The revision that the present head names: it stays whole until the head has changed. */
  keep: string | null;
}

export interface PostDraftStorageAdapter {
  key(partition: string, create: boolean, assertCurrent?: () => void): Promise<PartitionKey | null>;
  readHead(at: PostDraftPlace): Promise<PostDraftEnvelope | null>;
  /** Null when the part is gone or damaged; an error when it cannot be read just now. */
  readRecord(at: PostDraftPlace, revision: string, part: string): Promise<PostDraftEnvelope | null>;
  commitHead(at: PostDraftPlace, change: PostDraftHeadChange): Promise<boolean>;
  /** The head moves together with all its parts, or nothing changes. */
  commitDraft(
    at: PostDraftPlace,
    change: PostDraftHeadChange,
    draft: PostDraftRevision,
    assertCurrent: () => void,
  ): Promise<boolean>;
  purge(partition: string): Promise<void>;
}
