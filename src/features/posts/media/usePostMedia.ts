import { type QueryState, useQuery } from '@tanstack/react-query';
import { errorStatus } from '#core/data/errors.ts';
import { objectKey } from '#core/data/keyedRuns.ts';
import { afterPaint } from '#core/page/motion.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.adapter.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import {
  peekPostMedia,
  POST_MEDIA_REFRESH_MS,
  postVersion,
  readPostMediaUrls,
  type ShownMedia,
} from './postMedia.adapter.ts';

export interface PostMediaView {
  items: readonly ShownMedia[];
  status: 'loading' | 'ready' | 'error';
}

/** The backend has said no: the pictures go, and asking again would change nothing. */
const isRefusal = (error: unknown) => [401, 403, 404, 409].includes(errorStatus(error) ?? 0);

function needsRenewal({ data, error }: QueryState<ShownMedia[]>): boolean {
  return error ? !isRefusal(error) : !data?.every((item) => item.local_image);
}

/** Keeps the pictures of a post drawable. New addresses replace the old ones without a gap. */
export function usePostMedia(
  post: PostRecord,
  workflow: PostWorkflow,
  viewer: ProfileTarget | null,
  accountId: string,
): PostMediaView {
  const ids = post.media?.map(({ id }) => id) ?? [];
  const { data, error } = useQuery({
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
    async queryFn({ signal }) {
      // The words of the post are not held up by what its pictures take.
      await afterPaint();
      signal.throwIfAborted();
      return readPostMediaUrls(post, {
        workflow,
        viewer,
        expectedAccountId: accountId,
        assertCurrent: () => signal.throwIfAborted(),
      });
    },
    initialData: () => peekPostMedia(post, workflow),
    initialDataUpdatedAt: 0,
    staleTime: POST_MEDIA_REFRESH_MS,
    gcTime: POST_MEDIA_REFRESH_MS,
    // Device copies can be shown without a connection.
    networkMode: 'always',
    refetchOnMount: true,
    refetchOnReconnect: true,
    refetchInterval: ({ state }) => needsRenewal(state) && POST_MEDIA_REFRESH_MS,
    // The interval renews nothing while the page is hidden.
    refetchOnWindowFocus: ({ state }) => needsRenewal(state),
  });
  if (isRefusal(error)) return { items: [], status: 'error' };
  if (data) return { items: data, status: 'ready' };
  return { items: [], status: error ? 'error' : 'loading' };
}
