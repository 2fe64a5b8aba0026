/*
 * Opens the composer's dialog on a post that exists already, with text and images held in
 * component state. Saving takes the workflow or, where there is none, the legacy composer. The
 * dialog closes only when the whole publish has ended, and `onSaved` is called after that.
 */
import { useRef, useState } from 'react';
import { buildPostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import { PostComposerDialog } from '../editor/PostComposerDialog.tsx';
import { withAddresses } from '../published/published.records.ts';
import { isAudience, type PostWorkflow } from '../workflow/postWorkflow.records.ts';
import type { LegacyServices } from './legacyPublish.controller.ts';
import { useLegacyComposer } from './useLegacyComposer.tsx';

interface PostEditModalProps {
  open: boolean;
  onOpenChange(open: boolean): void;
  post: PostRecord;
  /** The post's images with their present addresses. */
  media: readonly { id: string; url: string }[];
  currentUser: AccountRecord;
  postWorkflow?: PostWorkflow;
  /** Used where there is no workflow. */
  legacyServices?: LegacyServices;
  onSaved?(post: PostRecord): void;
  isCurrent?(): boolean;
}

/** Edits a copy of a post in memory, for a place that has no drafts. Closing forgets it. */
export default function PostEditModal(props: PostEditModalProps) {
  // Unmounting is what drops the edits, and the key does the same when another post takes this
  // one's place.
  return props.open && <OpenPostEditModal key={props.post.id} {...props} />;
}

function OpenPostEditModal(props: PostEditModalProps) {
  const { media, currentUser, postWorkflow, onOpenChange, isCurrent = () => true } = props;
  // Stays as it was at opening, so an update names the revision the author began from even if the
  // props bring a newer one.
  const [post] = useState(props.post);
  const [content, setContent] = useState(post.content ?? '');
  const [chosen, setImages] = useState<readonly ComposerImage[]>(() =>
    media.map(({ id }, order) => ({ id, order, existing: true })),
  );
  // Addresses come from the props at each render, so renewed ones reach images that are being
  // edited.
  const images = withAddresses(chosen, media);
  const [isBusy, setBusy] = useState(false);
  const saved = useRef<PostRecord>(null);
  const scope = buildPostScope(currentUser, useUserContext().activeContext);
  const legacy = useLegacyComposer(postWorkflow ? undefined : props.legacyServices, {
    scope,
    postId: post.id,
    content,
    setContent,
    images,
  });

  // After a save, `saved` is set first, then the dialog's own close is ignored, and this call with
  // false closes it. After a failure `saved` is still null and the dialog stays open.
  function onPublishingChange(starts: boolean): void {
    setBusy(starts);
    if (starts || !saved.current || !isCurrent()) return;
    onOpenChange(false);
    props.onSaved?.(saved.current);
  }

  return (
    <PostComposerDialog
      open
      title="Modifica post"
      editPost={post}
      privacy={isAudience(post.privacy) ? post.privacy : 'private'}
      {...{ currentUser, postWorkflow, legacy, content, setContent, images, setImages }}
      canPublish={isCurrent}
      canClose={() => isCurrent() && !isBusy}
      onOpenChange={(open) => !saved.current && onOpenChange(open)}
      onPublishingChange={onPublishingChange}
      onEditSaved={(edited) => (saved.current = edited)}
    />
  );
}
