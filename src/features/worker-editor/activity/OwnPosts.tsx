/*
 * Shows the posts of the acting profile, page by page, with the states around them. `useOwnPosts`
 * does the reading and hands back the posts, the flags and `more`; the component picks one of
 * three views from these. An error or an empty message takes the whole place only when there are
 * no posts, and otherwise the list stays with any trouble reported below it.
 */
import { useStable } from '#core/hooks/useStable.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ChatService } from '#features/chat/sync/services.records.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { PostCard, PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import type { PostCallbacks } from '#features/posts/services/postNavigation.records.ts';
import { NewsIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ownPostsPageSize } from './ownPosts.records.ts';
import { useOwnPosts } from './useOwnPosts.ts';

export interface OwnPostsProps {
  user: AccountRecord;
  scope: PostScope;
  /** Changes with the session and the context: everything then starts afresh. */
  scopeKey: string;
  /**
   * `postService` has three uses: it reads the pages, serves each card and doubles as the card's
   * comment service.
   */
  services: { postService: PostService; postWorkflow: PostWorkflow; chatService: ChatService };
  postCallbacks: PostCallbacks;
  /** The page is on screen and its session confirmed. */
  active: boolean;
}

export function OwnPosts({
  user,
  scope,
  scopeKey,
  services,
  postCallbacks,
  active,
}: OwnPostsProps) {
  const { postService, postWorkflow, chatService } = services;
  // `more` may be absent, and then neither the button nor its error is drawn. Its own `failed` is
  // separate from `hasFailed`, so a failed further page leaves the loaded ones in view.
  const { query, posts, hasFailed, busy, isAwaited, more } = useOwnPosts({
    scope,
    postService,
    scopeKey,
    active,
  });
  const callbacks = useStable({ ...postCallbacks });

  // Asked before the empty case, and only without posts: a failed refresh must not take away posts
  // that were already read.
  if (hasFailed && posts.length === 0) {
    return (
      <ErrorBox unasked busy={busy} onRetry={() => void query.refetch()}>
        Impossibile verificare i tuoi post.
      </ErrorBox>
    );
  }
  // An empty array alone proves nothing, as it is also what a first read still under way gives.
  // Only a successful query allows the claim that nothing was published.
  if (query.isSuccess && posts.length === 0) {
    return (
      <Card flush>
        <Empty icon={NewsIcon} title="Non hai ancora pubblicato aggiornamenti professionali." />
      </Card>
    );
  }
  // Reached with posts, or with none while the first answer is awaited; the two skeletons stand in
  // front of whatever posts there are.
  return (
    <div className="flex flex-col gap-2.5 px-2.5">
      {isAwaited && [0, 1].map((place) => <PostCardSkeleton key={place} />)}
      {posts.map((post) => (
        <PostCard
          key={post.id}
          {...callbacks}
          {...{ post, postService, postWorkflow, chatService }}
          currentUser={user}
          commentService={postService}
          enableSupabaseEdit
          isViewActive={active}
        />
      ))}
      {more?.failed && (
        <ErrorBox>Non è stato possibile caricare altri post. Puoi riprovare.</ErrorBox>
      )}
      {more && <LoadMore {...more}>Carica altri {ownPostsPageSize} post</LoadMore>}
    </div>
  );
}
