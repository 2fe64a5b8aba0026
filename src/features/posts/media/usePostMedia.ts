import { objectKey } from '#core/data/keyedRuns.ts';
import { useSignedAddresses } from '#core/hooks/useSignedAddresses.ts';
import { afterPaint } from '#core/page/motion.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import {
  peekPostMedia,
  POST_MEDIA_REFRESH_MS,
  type PostPictureSource,
  postVersion,
  readPostMediaUrls,
  type ShownMedia,
} from './postMedia.adapter.ts';

export interface PostMediaView {
  items: readonly ShownMedia[];
  status: 'loading' | 'ready' | 'error';
}

/** Keeps the pictures of a post drawable. New addresses replace the old ones without a gap. */
export function usePostMedia(
  post: PostRecord,
  workflow: PostPictureSource,
  viewer: ProfileTarget | null,
  accountId: string,
): PostMediaView {
  const ids = post.media?.map(({ id }) => id) ?? [];
  const { addresses, status } = useSignedAddresses({
    queryKey: [
      'post-media',
      post.id,
      postVersion(post),
      post.author_context_type,
      post.author_context_id,
      accountId,
      viewer?.context_type,
      viewer?.context_id,
      ids,
      // The addresses of device copies end with the cache that made them.
      objectKey(workflow.localImages),
    ],
    async sign(assertCurrent) {
      // The words of the post are not held up by what its pictures take.
      await afterPaint();
      assertCurrent();
      return readPostMediaUrls(post, {
        workflow,
        viewer,
        expectedAccountId: accountId,
        assertCurrent,
      });
    },
    renewMs: POST_MEDIA_REFRESH_MS,
    peek: () => peekPostMedia(post, workflow),
    expires: (items) => !items.every((item) => item.local_image),
  });
  return { items: addresses ?? [], status };
}
