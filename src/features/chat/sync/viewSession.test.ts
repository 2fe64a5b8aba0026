/*
 * Runs the view session against a fake service and a fake clock, and follows what reaches the
 * query cache and the reported state. `begin` collects each read as an open promise and each
 * subscription as a channel, so a test decides when a reply, a join, a hint or a closing happens.
 * Most steps end in `pass`, which lets pending promise callbacks run before anything is expected.
 * Counting reads and channels then shows what the session did by itself.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { HintOptions } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { chatQueryKeys } from './chatCache.controller.ts';
import { createChatViewSession, unconnectedView } from './viewSession.controller.ts';

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A session whose reads wait for the test, and whose channel never joins by itself. */
function begin(canKeep = false) {
  // Has to come before the session is made, because its timers must be set on the fake clock.
  vi.useFakeTimers();
  const queryClient = new QueryClient();
  const reads: PromiseWithResolvers<unknown>[] = [];
  const channels: ({ hint(): void; join(): void; close(error?: unknown): void } & HintOptions)[] =
    [];
  const seen = { state: unconnectedView };
  const service = {
    syncState() {
      reads.push(Promise.withResolvers());
      return reads.at(-1)!.promise;
    },
    subscribeChatEvents(hint: () => void, options: HintOptions) {
      const { promise: ready, resolve: join } = Promise.withResolvers<void>();
      let isOpen = true;
      function close(error?: unknown): void {
        // A channel closes once. When the session leaves one that the test has already closed, no
        // callback runs a second time.
        if (!isOpen) return;
        isOpen = false;
        if (error) options.onError?.(error);
        options.onClose?.(error);
      }
      channels.push({ hint, join, close, ...options });
      // The session gets a function that leaves the channel, with `ready` attached to it, which
      // stays pending until the test calls `join`.
      return Object.assign(() => close(), { ready });
    },
  };
  const session = createChatViewSession({
    service: service as never,
    queryClient,
    accountId: 'me',
    scope: { isReady: true, context_type: 'worker', context_id: 'w1' },
    canKeepSessionView: () => canKeep,
    onState: (state) => Object.assign(seen, { state }),
  });
  onTestFinished(() => {
    // Stopped while the clock is still fake, since the interval to be cleared belongs to it.
    session.stop();
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  return {
    session,
    reads,
    channels,
    seen,
    inbox: () => queryClient.getQueryData(chatQueryKeys.conversations('worker', 'w1')),
    async answer(...ids: string[]) {
      const actor = { actor_context_type: 'worker', actor_context_id: 'w1' };
      const conversations = ids.map((id) => ({ id }));
      // Settles the newest read. An older one that was left open stays open.
      reads
        .at(-1)!
        .resolve({ ...actor, conversations, inventory_complete: true, open_conversation: null });
      await pass();
    },
    async fail(status: number) {
      reads.at(-1)!.reject(createBackendError(status));
      await pass();
    },
  };
}

it('reads beside the join and once after it; a burst of hints costs one read', async () => {
  const { reads, channels, answer, inbox } = begin();
  await answer('a');
  const first = inbox();
  channels[0]!.join();
  await pass();
  // The second read, begun by the join, is still open here, so these hints tell of changes its
  // reply may lack.
  for (let hints = 0; hints < 3; hints += 1) channels[0]!.hint();
  await answer('overtaken');
  // The reply 'overtaken' is not written: the cache still holds the very same array, and one third
  // read stands for all three hints.
  expect([reads.length, inbox() === first]).toEqual([3, true]);
  await answer('a');
  // The contents equal the first ones, so it takes the new identity of the array to show that this
  // reply was written.
  expect([reads.length, inbox(), inbox() === first]).toEqual([3, [{ id: 'a' }], false]);
  // React Query by default drops data without observers after five minutes; the inbox has to
  // outlast a whole hour.
  await pass(3_600_000);
  expect(inbox()).toHaveLength(1);
});

it('keeps the inbox through an outage, with growing pauses, but not after a refusal', async () => {
  const { session, reads, channels, seen, answer, fail, inbox } = begin();
  await answer('a');
  session.refresh({ reason: 'mutation' });
  await fail(503);
  await pass(1000);
  await fail(503);
  // The pauses are 1000 and then 2000 ms. After 1999 ms there are still three reads, and the next
  // millisecond brings the fourth.
  await pass(1999);
  expect([reads.length, seen.state.isShown, seen.state.isReconnecting]).toEqual([3, true, true]);
  await pass(1);
  expect(inbox()).toEqual([{ id: 'a' }]);
  channels[0]!.close(createBackendError(503));
  // A refusal sets no timer, unlike the 503 before: a minute later there are still four reads, and
  // the inbox has been emptied.
  await fail(403);
  await pass(60_000);
  expect([seen.state.phase, seen.state.isShown, inbox(), reads.length]).toEqual([
    'denied',
    false,
    [],
    4,
  ]);
});

it('goes on while its live channel is closed, and reads once more when that is back', async () => {
  const { reads, channels, seen, answer, inbox } = begin();
  const isCalm = () => !seen.state.isReconnecting && seen.state.phase === 'ready';
  await answer('a');
  channels[0]!.join();
  await pass();
  await answer('a');
  channels.at(-1)!.close(createBackendError(503));
  // Shorter than the 30 seconds between the session's own checks, so the lost channel alone causes
  // no read and no sign of reconnecting.
  await pass(20_000);
  expect([channels.length, reads.length, isCalm()]).toEqual([1, 2, true]);
  channels[0]!.onBack!();
  channels[1]!.join();
  await pass();
  await answer('a');
  expect([channels.length, reads.length, isCalm()]).toEqual([2, 3, true]);

  // It may stay away for long: what others write still shows, and a return to the page joins at once.
  channels.at(-1)!.close(createBackendError(503));
  // Also over a line that needs longer for each reply than there is between two reads.
  await pass(30_000 + 45_000);
  await answer('a', 'b');
  // The checks at 30, 60 and 90 seconds of the fake clock fall into this wait. Once a read is open
  // the phase is no longer 'ready', so later checks leave it alone and the count rises just from 3
  // to 4.
  expect([channels.length, reads.length]).toEqual([2, 4]);
  expect(inbox()).toEqual([{ id: 'a' }, { id: 'b' }]);
  document.dispatchEvent(new Event('visibilitychange'));
  // Expected without any `pass` between: the return to the page joins within the event itself.
  expect(channels).toHaveLength(3);
});

it.each([
  [false, 'paused', []],
  [true, 'ready', [{ id: 'a' }]],
])('in a hidden page that may be kept: %s', async (canKeep, phase, left) => {
  const { seen, answer, inbox } = begin(canKeep);
  await answer('a');
  // Only the getter is replaced, so the event has to be sent by hand. `restoreAllMocks` makes the
  // page visible again for later tests.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  expect([seen.state.phase, inbox()]).toEqual([phase, left]);
});

it('writes no inventory that holds a conversation twice', async () => {
  const { seen, answer } = begin();
  await answer('a', 'a');
  // The phase is 'denied' and not 'error', so the session does not set a timer to ask again.
  expect(seen.state).toMatchObject({ phase: 'denied', isShown: false });
});
