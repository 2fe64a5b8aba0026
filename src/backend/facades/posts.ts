/*
 * Assembles the post service from groups of operations, checking each required group as it is
 * added. Saved-post removal depends on the adapter, live activity on the caller's option.
 */
import { expose, exposeCapabilities, type Offered } from '../boundaries.ts';
import type { OperationOf } from '../manifest.ts';

/**
 * Kept as literal names, because both the service's type and the groups exposed at run time are
 * taken from this one list.
 */
const interactions = [
  'post.likes',
  'post.comments_text',
  'post.moderation',
  'post.reposts',
  'post.polls',
  'post.comment_reactions',
] as const;

type PostOperation = OperationOf<
  'post.text_core' | 'post.feed_collections' | (typeof interactions)[number]
>;

type PostServiceOf<P> = Readonly<
  Offered<P, PostOperation | 'removeSavedPost'> &
    Partial<Offered<P, OperationOf<'post.activity_events'>>>
>;

/** Posts and what people do with them; live activity only where it is switched on. */
export function createPostServiceFacade<P extends object>(
  posts: P,
  { activityEvents = false }: { activityEvents?: boolean } = {},
): PostServiceOf<P> {
  // Spreading `false` adds nothing, so an optional member that is off is absent rather than
  // undefined.
  return Object.freeze({
    ...exposeCapabilities(posts, 'post.text_core', 'post.feed_collections'),
    ...('removeSavedPost' in posts && expose('post.feed_collections', posts, ['removeSavedPost'])),
    ...(activityEvents && exposeCapabilities(posts, 'post.activity_events')),
    ...exposeCapabilities(posts, ...interactions),
  }) as PostServiceOf<P>;
}
