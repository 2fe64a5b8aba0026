/*
 * Drives usePostMedia and useReportPost through renderHook, with the service calls replaced by
 * scripted replies. For the signed addresses, `open` fills the shared `answers` queue and mounts
 * the hook, and each call of `getPostUrl` takes the next answer from its front. Time is faked, so
 * a test can step over whole renewal periods and count the calls made in them. The query client is
 * shared by the tests too, which is why it is emptied before each one.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { queryClient } from '#core/data/queryClient.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import { idOf, samplePost } from '../adapter/replies.fixtures.ts';
import { postMediaCalls } from '../adapter/postCalls.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { fakePosts, hidePage } from '../card/card.fixtures.tsx';
import { POST_MEDIA_REFRESH_MS } from './postMedia.adapter.ts';
import { usePostMedia } from './usePostMedia.ts';
import { useReportPost } from './useReportPost.ts';

const viewer = { context_type: 'worker', context_id: 'g1' } as const;
/**
 * The app's own query defaults stay in force except for retries. A retry would take the next
 * answer from the queue, so the 503 in the first test would pass unseen and the order of the
 * others would shift.
 */
const queries = { ...queryClient.getDefaultOptions().queries, retry: false };
const client = new QueryClient({ defaultOptions: { queries } });
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={client}>{children}</QueryClientProvider>
);
let answers: unknown[];
/**
 * An Error in the queue is thrown as a failed call. Anything else goes through the `read` of the
 * real call record as `signed_url`, so an address meets the same reading as a reply would.
 */
const getPostUrl = vi.fn(async (command: object) => {
  const answer = answers.shift();
  if (answer instanceof Error) throw answer;
  return postMediaCalls.getPostMediaUrl.read({ signed_url: answer }, command as never);
});

beforeEach(() => {
  client.clear();
  // The clock still moves with real time, otherwise `waitFor` would wait on timers that nobody
  // advances.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  getPostUrl.mockClear();
});

/**
 * The workflow has no `localImages`, so every address has to come from `getPostUrl`.
 */
function open(...given: unknown[]) {
  answers = given;
  const workflow = { getPostUrl } as unknown as PostWorkflow;
  const { result } = renderHook(() => usePostMedia(samplePost, workflow, viewer, 'giulia'), {
    wrapper,
  });
  // The 10 ms on top take the clock just past the moment at which the renewal is due.
  const later = () => act(() => vi.advanceTimersByTimeAsync(POST_MEDIA_REFRESH_MS + 10));
  return { result, later };
}
const picture = (url: string) => [{ id: idOf(11), url }];

it('renews addresses before they expire, keeps them when that fails, and drops refused ones', async () => {
  // One answer for the first reading and one for each of three renewals: an address, a passing
  // failure, a new address, a refusal.
  const { result, later } = open(
    'https://files.example/1',
    createBackendError(503),
    'https://files.example/3',
    createBackendError(403),
  );
  expect(result.current).toEqual({ status: 'loading', items: [] });
  await waitFor(() => expect(result.current.status).toBe('ready'));
  expect(getPostUrl).toHaveBeenCalledWith({
    id: idOf(11),
    post_id: samplePost.id,
    expected_account_id: 'giulia',
    viewer_context_type: 'worker',
    viewer_context_id: 'g1',
  });
  // This renewal meets the 503. The old address stays and the status remains ready, because a
  // failure of this kind says nothing against the picture.
  await later();
  expect(result.current).toEqual({ status: 'ready', items: picture('https://files.example/1') });
  await later();
  expect(result.current.items).toEqual(picture('https://files.example/3'));
  // The 403 is different: the viewer may no longer see the picture, so the address goes at once.
  await later();
  expect(result.current).toEqual({ status: 'error', items: [] });
  // After the refusal another period brings no fifth call.
  await later();
  expect(getPostUrl).toHaveBeenCalledTimes(4);
});

it('renews on return the addresses that expired while the page was hidden', async () => {
  const { result, later } = open('https://files.example/1', 'https://files.example/2');
  await waitFor(() => expect(result.current.status).toBe('ready'));
  // Hiding and returning straight away must not renew anything, since the address is still fresh.
  // Then a whole period passes while hidden, also without a call, and only the next return asks
  // for the second address.
  await hidePage();
  await hidePage(false);
  await hidePage();
  await later();
  expect(getPostUrl).toHaveBeenCalledOnce();
  await hidePage(false);
  await waitFor(() => expect(result.current.items).toEqual(picture('https://files.example/2')));
});

it('draws from no address that is not safe', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // A script address is never handed on as an item to draw; the reading ends as an error instead.
  const { result } = open('javascript:alert(1)');
  await waitFor(() => expect(result.current.status).toBe('error'));
});

it('shows the copy of the device at once, and asks for it only once more', async () => {
  const copy = { url: 'blob:1', mimeType: 'image/png', local: true, presentationOnly: false };
  const resolveAuthorized = vi.fn(async () => copy);
  const localImages = { peekImage: () => copy, resolveAuthorized };
  const workflow = { getPostUrl, localImages: localImages as unknown as LocalImageCache };
  const bound = workflow as unknown as PostWorkflow;
  const { result } = renderHook(() => usePostMedia(samplePost, bound, viewer, 'giulia'), {
    wrapper,
  });
  const items = [{ id: idOf(11), url: 'blob:1', local_image: true }];
  // Checked right after the first render, with nothing awaited: `peekImage` answers synchronously,
  // so there is no loading state.
  expect(result.current).toEqual({ status: 'ready', items });
  // Three periods and a return to the page pass. With every item marked `local_image` the
  // addresses count as lasting, so the one call is that of the first signing.
  await act(() => vi.advanceTimersByTimeAsync(3 * POST_MEDIA_REFRESH_MS));
  await hidePage(false);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(resolveAuthorized).toHaveBeenCalledOnce();
});

it('reports a post until it was received once, and again once it was rewritten', async () => {
  const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
  const received = { success: true, already_reported: true };
  // The first reply lacks `already_reported` and is taken as unconfirmed. The other two are
  // complete receipts, one for each revision.
  const replies: object[] = [{ success: true }, received, received];
  const { reportPost } = fakePosts<PostService>({ reportPost: () => replies.shift() });
  const { result, rerender } = renderHook(
    (revision: number) => useReportPost(idOf(1), scope, { reportPost } as never, revision),
    { initialProps: 1 },
  );
  await act(() => result.current.report());
  expect(result.current).toMatchObject({
    status: 'error',
    message: expect.stringContaining('Invio non confermato'),
  });
  // Offline for a single check. The report stops before the service is called, so it uses up no
  // reply and is missing from the count below.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false);
  await act(() => result.current.report());
  expect(result.current.message).toBe('Sei offline. Riprova quando torni online.');
  await act(() => result.current.report());
  expect(result.current.message).toBe('Questo post è già stato segnalato da questo profilo.');
  // The post counts as reported now, so this call returns early and the count stays at two: the
  // unconfirmed one and the received one.
  await act(() => result.current.report());
  expect(reportPost).toHaveBeenCalledTimes(2);
  // A new revision alone brings the control back to idle and lets the third report through.
  rerender(2);
  expect(result.current).toMatchObject({ status: 'idle', message: '' });
  await act(() => result.current.report());
  expect(reportPost).toHaveBeenCalledTimes(3);
});
