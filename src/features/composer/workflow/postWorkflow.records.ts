import { createBackendError } from '#core/data/errors.ts';
import { contextType, having, oneOf, text } from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import type { NewComment } from '#features/posts/adapter/commandTypes.records.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostPollQuestion, PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostMediaService, PostService } from '#features/posts/adapter/postService.records.ts';
import type { MentionCapabilities } from '#features/posts/adapter/replies.records.ts';

export const isAudience = oneOf('public', 'followers', 'private');
export type Audience = 'public' | 'followers' | 'private';

/** An uploaded image (`id`), or one still to upload (`file` with its `request_id`). */
export interface ImageItem {
  readonly id?: string;
  readonly file?: Blob;
  readonly request_id?: string;
}

export interface PostFields extends Acting {
  content?: string;
  privacy: Audience;
  poll?: PostPollQuestion | null;
  location?: string;
  external_link?: string | null;
  images?: readonly ImageItem[];
  mentions?: readonly PostMention[];
}

export interface CreatePostCommand extends PostFields {
  /** One for each intent: every retry carries the same. */
  request_id: string;
}

export interface UpdatePostCommand extends PostFields {
  post_id: string;
  expected_revision: number;
}

export interface CommentCommand
  extends Acting,
    Pick<NewComment, 'client_id' | 'post_id' | 'content' | 'parent_id' | 'mentions'> {
  image?: ImageItem | null;
}

export interface WorkflowOptions {
  assertCurrent?: () => void;
}

export interface PublishOptions extends WorkflowOptions {
  /** Waited for once the pictures are there: no attempt that fails before it has published anything. */
  beforeSend?: () => Promise<void>;
}

export interface UpdateOptions extends PublishOptions {
  /** Changes `privacy` and leaves text, images, poll and mentions as they are. */
  audienceOnly?: boolean;
}

export interface PostEditing {
  create(command: CreatePostCommand, options?: PublishOptions): Promise<PostReceipt>;
  update(command: UpdatePostCommand, options?: UpdateOptions): Promise<PostReceipt>;
  createComment(
    command: CommentCommand,
    options?: WorkflowOptions,
  ): ReturnType<PostService['createPostComment']>;
  deleteComment(
    command: Parameters<PostService['deletePostComment']>[0],
    options?: WorkflowOptions,
  ): ReturnType<PostService['deletePostComment']>;
  delete: Alone<PostService['deletePost']>;
  getDraftUrl: Alone<PostMediaService['getPostMediaDraftUrl']>;
  discardDraft: Alone<PostMediaService['deletePostMedia']>;
  getMentionSupport(scope: Acting, options?: WorkflowOptions): Promise<MentionCapabilities>;
}

/** What editors and cards do with posts: `postWorkflow` of the services. */
export interface PostWorkflow extends PostEditing {
  getPostUrl: Alone<PostMediaService['getPostMediaUrl']>;
  getCommentUrl: Alone<PostMediaService['getPostCommentMediaUrl']>;
  /** The device's copies of pictures, where the shell has bound them to the account. */
  readonly localImages?: LocalImageCache | null;
}

/** The same call without its guard. */
type Alone<Call extends (command: never, ...rest: never[]) => unknown> = (
  command: Parameters<Call>[0],
) => ReturnType<Call>;

export interface PostReceipt {
  success: true;
  post: PostRecord;
  already_applied?: boolean | null;
}

const named = text(1, undefined, /\S/);
const account = having({ expected_account_id: named });
const editor = having({ context_type: contextType, context_id: named, expected_account_id: named });
const scopeRequired = () => createBackendError(400, 'POST_EDITOR_SCOPE_REQUIRED');

export function editorScope(command: object): Acting {
  if (!editor(command)) throw scopeRequired();
  const { context_type, context_id, expected_account_id } = command;
  return { context_type, context_id, expected_account_id };
}

export function requireAccount(command: object): void {
  if (!account(command)) throw scopeRequired();
}
