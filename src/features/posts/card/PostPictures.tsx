/*
 * Shows a post's pictures in a gallery, with a viewer that opens at the picture chosen there. The
 * addresses come from the media hook when there is a source and an account, otherwise straight
 * from the post. Both ways end in `Pictures`, which holds the viewer's open flag and index.
 */
import { type ReactNode, useState } from 'react';
import type { PostRecord } from '../adapter/post.records.ts';
import type { ShownMedia } from '../media/postMedia.adapter.ts';
import { type PostMediaView, usePostMedia } from '../media/usePostMedia.ts';
import { ImageViewerDialog } from '../viewer/ImageViewerDialog.tsx';
import { PostMediaGallery } from './PostMediaGallery.tsx';
import type { PostCardModel } from './usePostCard.ts';
import { useWhenHidden } from './useWhenHidden.ts';

interface PostPicturesProps {
  card: PostCardModel;
  /** The card's post, or the one that it reposts. */
  post: PostRecord;
  activity?: ReactNode;
}

export function PostPictures({ card, post, activity }: PostPicturesProps) {
  const { postWorkflow, profileMedia, currentUser } = card;
  if (!post.media?.length) return null;
  // Chooses between components, since a hook cannot be called on a condition. `PrivatePictures`
  // relies on this check for both of its `!` assertions.
  if ((profileMedia ?? postWorkflow) && currentUser) {
    return <PrivatePictures {...{ card, post, activity }} />;
  }
  // Media without an address are dropped here but still counted in `expectedCount`: of three
  // records with one lacking its `url`, two items go along with a count of 3.
  const items = post.media.flatMap(({ id, url }): ShownMedia[] => (url ? [{ id, url }] : []));
  return <Pictures post={post} activity={activity} items={items} status="ready" />;
}

function PrivatePictures({ card, post, activity }: PostPicturesProps) {
  const { scope, mediaViewer, postWorkflow, profileMedia, currentUser } = card;
  const viewer = scope
    ? { context_type: scope.contextType, context_id: scope.contextId }
    : (mediaViewer ?? null);
  const view = usePostMedia(post, profileMedia ?? postWorkflow!, viewer, currentUser!.id);
  return <Pictures post={post} activity={activity} {...view} />;
}

function Pictures(props: PostMediaView & Omit<PostPicturesProps, 'card'>) {
  const { post, items, status, activity } = props;
  const [viewer, setViewer] = useState({ open: false, index: 0 });
  // Closes whatever value `onOpenChange` passes, and keeps the index of the picture last opened.
  const close = () => setViewer({ ...viewer, open: false });
  return (
    <>
      <PostMediaGallery
        items={items}
        expectedCount={post.media?.length}
        status={status}
        activity={activity}
        onOpen={(index) => setViewer({ open: true, index })}
      />
      <ImageViewerDialog
        images={items.map(({ url }) => url)}
        initialIndex={viewer.index}
        open={viewer.open}
        onOpenChange={close}
      />
      {viewer.open && <WhenHidden run={close} />}
    </>
  );
}

function WhenHidden({ run }: { run: () => void }) {
  useWhenHidden(run);
  return null;
}
