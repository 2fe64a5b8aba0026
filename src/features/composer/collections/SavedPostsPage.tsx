/*
 * Lists the posts saved by the acting profile, which can be opened or, if the role allows it,
 * removed from the saved ones. The list comes from useCollection and the removals from useUnsave,
 * whose service is also what the cards work with. Each failed removal gets its own notice above
 * the posts, with either a reload or a new attempt.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingAs, buildPostScope } from '#core/identity/actingScope.ts';
import { PostCard, PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import type { PostCardProps } from '#features/posts/card/usePostCard.ts';
import { rememberFlag, saves } from '#features/posts/interactions/postFlags.adapter.ts';
import type { PostCallbacks } from '#features/posts/services/postNavigation.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { SaveIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import { CollectionFrame, CollectionUnavailable } from './CollectionFrame.tsx';
import { type CollectionProps, type CollectionRuntime, useCollection } from './useCollection.ts';
import { useUnsave } from './useUnsave.ts';

interface SavedPostsRuntime extends CollectionRuntime, Pick<PostCardProps, 'chatService'> {
  postCallbacks: PostCallbacks;
}

export default function SavedPostsRoute({ runtime }: { runtime: SavedPostsRuntime }) {
  const scope = buildPostScope(runtime.user, runtime.scope);
  // This check comes before the one for the scope: without the subscription the page cannot open,
  // so waiting for the profile would be pointless.
  if (!runtime.service.subscribePostActivityEvents) {
    return (
      <CollectionUnavailable>
        Non è possibile aprire i post salvati. Riprova dalla Home.
      </CollectionUnavailable>
    );
  }
  // A missing scope is shown as a wait and not as a refusal; the page follows once a scope can be
  // built.
  if (!scope) return <Loading label="Attendi la verifica del profilo…" />;
  // The key starts the page afresh for another session or acting context, so failed removals of
  // one profile are not shown to the next.
  return <SavedPostsPage key={runtime.actingKey} runtime={runtime} scope={scope} />;
}

function SavedPostsPage(props: CollectionProps<SavedPostsRuntime>) {
  const { runtime, scope } = props;
  const client = useQueryClient();
  const list = useCollection('saved', props);
  const { query, posts } = list;
  // The cards get removal.service and not runtime.service, for posts and comments alike, so what
  // is done on a card passes through this hook.
  const removal = useUnsave(props, list);
  const { onOpenSupabaseDetail, onOpenSupabaseProfile, onSupabaseDeleted } = runtime.postCallbacks;
  // Just these three callbacks are spread onto the cards. The button below each card calls
  // onOpenSupabaseDetail directly.
  const callbacks = useStable({ onOpenSupabaseDetail, onOpenSupabaseProfile, onSupabaseDeleted });
  // Without this right the cards are shown as to a visitor, with the acting scope as their media
  // viewer, and a note explains that the posts can only be read.
  const mayWrite = canAuthorPosts(runtime.scope);
  const { hasFailed, busy, isAwaited, more } = list;
  // Passed as a function, so the state of the query and of the removals is looked at when it is
  // called.
  useParkable(runtime.canParkRef, () => query.isSuccess && !removal.isBusy);

  // Conflicts are forgotten first, since their notices ask for exactly this reload and would
  // otherwise outlive it.
  function reload(): void {
    removal.forgetConflicts();
    list.reload();
  }

  // Serves the failures that are not conflicts; a conflict needs a fresh list before the user
  // chooses again. After a success the post is also remembered as not saved, because this attempt
  // starts from the notice and not from the card. The rejection is swallowed on purpose, which
  // keeps it from surfacing as an unhandled one.
  const retry = (postId: string) =>
    removal.unsave(postId).then(
      () => rememberFlag(client, saves, scope, postId, { is_saved: false }),
      // The attempt's own notice says so.
      () => {},
    );

  return (
    <CollectionFrame
      title="Post salvati"
      text="I salvataggi appartengono al profilo attivo. Qui trovi solo i post che puoi ancora vedere."
      icon={SaveIcon}
      isSettled={!isAwaited}
      isBusy={query.isFetching || removal.isBusy}
      onReload={reload}
    >
      {hasFailed && (
        <ErrorBox unasked busy={busy} onRetry={reload}>
          Non è stato possibile caricare i post salvati.
        </ErrorBox>
      )}
      {removal.failures.map(({ postId, status }) =>
        status === 'conflict' ? (
          <ErrorBox key={postId} retryLabel="Aggiorna elenco" onRetry={reload}>
            Il salvataggio è cambiato. Aggiorna l’elenco prima di scegliere di nuovo.
          </ErrorBox>
        ) : (
          <CommandNotice key={postId} retryLabel="Riprova rimozione" onRetry={() => retry(postId)}>
            La rimozione dai salvati non è confermata. Riprova per completarla.
          </CommandNotice>
        ),
      )}
      {isAwaited && (
        <Loading label="Caricamento post salvati">
          <PostCardSkeleton />
        </Loading>
      )}
      {query.isSuccess && posts.length === 0 && !query.hasNextPage && (
        <Empty icon={SaveIcon} title="Non ci sono post salvati disponibili per questo profilo." />
      )}
      {!mayWrite && <Note>Il tuo ruolo può leggere i post salvati, ma non può rimuoverli.</Note>}
      {posts.map((post) => (
        <div key={post.id} className="flex flex-col gap-2">
          <PostCard
            {...callbacks}
            post={post}
            currentUser={runtime.user}
            forceVisitor={!mayWrite}
            mediaViewer={mayWrite ? null : actingAs(scope)}
            postService={removal.service}
            commentService={removal.service}
            postWorkflow={runtime.postWorkflow}
            chatService={runtime.chatService}
            isViewActive={runtime.foreground}
          />
          <Button size="sm" className="self-end" onClick={() => onOpenSupabaseDetail(post)}>
            Apri post
          </Button>
        </div>
      ))}
      {more?.failed && (
        <ErrorBox>Non è stato possibile caricare altri post. Puoi riprovare.</ErrorBox>
      )}
      {more && <LoadMore {...more}>Carica altri post</LoadMore>}
    </CollectionFrame>
  );
}
