import { codeError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  contextType,
  exact,
  flag,
  hash,
  having,
  integer,
  list,
  maybe,
  nullable,
  oneOf,
  optional,
  type Rule,
  text,
  uuid,
  uuidString,
} from '#core/data/exact.ts';
import { normalizePostMentions } from '#features/posts/adapter/mentions.records.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PartitionKey } from '#storage/cache/cache.records.ts';
import type { Bytes, Sealed } from '../crypto.ts';

const mebibyte = 1024 * 1024;

export const POST_DRAFT_LIMITS = Object.freeze({
  images: 8,
  imageBytes: 10 * mebibyte,
  totalBytes: 24 * mebibyte,
  jsonBytes: 128 * 1024,
});

/** Of everything that one account keeps. */
const postDraftQuota = Object.freeze({ parts: 64, bytes: 96 * mebibyte, slots: 16 });

const name = text(1, 120);
/** One draft for each acting context and composer. */
export const postDraftVaultKey = having({
  accountId: name,
  contextType,
  contextId: name,
  surface: oneOf('home-create', 'company-create'),
});
export type PostDraftVaultKey = Checked<typeof postDraftVaultKey>;

const privacy = oneOf('public', 'followers', 'private');
const someText = text(0, 10_000);
const someOptions = list(someText, 10);
const mentions = list(having({ alias: text() }) as Rule<PostMention>);

function bearsMentions(content: string, found: readonly PostMention[] = []): boolean {
  try {
    normalizePostMentions(found, content);
    return true;
  } catch {
    return false;
  }
}

const metadata = also(
  exact({
    privacy: optional(privacy),
    privacyOrigin: optional(oneOf('auto', 'explicit')),
    location: optional(someText),
    externalLink: optional(someText),
    pollQuestion: optional(someText),
    pollOptions: optional(someOptions),
    pollConfirmed: optional(flag),
    pollEditing: optional(flag),
    pollConsent: optional(oneOf(null)),
    composerMode: optional(oneOf('compact', 'ai')),
    mentions: optional(mentions),
  }),
  // Whether the text still bears them is asked when it is published.
  (settings) => {
    const aliases = settings.mentions?.map(({ alias }) => `@${alias}`).join(' ') ?? '';
    return bearsMentions(aliases, settings.mentions);
  },
);
/** The composer's settings of a draft. */
export type PostDraftMetadata = Checked<typeof metadata>;

const content = text(0, 60_000);
const command = also(
  exact({
    request_id: uuidString,
    content,
    privacy,
    poll: maybe(having({ question: someText, options: someOptions })),
    location: optional(someText),
    external_link: maybe(someText),
    mentions: optional(mentions),
  }),
  (given) => bearsMentions(given.content, given.mentions),
);
/** What is kept of the command that publishes a draft: enough to send the same one again. */
export type DraftPublishCommand = Checked<typeof command>;
export const publishCommandMembers = [
  'request_id',
  'content',
  'privacy',
  'poll',
  'location',
  'external_link',
  'mentions',
] as const satisfies readonly (keyof DraftPublishCommand)[];

export interface StoredPostDraft {
  /** Of the publish; the same for every attempt. */
  requestId: string;
  content: string;
  metadata: PostDraftMetadata;
  images: readonly { file: Blob; request_id: string }[];
  /** The publish command whose outcome is not known. */
  command: DraftPublishCommand | null;
}

/** A draft as it is encrypted, its images apart. */
export const postDraftBody = also(
  exact({
    version: oneOf(1),
    requestId: uuidString,
    content,
    metadata,
    images: list(
      exact({
        digest: hash,
        request_id: uuidString,
        type: oneOf('image/jpeg', 'image/png', 'image/webp'),
        size: integer(1, POST_DRAFT_LIMITS.imageBytes),
        name: text(0, 255),
      }),
      POST_DRAFT_LIMITS.images,
    ),
    command: nullable(command),
  }),
  ({ requestId, images, command }) =>
    new Set(images.map(({ request_id }) => request_id)).size === images.length &&
    (!command || command.request_id === requestId),
);
export type PostDraftBody = Checked<typeof postDraftBody>;

/** What a slot holds now. "committed" stays as a mark that its request has been published. */
export const postDraftHead = exact({
  version: oneOf(1),
  state: oneOf('saved', 'pending', 'rejected', 'committed'),
  requestId: uuidString,
  revision: uuid,
  bytes: integer(0, POST_DRAFT_LIMITS.totalBytes),
  intentDigest: nullable(hash),
});
export type PostDraftHead = Checked<typeof postDraftHead>;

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
  /** False for a draft that has been published or deleted meanwhile: nothing is kept of it. */
  write(
    key: PostDraftVaultKey,
    draft: StoredPostDraft,
    assertCurrent?: () => void,
  ): Promise<boolean>;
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

/**
 * What an account has typed and not sent, encrypted beside its drafts. Each page of the browser has a
 * record of its own, so that none writes over the text of another.
 */
