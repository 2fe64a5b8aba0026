import type { HintOptions, RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import type { Unsubscribe } from '#backend/hintChannels.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PostPollQuestion } from './post.records.ts';
import type { CommentReaction } from './replies.records.ts';

/** What the backend replied, not checked yet: see the rules in post and replies.records.ts. */
export interface PostReply {
  data: unknown;
}

export type PostOperation<Command> = (
  command: Command & { expected_account_id?: string },
  /** Ends the call when the screen that asked is gone. */
  guard?: { assertCurrent?: () => void },
) => Promise<PostReply>;

/** Who acts or looks on; names of the same thing must agree. */
type Named<Prefix extends string> = { [Name in `${Prefix}context_type`]?: ContextType } & {
  [Name in `${Prefix}context_id`]?: string;
};
type Actor<Role extends string = never> = Named<'' | 'actor_' | Role>;
type Viewer = Named<'viewer_'>;

interface Page {
  limit?: number;
  /** The last page's `next_cursor`, as it came. */
  cursor?: unknown;
}
interface OfPost {
  post_id: string;
}
type PostRef = { post_id: string; id?: string } | { post_id?: string; id: string };
interface ImageRef extends OfPost, Viewer {
  id: string;
  /** Instead of a viewer, on the moderators' screens. */
  moderation?: true;
}

export interface PostMention {
  context_type: ContextType;
  context_id?: string;
  alias: string;
}

export interface PostPatch {
  content?: string;
  privacy?: string;
  location?: string | null;
  external_link?: string | null;
  media_ids?: readonly string[];
  poll?: PostPollQuestion | null;
  mentions?: readonly PostMention[];
}
type Author = Actor<'author_'>;
type Revised = PostRef & { expected_revision: number | null | undefined };

interface FeedCommand extends Page, Viewer, Named<'' | 'author_'> {
  /** Later pages are asked for by cursor. */
  offset?: 0;
  feed_mode?: 'community' | 'following';
  collection?: 'saved' | 'hidden' | 'liked';
  activity_preview?: true;
}

type Report<Id extends string> = Actor<'reporter_'> & { [Name in Id]?: string } & {
  reason?: string;
  details?: string;
};

interface ModerationDecision {
  target?: 'post' | 'report';
  expected_revision: number;
  expected_content_revision?: number;
  decision_reason?: string;
  command_id?: string;
  expected_account_id?: string;
}

/** Posts as screens reach them: `postService` of the services. */
export interface PostService {
  getFeed: PostOperation<FeedCommand>;
  getFeedPosts: PostOperation<FeedCommand>;
  getDetail: PostOperation<PostRef & Viewer & { activity_preview?: true }>;
  getLikes: PostOperation<OfPost & Viewer & Page>;
  getLikedPosts: PostOperation<Actor<'liker_'> & Page & { offset?: 0 }>;
  getSavedPosts: PostOperation<Actor<'saver_'> & Page & { offset?: 0 }>;
  /** Only where live activity is switched on. */
  subscribePostActivityEvents?(
    listener: (hint: RealtimeHintEvent) => void,
    of: HintOptions,
  ): Unsubscribe;
  isPostActivityReady?(scope: Partial<HintOptions>, stamp: unknown): boolean;

  create: PostOperation<Author & PostPatch & { request_id: string }>;
  createPostWithMedia: PostOperation<Author & PostPatch & { request_id: string }>;
  updatePostWithMedia: PostOperation<Author & PostPatch & Revised>;
  deletePost: PostOperation<Author & Revised>;

  /* These name the state that is wanted, so that the same command can be sent twice. */
  togglePostLike: PostOperation<Actor<'liker_'> & OfPost & { liked: boolean }>;
  toggleSavePost: PostOperation<Actor<'saver_'> & OfPost & { saved: boolean }>;
  removeSavedPost: PostOperation<Named<''> & OfPost & { saved_entry_id: string }>;
  hidePost: PostOperation<Actor<'saver_'> & OfPost>;
  unhide: PostOperation<Actor<'saver_'> & (OfPost | { hidden_id: string })>;
  getRepostState: PostOperation<Actor<'reposter_'> & OfPost>;
  toggleRepost: PostOperation<Actor<'reposter_'> & OfPost & { reposted: boolean }>;
  getPoll: PostOperation<Actor<'voter_'> & OfPost>;
  votePoll: PostOperation<Actor<'voter_'> & OfPost & { poll_key: string; option_index: number }>;

  getComments: PostOperation<OfPost & Viewer & Page>;
  createPostComment: PostOperation<
    Author &
      OfPost & {
        client_id: string;
        content: string;
        parent_id?: string | null;
        mentions?: readonly (PostMention | string)[];
        image_asset_id?: string | null;
      }
  >;
  deletePostComment: PostOperation<Author & OfPost & { comment_id: string }>;
  toggleCommentReaction: PostOperation<
    Actor & { comment_id: string; reaction: CommentReaction | null }
  >;

  reportPost: PostOperation<Report<'post_id' | 'content_id'>>;
  reportComment: PostOperation<Report<'comment_id' | 'commentId' | 'content_id'>>;
  listPending: PostOperation<Page & { queue?: 'posts' | 'reports' }>;
  updateModerationStatus(
    id: string,
    status: 'approved' | 'rejected' | 'reviewed' | 'dismissed' | 'actioned',
    decision: ModerationDecision,
    guard?: { assertCurrent?: () => void },
  ): Promise<PostReply>;
}

/** What only the post workflow uses: pictures, and whether people can be mentioned. */
export interface PostMediaService {
  savePostMedia: PostOperation<Named<''> & { request_id: string; file: Blob }>;
  getPostMediaStatus: PostOperation<Named<''> & { request_id: string }>;
  getPostMediaDraftUrl: PostOperation<Named<''> & { id: string }>;
  deletePostMedia: PostOperation<Named<''> & { id: string }>;
  getPostMediaUrl: PostOperation<ImageRef>;
  getPostCommentMediaUrl: PostOperation<ImageRef & { comment_id: string }>;
  getPostMentionCapabilities: PostOperation<Actor<'author_'>>;
}
