/*
 * Reads the comments of one post page by page and sends the commands that write or delete one.
 * Four stores, for the view, the pages, the writer and the deleter, are merged into the one
 * snapshot that the interface reads. Each settled command passes through one function that brings
 * the post's count and the list up to date. The list has to be read first, since replies and
 * deletions look up their comment in it.
 */
import { assertWhile } from '#core/data/currency.ts';
import { characterCount } from '#core/data/guards.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { maxCommentLength } from '#features/posts/adapter/comments.records.ts';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';
import {
  derivedFrom,
  isForbidden,
  isRefusal,
  isUnsettled,
  type PostBinding,
  statusOf,
} from './binding.controller.ts';
import { createPages } from './pages.controller.ts';
import type { ProfileCommentsPage } from './pages.records.ts';
import type { ProfileComment } from './profilePost.records.ts';
import type { CommentCommand, DeleteCommand } from './receipts.records.ts';

export interface NewProfileComment {
  /** The draft's own id: the same draft sent again, also from a new sheet, is one comment. */
  client_id: string;
  content: string;
  /**
   * Null for a comment on the post itself; otherwise the id of a comment that is in the loaded
   * list.
   */
  parent_id: string | null;
  image?: PostMediaDraft | null;
}

/**
 * The part that the receipts of writing and deleting have in common, which lets one settle
 * function serve both.
 */
type Counted = { comment_id: string; comments_count: number };

/**
 * Blank text is enough when there is an image. Spaces at either end do not count towards the
 * limit, in line with submit, which sends the trimmed text.
 */
export const isSendable = (content: string, image: unknown) =>
  Boolean(content.trim() || image) && characterCount(content.trim()) <= maxCommentLength;

/**
 * The comments of one post: their pages, and one command at a time that writes or deletes one.
 * An unconfirmed command outlives the closed sheet.
 */