export interface TypedTextVault {
  listTyped(accountId: string): Promise<readonly string[]>;
  /** Null for a record that is gone or cannot be opened. */
  readTyped(accountId: string, page: string): Promise<unknown>;
  /** Null removes the record, with its files. */
  writeTyped(accountId: string, page: string, texts: unknown): Promise<void>;
  /** Files that wait with the texts, by the names under which these mention them. */
  readTypedFile(accountId: string, page: string, name: string): Promise<Bytes | null>;
  /** Keeps these of the page and no others, as far as there is room. */
  writeTypedFiles(accountId: string, page: string, files: ReadonlyMap<string, Blob>): Promise<void>;
  /** Whether a post waits to be taken up again, or any page holds a text. */
  hasUnsent(accountId: string): Promise<boolean>;
}

export type PrivateVault = PostDraftVault & TypedTextVault;

/** The names under which an account and one of its drafts are kept: digests, never ids. */
export interface PostDraftPlace {
  partition: string;
  slot: string;
}

/** Replaces a draft's head only while it still is the expected one, under the same key. */
interface PostDraftHeadChange {
  keyId: string;
  /** JSON text of the stored head, "null" for none. */
  expected: string;
  head: Sealed;
}

export interface PostDraftPart {
  /** "body", or the number of an image. */
  part: string;
  envelope: Sealed;
}

export interface PostDraftRevision {
  /** Null when nothing of the draft shall stay but its head. */
  revision: string | null;
  parts: readonly PostDraftPart[];
  /** The revision that the present head names: it stays whole until the head has changed. */
  keep: string | null;
}

/** What rests beside an account's key: the head of each of its drafts. */
export interface PostDraftHeads {
  id: string;
  heads: Readonly<Record<string, Sealed>>;
}

/** What a page has typed: its "text", and each file that waits with it. */
export interface TypedPart {
  page: string;
  part: string;
}

/** Of a typed text or its file. Without that key nobody could ever read it, so it is not written then. */
export interface TypedWriting {
  keyId: string;
  envelope: Sealed;
}

export interface PostDraftStorageAdapter {
  key(partition: string, create: boolean): Promise<(PartitionKey & PostDraftHeads) | null>;
  /** Null when the part is gone or damaged; an error when it cannot be read just now. */
  readRecord(at: PostDraftPlace, revision: string, part: string): Promise<Sealed | null>;
  commitHead(at: PostDraftPlace, change: PostDraftHeadChange): Promise<boolean>;
  /** The head moves together with all its parts, or nothing changes. */
  commitDraft(
    at: PostDraftPlace,
    change: PostDraftHeadChange,
    draft: PostDraftRevision,
    assertCurrent: () => void,
  ): Promise<boolean>;
  listTyped(partition: string): Promise<readonly TypedPart[]>;
  writeTyped(partition: string, at: TypedPart, writing: TypedWriting | null): Promise<void>;
  purge(partition: string): Promise<void>;
}

export const partName = ({ partition, slot }: PostDraftPlace, revision: string, part: string) =>
  [partition, slot, revision, part].join('.');

/** A page's typed texts lie among the parts of drafts, whose slots are digests. */
export const typedPlace = (partition: string): PostDraftPlace => ({ partition, slot: 'typed' });
export const typedName = (partition: string, { page, part }: TypedPart) =>
  partName(typedPlace(partition), page, part);
export function typedPartsOf(partition: string, names: readonly string[]): TypedPart[] {
  const start = typedName(partition, { page: '', part: '' }).slice(0, -1);
  return names
    .filter((name) => name.startsWith(start))
    .map((name) => {
      const [page, part] = name.slice(start.length).split('.') as [string, string];
      return { page, part };
    });
}

/** The record with one head replaced; null when it is not the expected one, or no slot is left. */
export function withHead<R extends PostDraftHeads>(
  record: R | null | undefined,
  { slot }: PostDraftPlace,
  { keyId, expected, head }: PostDraftHeadChange,
): R | null {
  if (record?.id !== keyId) return null;
  const current = record.heads[slot] ?? null;
  if (JSON.stringify(current) !== expected) return null;
  if (!current && Object.keys(record.heads).length >= postDraftQuota.slots) return null;
  return { ...record, heads: { ...record.heads, [slot]: head } };
}

/** `sizes` are those of all parts that the account would keep then. */
export function assertPostDraftQuota(sizes: readonly number[]): void {
  const bytes = sizes.reduce((sum, size) => sum + size, 0);
  if (sizes.length > postDraftQuota.parts || bytes > postDraftQuota.bytes) {
    throw draftsUnavailable();
  }
}

/** Drafts that may not be kept, and stored ones that cannot be trusted. */
export const draftRefused = () =>
  Object.assign(
    new Error('Impossibile salvare la bozza privata sul dispositivo. La bozza resta aperta.'),
    { code: 'POST_DRAFT_STORAGE_FAILED' },
  );

export const draftsUnavailable = () => codeError('POST_DRAFT_STORAGE_UNAVAILABLE');
