/*
 * Tests the rules for replies and then the behaviour of a profile's posts, likes, polls and
 * comments over mocked reads and writes. The fixtures build posts, pages and receipts that pass
 * the rules, so that a test changes one thing and sees its effect alone. The later tests load a
 * first page through the real hook, take its stream, and send commands through a visit made for
 * the newer post. What the stream then holds and what the mocks were sent are compared.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { renderHook, waitFor } from '@testing-library/react';
import { createElement, type ReactNode } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { postPageFor } from './pages.records.ts';
import { type ProfilePost, postScopeOf } from './profilePost.records.ts';
import { type FlagCommand, interactionReceiptFor } from './receipts.records.ts';
import { useProfilePosts } from './useProfilePosts.ts';
import { createPostVisit } from './visit.controller.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

const scope = postScopeOf({
  accountId: 'account',
  targetId: 'giulia',
  viewerContextType: 'worker',
  viewerContextId: 'marco',
});
const grant_epoch = crypto.randomUUID();
/**
 * The fraction of the second is the only part of the date that varies, and `change` is spread last
 * so that it can override any member.
 */
const postAt = (fraction: string, change: object = {}) =>
  ({
    id: crypto.randomUUID(),
    author_context_type: 'worker',
    author_context_id: 'giulia',
    type: 'text',
    status: 'approved',
    privacy: 'public',
    revision: 1,
    created_date: `2026-03-05T12:00:00.${fraction}Z`,
    updated_date: '2026-03-05T12:00:01Z',
    content: 'Ciao',
    media: [],
    poll: null,
    poll_key: null,
    interaction: { like_revision: 0, save_revision: 0, grant_epoch, can_write: true },
    is_liked: false,
    likes_count: 0,
    is_saved: false,
    saved_entry_id: null,
    hidden_entry_id: null,
    can_edit: false,
    ...change,
  }) as ProfilePost;
const cursorAt = ({ id, created_date }: ProfilePost) => ({ scope, id, created_date });
/**
 * A page with more to come points its cursor at its last item, as the rules demand, so such a page
 * needs at least one item.
 */
const pageOf = (items: ProfilePost[], has_more = false) => ({
  success: true,
  function_version: 'supabase-worker-public-posts-v1',
  profile_scope: scope,
  items,
  has_more,
  next_cursor: has_more ? cursorAt(items.at(-1)!) : null,
});
/**
 * Echoes the command without its expected revision and answers with the next one: a like sent at
 * revision 0 comes back with revision 1, is_liked true and likes_count 1.
 */
const receiptOf = ({ expected_revision, ...sent }: FlagCommand) => ({
  success: true,
  function_version: 'supabase-worker-public-post-interactions-v1',
  profile_scope: scope,
  ...sent,
  revision: expected_revision + 1,
  already_applied: false,
  is_liked: sent.desired,
  is_saved: false,
  likes_count: Number(sent.desired),
});
/**
 * They lie one microsecond apart. A JavaScript Date keeps milliseconds only and would call them
 * equal, so the order has to come from the full fraction.
 */
const [newer, older] = [postAt('123456'), postAt('123455')];

describe('replies', () => {
  const fits = postPageFor(scope, null);
  // The fraction '1' means .100000, older than .123456. The order is therefore right, and only the
  // change can be the cause of a refusal.
  const withPost = (change: object) => pageOf([newer, postAt('1', change)]);

  it('are accepted in order, behind the cursor that was sent', () => {
    expect(fits(pageOf([newer, older], true))).toBe(true);
    // The page starts with the very post that the cursor names, which is not older than itself.
    expect(postPageFor(scope, cursorAt(newer))(pageOf([newer]))).toBe(false);
  });

  it.each(
    Object.entries({
      'the wrong order': pageOf([older, newer]),
      'another viewer': { ...pageOf([]), profile_scope: { ...scope, viewer_context_id: 'sara' } },
      'a cursor of another post': { ...pageOf([newer], true), next_cursor: cursorAt(older) },
      'another author': withPost({ author_context_id: 'sara' }),
      'a private post': withPost({ privacy: 'private' }),
      'a right to edit': withPost({ can_edit: true }),
      'a poll key without a poll': withPost({ poll_key: grant_epoch }),
      'equal options': withPost({
        poll_key: grant_epoch,
        poll: { question: 'Eh?', options: ['Sì', 'sì'] },
      }),
      'a repost of another post': withPost({
        type: 'repost',
        original_post_id: grant_epoch,
        original_post: older,
      }),
    }),
  )('are refused whole for %s', (_fault, page) => {
    expect(fits(page)).toBe(false);
  });

  it('confirm a like only with its outcome and the next revision', () => {
    const like = { action: 'like', desired: true, expected_revision: 2 } as const;
    const sent = { ...like, post_id: newer.id, grant_epoch, mutation_id: crypto.randomUUID() };
    const confirms = (change: object) =>
      interactionReceiptFor(sent, scope)({ ...receiptOf(sent), ...change });
    // The command expects revision 2, so the receipt says 3. A repeat that was already applied is
    // still a success, whereas an unmoved revision, the opposite outcome or an unknown member is
    // not.
    const changes = [{ already_applied: true }, { revision: 2 }, { is_liked: false }, { more: 1 }];
    expect(changes.map(confirms)).toEqual([true, false, false, false]);
  });
});

/**
 * Turns success and failure into a boolean, so that an expected refusal does not end the test.
 */
const isSent = (command: Promise<unknown>) =>
  command.then(
    () => true,
    () => false,
  );

