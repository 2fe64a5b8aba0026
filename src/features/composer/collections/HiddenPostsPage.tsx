/*
 * Lists the posts that the acting profile has hidden from its feed and lets it show them again.
 * The list comes from useCollection, while a single held command carries the unhiding; the error
 * text, the lock on the buttons and the reload are all worked out from these two together. A
 * confirmed unhide takes its post off the list at once.
 */
import { useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { isAccessLost } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { actingAs, buildPostScope } from '#core/identity/actingScope.ts';
import { PostCard, PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { HideIcon, ShowIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import { CollectionFrame, CollectionUnavailable } from './CollectionFrame.tsx';
import { type CollectionProps, type CollectionRuntime, useCollection } from './useCollection.ts';

interface HiddenPostsRuntime extends CollectionRuntime {
  onOpenPost(post: { id: string }): void;
}

export default function HiddenPostsRoute({ runtime }: { runtime: HiddenPostsRuntime }) {
  const scope = buildPostScope(runtime.user, runtime.scope);
  // The key mounts the page anew when the session or the acting context changes, so a held command
  // or a success note does not pass from one profile to the next.
  if (scope) return <HiddenPostsPage key={runtime.actingKey} runtime={runtime} scope={scope} />;
  return (
    <CollectionUnavailable>
      I post nascosti non sono disponibili per questo accesso.
    </CollectionUnavailable>
  );
}

function HiddenPostsPage(props: CollectionProps<HiddenPostsRuntime>) {
  const { runtime, scope } = props;
  const list = useCollection('hidden', props);
  const { query } = list;
  const [hasUnhidden, setUnhidden] = useState(false);
  // One command serves the whole list: while it is locked, the unhide buttons of all posts and the
  // loading of more are disabled.
  const unhide = useHeldCommand({
    async send({ postId, hidden_id }: { postId: string; hidden_id: string }) {
      const { post_id } = await runtime.service.unhide({ ...actingAs(scope), hidden_id });
      // A receipt with no post id is accepted, but one that names a different post is turned into
      // an error and not taken for success.
      if (post_id !== null && post_id !== postId) throw codeError('INVALID_UNHIDE_RECEIPT');
    },
    // A post that cannot be shown again may be gone: the list, read again, tells.
    isRefusal: isAccessLost,
    onSettled({ end }, { postId }) {
      // Set from each outcome, so a later attempt that does not end as done takes the success note
      // away again.
      setUnhidden(end === 'done');
      if (end === 'done') list.remove(postId);
    },
  });
  // The page may be parked only once the list has been read and no unhide is held, or a pending
  // outcome could be left behind.
  useParkable(runtime.canParkRef, query.isSuccess && !unhide.isLocked);

  // A refused unhide counts as lost access to the whole list. The posts disappear, and neither the
  // empty state nor the button for more takes their place.
  const isDenied = list.isDenied || unhide.status === 'refused';
  const posts = isDenied ? [] : list.posts;

  // The first match wins: lost access, then an unhide whose outcome is unknown, then a failed
  // read, then a lost channel. An unconfirmed unhide comes before a failed read because the user
  // must refresh before trying again. With nothing wrong the result is false, and no error box is
  // shown.
  function failure(): string | false {
    if (isDenied) return 'L’accesso è cambiato. Riapri la pagina dal profilo attivo.';
    if (unhide.status === 'unknown') {
      return 'La modifica non è confermata. Aggiorna l’elenco prima di riprovare.';
    }
    if (list.hasFailed || list.more?.failed) {
      return 'Impossibile caricare i post nascosti. Riprova.';
    }
    return list.isChannelLost && 'Connessione non disponibile. Aggiorna l’elenco per riprovare.';
  }

  // Releases the held command as well as reading again: after an unknown outcome, it is the fresh
  // list that tells whether the post is still hidden.
  function reload(): void {
    unhide.release();
    list.reload();
  }

  const error = failure();
  return (
    <CollectionFrame
      title="Post nascosti"
      text="Questi post non compaiono nel tuo feed. Nasconderli non li elimina e non blocca chi li ha pubblicati."
      icon={HideIcon}
      isSettled={!list.isAwaited}
      isBusy={query.isFetching || unhide.status === 'sending'}
      onReload={reload}
    >
      {hasUnhidden && (
        <Note role="status" tone="green">
          Il post può comparire di nuovo nel tuo feed.
        </Note>
      )}
      {error && <ErrorBox unasked={unhide.status === 'idle'}>{error}</ErrorBox>}
      {list.isAwaited && (
        <Loading label="Caricamento post nascosti">
          <PostCardSkeleton />
        </Loading>
      )}
      {query.isSuccess && !isDenied && posts.length === 0 && !query.hasNextPage && (
        <Empty
          icon={HideIcon}
          title="Nessun post nascosto disponibile"
          text="I post eliminati o non più visibili non vengono mostrati."
        />
      )}
      {posts.map((post) => (
        <div key={post.id} className="flex flex-col gap-2 pt-2">
          <div className="flex flex-wrap items-center gap-2">
            <p className="w-full grow text-xs text-muted sm:w-auto">Nascosto dal tuo feed</p>
            {canAuthorPosts(runtime.scope) && (
              <Button
                size="sm"
                icon={ShowIcon}
                disabled={unhide.isLocked}
                onClick={() =>
                  tellOffline() ||
                  void unhide.give({ postId: post.id, hidden_id: post.hidden_entry_id! })
                }
              >
                Mostra di nuovo
              </Button>
            )}
            <Button size="sm" variant="outline" onClick={() => runtime.onOpenPost(post)}>
              Apri post
            </Button>
          </div>
          <PostCard
            forceVisitor
            post={post}
            currentUser={runtime.user}
            postWorkflow={runtime.postWorkflow}
            mediaViewer={actingAs(scope)}
            isViewActive={runtime.foreground}
          />
        </div>
      ))}
      {list.more && !isDenied && <LoadMore {...list.more} disabled={unhide.isLocked} />}
    </CollectionFrame>
  );
}
