/*
 * Checks on a simulated clock how the reaction queue spaces its requests and how an image session
 * ages its address. `after` plays a slow backend, and each test moves the time forward step by
 * step, so the order of these steps matters.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createCommentImageSession } from './imageSession.controller.ts';
import { createReactionQueue } from './reactionQueue.controller.ts';

// The fake clock also governs `Date.now`, from which the session reckons its end.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const after = <T>(ms: number, value?: T) =>
  new Promise<T>((resolve) => setTimeout(() => resolve(value as T), ms));

it('sends the last of quick reactions, and the next one only after its answer', async () => {
  const send = vi.fn((_command: object) => after(2000));
  const reconcile = vi.fn();
  const queue = createReactionQueue({ send, reconcile, onError: () => {} });
  queue.enqueue({ commentId: 'a', reaction: '👍' });
  await vi.advanceTimersByTimeAsync(800);
  // At 800 ms the first timer, due at 900, is replaced, so 👍 is never sent.
  queue.enqueue({ commentId: 'a', reaction: '🙏' });
  await vi.advanceTimersByTimeAsync(900);
  queue.enqueue({ commentId: 'a', reaction: null });
  // The 🙏 request is still running, so the flush sends nothing and the new command waits for the
  // answer.
  queue.flush();
  expect(send.mock.calls).toEqual([[{ commentId: 'a', reaction: '🙏' }]]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(send).toHaveBeenLastCalledWith({ commentId: 'a', reaction: null });
  expect(reconcile).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(reconcile).toHaveBeenCalledOnce();
});

it('counts the life of an image address from its request, and drops older answers', async () => {
  const answers = [after(50_000, 'old'), after(40_000, 'new')];
  const session = createCommentImageSession(() => answers.shift() ?? after(250_000, 'late'));
  void session.refresh();
  void session.refresh();
  // Counted from its arrival at 40,000, the address would live until 280,000; counted from the
  // request, it ends at 240,000.
  await vi.advanceTimersByTimeAsync(239_000);
  expect(session.getSnapshot()).toEqual({ status: 'ready', url: 'new' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(session.getSnapshot()).toEqual({ status: 'expired', url: null });
  void session.refresh();
  await vi.advanceTimersByTimeAsync(250_000);
  expect(session.getSnapshot().status).toBe('expired');
});
