/*
 * Previews a post shared in a message, with its first picture when one can be read. Two reads run
 * in sequence through the same reference hook: the post first, then the address of its picture,
 * which waits until the post has media. The card falls back to an icon when there is no picture or
 * the browser fails to load it.
 */
import { useState } from 'react';
import { viewingAs } from '#core/identity/actingScope.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { postVersion, readPostMediaUrls } from '#features/posts/media/postMedia.adapter.ts';
import { NewsIcon } from '#ui/icons.ts';
import { ReferenceCard } from './ReferenceCard.tsx';
import { type ReferenceReader, useSharedReference } from './useSharedReference.ts';

interface PreviewProps {
  service: PostService;
  workflow: PostWorkflow;
  reader: ReferenceReader;
  postId: string;
  onOpen?: ((post: { id: string }) => void) | undefined;
}

const waiting = {
  loading: 'Verifica del post…',
  error: 'Post non disponibile. Tocca per verificare.',
};

export function SharedPostPreview({ service, workflow, reader, postId, onOpen }: PreviewProps) {
  const {
    phase,
    value: post,
    press,
  } = useSharedReference({
    service,
    reader,
    id: postId,
    read: (assertCurrent) =>
      service.getDetail({ post_id: postId, ...viewingAs(reader.scope) }, { assertCurrent }),
    onOpen: onOpen && (({ id }) => onOpen({ id })),
  });
  const { image, drop } = useFirstPicture(post, workflow, reader);
  // Uses || so that empty strings fall through as well as null. The attachment label appears only
  // when there is neither text nor a picture to show.
  const shown = post && {
    title: post._author?.name || post.creator_full_name || 'Post',
    text: post.content || post.original_post?.content || (image ? null : 'Post con allegato'),
  };
  return (
    <ReferenceCard
      label="Post condiviso"
      caption="Post condiviso"
      buttonLabel={post && onOpen ? 'Apri post condiviso' : 'Verifica anteprima del post'}
      start={
        image ? (
          <img src={image} alt="" className="size-full object-cover" onError={drop} />
        ) : (
          <NewsIcon className="size-6" />
        )
      }
      {...{ phase, shown, waiting }}
      onPress={press}
    />
  );
}

function useFirstPicture(
  post: PostRecord | null,
  workflow: PreviewProps['workflow'],
  reader: ReferenceReader,
) {
  // Holds the address that failed, not a flag. If "a" fails and a later read gives "b", the two
  // differ and the new picture is tried.
  const [broken, setBroken] = useState<string>();
  const { accountId, contextType, contextId } = reader.scope;
  // For a shared post the media are taken from the original, not from the post that wraps it.
  const source = post?.original_post ?? post;
  const first = source?.media?.[0];
  // The version is part of the id, so a changed post counts as a new reference and its picture is
  // read afresh. `ready` stays false without a first medium, and the non-null assertions in the
  // read depend on that.
  const { value } = useSharedReference({
    service: readPostMediaUrls,
    reader: { ...reader, ready: Boolean(first && workflow), epoch: 0 },
    id: `${first?.id} ${source && postVersion(source)}`,
    read: (assertCurrent) =>
      readPostMediaUrls(
        { ...source!, media: [first!] },
        {
          workflow: workflow!,
          viewer: { context_type: contextType, context_id: contextId },
          expectedAccountId: accountId,
          assertCurrent,
        },
      ),
  });
  const url = value?.[0]?.url;
  return { image: url === broken ? undefined : url, drop: () => setBroken(url) };
}
