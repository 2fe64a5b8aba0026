/*
 * Offers up to 20 recent posts to share and returns only the chosen post's id. One resource read
 * fills the sheet, and loading, failure, an empty list and the rows each follow from its value and
 * error. Choosing calls the owner straight away, with no second check of the post here.
 */
import { useResource } from '#core/hooks/useResource.ts';
import { type PostScope, viewingAs } from '#core/identity/actingScope.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { usePicturedAuthor } from '#features/posts/author/usePicturedAuthor.ts';
import { postAuthorOf } from '#features/posts/card/card.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';

interface PickerProps {
  service: PostService;
  scope: PostScope;
  onSelect(postId: string): void;
  onClose(): void;
}

/**
 * Array.from splits by code point, so the cut cannot half an emoji stored as two code units. A
 * text of 120 such emoji keeps 100 of them, where a plain slice(0, 100) would keep 50.
 */
const excerpt = (text: string) => Array.from(text).slice(0, 100).join('');

export function SharedPostPicker({ service, scope, onSelect, onClose }: PickerProps) {
  const feed = useResource({
    key: 'recent posts',
    // The guard handed in by the resource goes along with the request, so the service can check
    // that the read is still wanted.
    read: (assertCurrent) => service.getFeed({ ...viewingAs(scope), limit: 20 }, { assertCurrent }),
  });
  // Undefined until there is a value, which is what tells loading apart from an empty list. The
  // slice holds the limit even if the answer brings more.
  const posts = feed.value?.items.slice(0, 20);
  return (
    <Sheet
      flush
      height={75}
      onClose={onClose}
      title="Condividi un post"
      description="Scegli tra i post recenti visibili al tuo profilo."
      footer={<Button onClick={onClose}>Chiudi scelta post</Button>}
    >
      {feed.error ? (
        <ErrorBox className="m-4" busy={feed.refreshing} onRetry={() => void feed.refresh()}>
          Elenco post non disponibile.
        </ErrorBox>
      ) : (
        !posts && <Loading label="Caricamento post…" />
      )}
      {posts?.length === 0 && <Empty icon={NewsIcon} title="Nessun post disponibile." />}
      {posts?.map((post) => (
        <PostRow key={post.id} post={post} scope={scope} onClick={() => onSelect(post.id)} />
      ))}
    </Sheet>
  );
}

/**
 * A component of its own because the author hook must run once for each post, and hooks cannot be
 * called inside the map callback.
 */
function PostRow(props: { post: PostRecord; scope: PostScope; onClick(): void }) {
  const { post, scope, onClick } = props;
  const author = usePicturedAuthor(postAuthorOf(post), scope);
  return (
    <ListRow
      title={author.name}
      text={excerpt(post.content || post.original_post?.content || 'Post con allegato')}
      start={<AvatarImage identity={author} src={author.avatar} name={author.name} label="" />}
      onClick={onClick}
    />
  );
}