async function openProfile() {
  // The first read, without a cursor, gives the newer post and promises more. A read with a cursor
  // gives the older one as the last page.
  const posts = {
    readPosts: vi.fn(async (cursor: unknown) => (cursor ? pageOf([older]) : pageOf([newer], true))),
    setFlag: vi.fn(async (sent: FlagCommand) => receiptOf(sent)),
    readComments: vi.fn(),
    createComment: vi.fn(),
    readPoll: vi.fn(),
    vote: vi.fn(),
  };
  const checked = posts as unknown as VisitorPosts;
  // A new client for each profile, so that no test finds posts cached by another.
  const client = new QueryClient();
  const wrapper = ({ children }: { children: ReactNode }) =>
    createElement(QueryClientProvider, { client }, children);
  const reading = { resourceKey: 'first', foreground: true };
  const { result } = renderHook(() => useProfilePosts(checked, reading), { wrapper });
  // Waits for the first page, because the stream has no post to change before it.
  await waitFor(() => expect(result.current.items).toHaveLength(1));
  const { stream } = result.current;
  // The grant is the one that the fixture posts carry, so the visit matches the post it acts on.
  const { service, workflow } = createPostVisit(checked, stream, newer.id, grant_epoch);
  const like = (liked: boolean) => service.togglePostLike({ post_id: newer.id, liked });
  return { posts, stream, service, workflow, like };
}

it('keeps a confirmed like against an older read, and sends the next with its revision', async () => {
  const { posts, stream, like } = await openProfile();
  await like(true);
  // The mocked read still returns the post unliked at like_revision 0, older than the receipt's
  // revision 1, so the like must stand.
  await stream.refresh();
  expect(stream.find(newer.id)).toMatchObject({ is_liked: true, likes_count: 1 });
  await like(false);
  // The expected revision comes from the receipt of the first like (0 + 1), not from the page that
  // was read after it.
  expect(posts.setFlag.mock.lastCall?.[0].expected_revision).toBe(1);
});

it('sends a like whose answer was lost again as the same command', async () => {
  const { posts, like } = await openProfile();
  posts.setFlag.mockRejectedValueOnce(createBackendError(503));
  expect(await isSent(like(true))).toBe(false);
  await like(true);
  const [[first], [second]] = posts.setFlag.mock.calls as [[FlagCommand], [FlagCommand]];
  // Equality includes the mutation_id. With a new one, a like that had arrived despite the lost
  // answer would count as another command.
  expect(second).toEqual(first);
  await like(false);
  // Once the like is confirmed the held command is done with, and the opposite wish is a new one.
  expect(posts.setFlag.mock.lastCall?.[0].mutation_id).not.toBe(first.mutation_id);
});

it('offers nothing after a refusal until the posts were read again', async () => {
  const { posts, stream, like } = await openProfile();
  posts.setFlag.mockRejectedValueOnce(createBackendError(403));
  // The read after the refusal fails as well, so the right to write stays withdrawn until the
  // explicit refresh below succeeds.
  posts.readPosts.mockRejectedValueOnce(createBackendError(503));
  expect(await isSent(like(true))).toBe(false);
  expect(stream.find(newer.id)?.interaction?.can_write).toBe(false);
  await stream.refresh();
  expect(stream.find(newer.id)?.interaction?.can_write).toBe(true);
});

it('votes on the revision that was read last', async () => {
  const { posts, service } = await openProfile();
  const poll = { question: 'Quale?', options: ['Rovere', 'Noce'] };
  // No counts, total or choice: the tally as it stands before the visitor has voted.
  const tally = { poll_key: 'first', poll, counts: null, total: null, viewer_option: null };
  posts.readPoll.mockResolvedValue({ ...tally, revision: 3 });
  const results = { counts: [0, 1], total: 1, viewer_option: 1 };
  posts.vote.mockResolvedValue({ ...tally, ...results, revision: 4 });
  const vote = { post_id: newer.id, poll_key: 'first', option_index: 1 };
  // The missing figures reach the card as zeros, one for each of the two options.
  expect(await service.getPoll(vote)).toMatchObject({ counts: [0, 0], total: 0 });
  expect(await service.votePoll(vote)).toMatchObject(results);
  await service.votePoll(vote);
  const commands = posts.vote.mock.calls.map(([, command]) => command);
  // The first vote uses revision 3 from the read, the second revision 4 from the answer to the
  // first, without another read between them.
  expect(commands).toMatchObject([{ expected_revision: 3 }, { expected_revision: 4 }]);
});

it('knows a comment again that was written here, and counts it at the post', async () => {
  const { posts, stream, service, workflow } = await openProfile();
  const [client_id, id] = [crypto.randomUUID(), crypto.randomUUID()];
  posts.createComment.mockResolvedValue({ comment_id: id, comments_count: 5 });
  const acting = { context_type: 'worker', context_id: 'marco', expected_account_id: 'a' } as const;
  await workflow.createComment({ ...acting, post_id: newer.id, client_id, content: 'Bello' });
  // The caller gave neither a grant nor a parent. The visit adds its own grant and sends null for
  // a comment that answers nobody.
  expect(posts.createComment).toHaveBeenCalledWith(
    expect.objectContaining({ grant_epoch, client_id, parent_id: null }),
  );
  // The figure comes from the receipt, so the post shows it before the comments are read again.
  expect(stream.find(newer.id)?.comments_count).toBe(5);
  // The reply knows only the backend's id. The visit has to remember which client_id it was
  // written under, which ties the stored comment to the one sent here.
  posts.readComments.mockResolvedValue({ items: [{ id }], comments_count: 6 });
  expect(await service.getComments({ post_id: newer.id })).toMatchObject({
    items: [{ client_id }],
  });
  // Reading the comments also updates the post, and the later 6 replaces the receipt's 5.
  expect(stream.find(newer.id)?.comments_count).toBe(6);
});
