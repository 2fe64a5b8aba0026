import type { ProfileTarget } from '#core/routing/paths.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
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

/** The device keeps pictures under their author, and none of a post that names nobody. */
function localImageOf(post: PostRecord, { id }: PostMedia): LocalImageResource | null {
  const { author_context_type: authorContextType, author_context_id: authorContextId } = post;
  if (!authorContextType || !authorContextId) return null;
  const revision = postVersion(post);
  return {
    kind: 'post',
    postId: post.id,
    assetId: id,
    revision,
    authorContextType,
    authorContextId,
  };
}

/** The pictures of a post with addresses to draw them from; if one fails, all do. */
export function readPostMediaUrls(
  post: PostRecord,
  reader: MediaReader<PostPictureSource>,
): Promise<ShownMedia[]> {
  const { workflow, expectedAccountId, assertCurrent } = reader;
  const read = async (item: PostMedia): Promise<ShownMedia> => {
    const authorize = () =>
      workflow.getPostUrl({ id: item.id, post_id: post.id, ...seenBy(reader) });
    const resource = localImageOf(post, item);
    if (!workflow.localImages || !resource) {
      const url = await addressIn(authorize());
      assertCurrent?.();
      return { id: item.id, url };
    }
    const { url, local } = await workflow.localImages.resolveAuthorized({
      resource,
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
    const resource = localImageOf(post, item);
    const copy =
      resource && (localImages?.peekImage(resource) ?? localImages?.borrowImage(resource));
    return copy ? [{ id: item.id, url: copy.url, local_image: true }] : [];
  });
  return shown.length === post.media?.length ? shown : undefined;
}

export async function readCommentImageUrl(
  post_id: string,
  { id, image }: PostComment,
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
