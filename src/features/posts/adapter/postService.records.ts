/*
 * Gives the types of the post services that screens call. Most of the methods are derived from the
 * operation tables, so a change to `postCalls` or `postMediaCalls` changes these types as well.
 * Written out here are the methods whose arguments or results need a shape of their own.
 */
import type { CallGuard, Operations } from '#backend/call.records.ts';
import type { HintOptions, RealtimeHintEvent, Unsubscribe } from '#backend/hintChannels.records.ts';
import type { Actor, ModerationDecision, Page } from './commandTypes.records.ts';
import type { FeedPage } from './post.records.ts';
import type { postCalls, postMediaCalls } from './postCalls.records.ts';

/**
 * `offset` may only be 0, so a later page cannot be asked for by offset; `getFeed` refuses other
 * offsets at run time too.
 */
type CollectionCommand<Role extends string> = Actor<Role> &
  Page & { offset?: 0; expected_account_id?: string };

export interface PostIdPage extends Pick<FeedPage, 'next_cursor'> {
  has_more?: boolean | null;
  post_ids: string[];
}
/**
 * Each item ties a saved entry to its post. The entry's own id can be missing, so callers must
 * handle null and undefined.
 */
interface SavedPage extends PostIdPage {
  items: { id: string | null | undefined; post_id: string }[];
}

/** Posts as screens reach them: `postService` of the services. */
export interface PostService extends Operations<typeof postCalls> {
  getLikedPosts(command: CollectionCommand<'liker_'>): Promise<PostIdPage>;
  getSavedPosts(command: CollectionCommand<'saver_'>): Promise<SavedPage>;
  /** Only where live activity is switched on. */
  subscribePostActivityEvents?(
    listener: (hint: RealtimeHintEvent) => void,
    of: HintOptions,
  ): Unsubscribe;
  /**
   * Optional like the subscription above, so callers must test that it exists before calling it.
   */
  isPostActivityReady?(scope: Partial<HintOptions>, stamp: unknown): boolean;
  /**
   * Takes the id and status as separate arguments, with the rest of the decision in an object.
   */
  updateModerationStatus(
    id: string,
    status: 'approved' | 'rejected' | 'reviewed' | 'dismissed' | 'actioned',
    decision: ModerationDecision,
    guard?: CallGuard,
  ): Promise<{ data: unknown }>;
}

export type PostMediaService = Operations<typeof postMediaCalls>;
