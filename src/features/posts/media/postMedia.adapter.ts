import type { ProfileTarget } from '#core/routing/paths.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.adapter.ts';
import type { PostMedia, PostRecord } from '../adapter/post.records.ts';
import type { PostComment } from '../adapter/replies.records.ts';

/** The addresses of pictures expire, so what stays on screen gets new ones this often. */
export const POST_MEDIA_REFRESH_MS = 240_000;

export interface ShownMedia {
  readonly id: string;
  readonly url: string;
  /** The device's own copy, whose address does not expire. */
  readonly local_image?: boolean;
}

/** As much of the workflow as the pictures of a post need. */
export type PostPictureSource = Pick<PostWorkflow, 'getPostUrl' | 'localImages'>;

interface MediaReader<Source = PostWorkflow> {
  workflow: Source;
  viewer?: ProfileTarget | null;
  expectedAccountId: string;
  assertCurrent?: () => void;
}

const addressIn = async (reply: Promise<{ signed_url: string }>) => (await reply).signed_url;

const seenBy = ({ viewer, expectedAccountId }: MediaReader<unknown>) => ({
  expected_account_id: expectedAccountId,
  ...(viewer && {
    viewer_context_type: viewer.context_type,
    viewer_context_id: viewer.context_id,
  }),
});

/** Another text for every version of a post. */
export const postVersion = ({ revision, updated_date }: PostRecord) =>
  revision ?? updated_date ?? '';

const localImageOf = (post: PostRecord, { id }: PostMedia): LocalImageResource => ({
  kind: 'post',
  postId: post.id,
  assetId: id,
  revision: postVersion(post),
  authorContextType: post.author_context_type,
  authorContextId: post.author_context_id,
});

/** The pictures of a post with addresses to draw them from; if one fails, all do. */
export function readPostMediaUrls(
  post: PostRecord,
  reader: MediaReader<PostPictureSource>,
): Promise<ShownMedia[]> {
  const { workflow, expectedAccountId, assertCurrent } = reader;
  const read = async (item: PostMedia): Promise<ShownMedia> => {
    const authorize = () =>
      workflow.getPostUrl({ id: item.id, post_id: post.id, ...seenBy(reader) });
    if (!workflow.localImages) {
      const url = await addressIn(authorize());
      assertCurrent?.();
      return { id: item.id, url };
    }
    const { url, local } = await workflow.localImages.resolveAuthorized({
      resource: localImageOf(post, item),
      expectedAccountId,
      assertCurrent,
      authorize,
    });
    return { id: item.id, url, local_image: local };
  };
  return Promise.all((post.media ?? []).map(read));
}

/** What the device can show at once, if that is all of them. */
export function peekPostMedia(
  post: PostRecord,
  { localImages }: PostPictureSource,
): ShownMedia[] | undefined {
  const shown = (post.media ?? []).flatMap((item): ShownMedia[] => {
    const copy = localImages?.peekImage(localImageOf(post, item));
    return copy ? [{ id: item.id, url: copy.url, local_image: true }] : [];
  });
  return shown.length === post.media?.length ? shown : undefined;
}

export async function readCommentImageUrl(
  { id, post_id, image }: PostComment,
  reader: MediaReader,
): Promise<string | null> {
  if (!image) return null;
  const command = { id: image.id, post_id, comment_id: id, ...seenBy(reader) };
  return addressIn(reader.workflow.getCommentUrl(command));
}

/** Moderators see pictures in nobody's name. */
export function readModerationMediaUrl(
  { assetId, postId, commentId }: { assetId: string; postId: string; commentId?: string | null },
  { workflow, expectedAccountId }: Pick<MediaReader, 'workflow' | 'expectedAccountId'>,
): Promise<string> {
  const command = {
    id: assetId,
    post_id: postId,
    expected_account_id: expectedAccountId,
    moderation: true,
  } as const;
  return addressIn(
    commentId
      ? workflow.getCommentUrl({ ...command, comment_id: commentId })
      : workflow.getPostUrl(command),
  );
}
