/*
 * Sends posts to a backend that takes images and posts in separate calls, and keeps posts written
 * offline in local storage. Direct and queued posts share one path: upload, check that the send is
 * still wanted, write, then tell the feed. A queued post leaves storage only after its send has
 * succeeded. The queue is read afresh before each change, so a post added during a flush is kept.
 */
import type { QueryClient } from '@tanstack/react-query';
import { codeError } from '#core/data/errors.ts';
import { actingAs, isSamePostScope, type PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { feedEvents } from '#features/posts/feed/feedEvents.controller.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import type { PostFields } from '../workflow/postWorkflow.records.ts';

export type WritingTool = 'improve' | 'shorten' | 'professional';

/** The services of a backend from before the post workflow. The present one has none of them. */
export interface LegacyServices {
  uploadFile(file: Blob): Promise<{ file_url: string }>;
  createPostWithMedia(command: object): Promise<{ post?: PostRecord }>;
  updatePostWithMedia(command: object): Promise<{ post?: PostRecord }>;
  vesk: Record<WritingTool, (text: string) => Promise<{ ok: boolean; data?: string }>>;
}

/** A post that was written offline. All its images are uploaded already. */
interface PendingPost extends Pick<PostFields, 'content' | 'privacy' | 'poll' | 'location'> {
  scope: PostScope;
  contextType: string;
  contextId: string;
  /**
   * Also what a flush finds the post by when taking it off the queue.
   */
  optimisticId: string;
  images: readonly ComposerImage[];
  externalLink: string | null;
  createdAt: number;
}

type Progress = (position: number, percent: number) => void;

const storageKey = 'pending_posts';
const uploadTries = 3;

function readPendingPosts(): PendingPost[] {
  try {
    // No entry, broken JSON and a value that is no list all count as an empty queue.
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '[]');
    return Array.isArray(stored) ? (stored as PendingPost[]) : [];
  } catch {
    return [];
  }
}

const writePendingPosts = (posts: PendingPost[]) =>
  localStorage.setItem(storageKey, JSON.stringify(posts));

export const queuePendingPost = (post: PendingPost) =>
  writePendingPosts([...readPendingPosts(), post]);

export function toPendingPost(
  { content, privacy, poll, location, external_link: externalLink = null }: PostFields,
  images: readonly ComposerImage[],
  scope: PostScope,
): PendingPost {
  const createdAt = Date.now();
  const { contextType, contextId } = scope;
  const written = { content, privacy, poll, location, externalLink, images, createdAt };
  return { ...written, scope, contextType, contextId, optimisticId: `temp-${createdAt}` };
}

/** The addresses in order, without those of images that failed three times. */
export async function legacyUploadImages(
  services: Pick<LegacyServices, 'uploadFile'>,
  images: readonly ComposerImage[],
  onProgress: Progress = () => {},
): Promise<string[]> {
  async function upload({ existing, url, file }: ComposerImage, position: number) {
    // An image with an address is done already, and one without a file has nothing to send. If it
    // has no address either, the filter below drops it.
    if ((existing && url) || !file) return url;
    onProgress(position, 30);
    // A rejected upload counts as a failed try instead of rejecting the whole batch. Three
    // failures mean two pauses of 500 ms, then -1 as progress.
    for (let attempt = 1; attempt <= uploadTries; attempt += 1) {
      const reply = await services.uploadFile(file).catch(() => null);
      if (reply) {
        onProgress(position, 100);
        return reply.file_url;
      }
      if (attempt < uploadTries) await new Promise((resolve) => setTimeout(resolve, 500));
    }
    onProgress(position, -1);
    return undefined;
  }
  // The images upload side by side, yet `Promise.all` keeps their order: if the second of three
  // fails, the first and third remain in that order.
  return (await Promise.all(images.map(upload))).filter((url) => url !== undefined);
}

interface LegacySender {
  services: LegacyServices;
  queryClient: QueryClient;
  assertCurrent(): void;
  onProgress?: Progress;
}

/** Creates the post, or changes the one with `postId`. No request id: a retry may create it twice. */
export async function sendLegacyPost(
  { scope, images, content, privacy, poll = null, location = '', externalLink }: PendingPost,
  { services, queryClient, assertCurrent, onProgress }: LegacySender,
  postId?: string,
): Promise<PostRecord> {
  const file_urls = await legacyUploadImages(services, images, onProgress);
  // Uploads can take long, so the check comes after them, right before the write. When it throws,
  // images may have been uploaded but no post is created or changed.
  assertCurrent();
  const fields = { content, privacy, poll, location, external_link: externalLink, file_urls };
  const { post } = await (postId
    ? services.updatePostWithMedia({ ...fields, ...actingAs(scope), post_id: postId })
    : services.createPostWithMedia({
        ...fields,
        expected_account_id: scope.accountId,
        author_context_type: scope.contextType,
        author_context_id: scope.contextId,
      }));
  // Thrown before the feed hears anything; in a flush it also keeps the post in the queue.
  if (!post?.id) throw codeError('INVALID_POST_RESPONSE');
  invalidateFeedScope(queryClient, scope, post.id);
  feedEvents.emit({ type: postId ? 'UPDATE' : 'CREATE', post, scope, skipFeedRealtimePatch: true });
  return post;
}

/**
 * A `File` does not survive JSON, so a queued image that is not `existing` would have no content
 * to upload. A post without images passes.
 */
const canFlushPendingPost = (post: PendingPost, scope: PostScope) =>
  isSamePostScope(post.scope, scope) && post.images.every((image) => image.existing);

/**
 * Shared by all callers: a second flush returns at once, without waiting, so the same queue is not
 * sent twice side by side.
 */
let isFlushing = false;

/** Sends the scope's queued posts in the order written, until one fails. */
export async function flushPendingPosts(scope: PostScope, sender: LegacySender): Promise<void> {
  if (isFlushing) return;
  isFlushing = true;
  try {
    for (const post of readPendingPosts().filter((queued) => canFlushPendingPost(queued, scope))) {
      await sendLegacyPost(post, sender);
      // Taken off one at a time: if the second of three fails, the first is gone already and will
      // not be sent again.
      writePendingPosts(readPendingPosts().filter((one) => one.optimisticId !== post.optimisticId));
    }
  } catch {
    // It stays queued, with those behind it, until the network returns once more.
  } finally {
    isFlushing = false;
  }
}