export function createProfileComments({ posts, stream, post, grantEpoch, canAct }: PostBinding) {
  const view = createSnapshot({
    opened: false,
    isUploading: false,
    /** The list shows what was written just now, wherever it was scrolled to. */
    sentId: null as string | null,
  });
  const reader = createPages<ProfileComment, ProfileCommentsPage>({
    readPage: (cursor) => posts.readComments(post.id, cursor),
    // Each accepted read also corrects the count on the post in the stream, so the card and the
    // list do not drift apart.
    onPage: ({ comments_count }) => stream.reconcileCommentsCount(post.id, comments_count),
  });

  // The count comes from the receipt at once, while the list has to be read again. A forbidden
  // refusal (401, 403 or 404) also causes a re-read, because the comments themselves may no longer
  // be readable. After other refusals the list stays as it is.
  function settle(outcome: Outcome<Counted>): void {
    const isDone = outcome.end === 'done';
    if (isDone) stream.reconcileCommentsCount(post.id, outcome.reply.comments_count);
    if (isDone || (outcome.end === 'refused' && isForbidden(outcome.error))) void reader.refresh();
  }

  const writer = createHeldCommand<CommentCommand & NewProfileComment, Counted>({
    async send({ image, ...command }, isCurrent) {
      // With an image there are two requests in order: staging gives the image_asset_id, and the
      // comment then carries that id in place of the image. If staging fails, finally still ends
      // isUploading and no comment is created.
      if (!image) return posts.createComment(command);
      const guard = assertWhile(isCurrent, 'PROFILE_COMMENT_IMAGE_SCOPE_CHANGED');
      view.patch({ isUploading: true });
      const image_asset_id = await posts
        .stageImage(command, image, guard)
        .finally(() => view.patch({ isUploading: false }));
      return posts.createComment({ ...command, image_asset_id });
    },
    isRefusal,
    onSettled(outcome) {
      // Set before settle starts the re-read, so the new row is already marked when it arrives.
      if (outcome.end === 'done') view.patch({ sentId: outcome.reply.comment_id });
      settle(outcome);
    },
  });
  const deleter = createHeldCommand<DeleteCommand, Counted>({
    send: posts.deleteComment,
    isRefusal,
    onSettled(outcome, { comment_id }) {
      // Takes the row out at once instead of waiting for the re-read that settle starts.
      if (outcome.end === 'done') reader.change(comment_id, () => null);
      settle(outcome);
    },
  });

  // An unsettled command of either kind locks both: with a write at uncertain, a deletion is
  // refused too. A rejected one locks nothing. A forbidden write takes away canWrite but leaves
  // canDelete, and the other way round.
  const store = derivedFrom([view, reader, writer, deleter], () => {
    const writing = statusOf(writer.getSnapshot());
    const deleting = statusOf(deleter.getSnapshot());
    return {
      ...view.getSnapshot(),
      ...reader.getSnapshot(),
      writing,
      deleting,
      canWrite: grantEpoch !== null && writing !== 'forbidden',
      canDelete: grantEpoch !== null && deleting !== 'forbidden',
      locked: isUnsettled(writing) || isUnsettled(deleting),
    };
  });
  const isFree = () => canAct() && !store.getSnapshot().locked;
  // The fallback for a null grant is not sent: canWrite and canDelete are false then, and submit
  // and remove return first.
  const onPost = { post_id: post.id, grant_epoch: grantEpoch ?? '' };
  const isDone = async (attempt: Promise<Outcome<Counted>>) => (await attempt).end === 'done';

  return Object.freeze({
    ...store,
    open(): void {
      if (view.getSnapshot().opened) return;
      view.patch({ opened: true, sentId: null });
      void reader.refresh();
    },
    close(): void {
      view.patch({ opened: false });
      // Comments that cannot be read may belong to a post that is gone.
      if (reader.getSnapshot().status === 'error') void stream.refresh();
    },
    loadMore: reader.loadMore,
    /** Also ends a conflict; the grant that it may be about comes with the post. */
    async refresh(): Promise<void> {
      // The statuses are taken before the reads, so only a conflict that was there at the start is
      // dismissed. If the comments cannot be read, the conflict stays and can be refreshed again.
      const { writing, deleting } = store.getSnapshot();
      const [isRead] = await Promise.all([
        reader.refresh(),
        [writing, deleting].includes('conflict') && stream.refresh(),
      ]);
      if (isRead && writing === 'conflict') writer.dismiss();
      if (isRead && deleting === 'conflict') deleter.dismiss();
    },
    readImageAddress: posts.readCommentImageAddress,

    async submit(comment: NewProfileComment): Promise<boolean> {
      const { content, image, parent_id } = comment;
      // A reply needs its parent in the loaded list, so one to a comment that has since gone is
      // refused before anything is sent.
      const fits = isSendable(content, image) && (parent_id === null || reader.find(parent_id));
      if (!fits || !isFree() || !store.getSnapshot().canWrite) return false;
      return isDone(writer.give({ ...onPost, ...comment, content: content.trim() }));
    },
    // Does not ask isFree, since the unconfirmed command being repeated is itself what locks the
    // list.
    retrySubmit: async () => canAct() && isDone(writer.repeat()),
    async remove(comment_id: string): Promise<boolean> {
      // The right is looked up on the loaded comment, so an unknown id is refused like one without
      // can_delete.
      const isOwn = reader.find(comment_id)?.can_delete;
      if (!isOwn || !isFree() || !store.getSnapshot().canDelete) return false;
      return isDone(deleter.give({ ...onPost, comment_id }));
    },
    retryRemove: async () => canAct() && isDone(deleter.repeat()),
    dispose: () => [reader, writer, deleter].forEach((part) => part.dispose()),
  });
}

export type ProfileComments = ReturnType<typeof createProfileComments>;
export type ProfileCommentsSnapshot = ReturnType<ProfileComments['getSnapshot']>;
