/*
 * Checks the legacy publishing path against mocked services, with localStorage as the queue shared
 * between the queueing and flushing calls. The first test fills that queue, flushes it for one
 * account and reads back what is left; the second follows an upload through a rejection.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, it, vi } from 'vitest';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import {
  flushPendingPosts,
  type LegacyServices,
  legacyUploadImages,
  queuePendingPost,
  toPendingPost,
} from './legacyPublish.controller.ts';

const giulia = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;

it('sends the own queued posts in order, and keeps everything from the first failure on', async () => {
  // Text that isn't valid JSON comes first, so queueing must replace it instead of throwing.
  localStorage.setItem('pending_posts', '{broken');
  const queue = (content: string, scope: PostScope = giulia) => {
    const post = toPendingPost({ ...actingAs(scope), privacy: 'public', content }, [], scope);
    queuePendingPost({ ...post, optimisticId: content });
  };
  queue('altrui', { ...giulia, accountId: 'marco' });
  for (const content of ['uno', 'due', 'tre']) queue(content);
  const createPostWithMedia = vi
    .fn()
    .mockResolvedValueOnce({ post: { id: 'p' } })
    .mockResolvedValue({});
  const services = { createPostWithMedia } as unknown as LegacyServices;
  await flushPendingPosts(giulia, { services, queryClient: new QueryClient(), assertCurrent() {} });
  // "uno" gets a post back and leaves the queue. "due" resolves without a post, which counts as a
  // failure, so "tre" is not tried: two calls. The post of "marco" makes no call and stays.
  expect(createPostWithMedia).toHaveBeenCalledTimes(2);
  expect(JSON.parse(localStorage.getItem('pending_posts')!)).toMatchObject(
    ['altrui', 'due', 'tre'].map((content) => ({ content })),
  );
});

it('tries an upload again', async () => {
  const uploadFile = vi
    .fn()
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue({ file_url: 'b' });
  // The existing image keeps its url without an upload; the Blob is rejected once, then gives "b".
  const images = [{ existing: true, url: 'a' }, { file: new Blob() }];
  expect(await legacyUploadImages({ uploadFile }, images)).toEqual(['a', 'b']);
});
