/*
 * Exercises the share controller with a real registry and real kept forms, against faked chat and
 * post services. A helper queues the statuses with which sends fail and opens controllers for one
 * post, and the tests then compare snapshots and sent commands. Several controllers from one
 * helper stand for dialogs side by side, a second helper for a restarted application.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { forgetKeptForms } from '#core/data/keptForms.ts';
import { createPostShareController, type ShareOptions } from './share.controller.ts';
import { createPostShareRegistry } from './shareRegistry.controller.ts';

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const me = { context_type: 'worker', context_id: 'g1', is_current_user: true };

/** Dialogs of one post, whose sends fail with these statuses and then succeed. */
function dialogs(...statuses: number[]) {
  // One registry for each call of `dialogs`, shared by whatever `open` returns; through it two
  // controllers see the same attempt.
  const attempts = createPostShareRegistry();
  const sendMessage = vi.fn(async (_command: object) => {
    // Each failure uses up one status: with `[503, 403]` the first send fails with 503, the second
    // with 403, and a third would succeed.
    if (statuses.length) throw createBackendError(statuses.shift());
  });
  const chatSyncService = {
    getContextConversations: vi.fn(async () => ({
      conversations: [{ id: 'open' }, { id: 'closed' }],
    })),
    getConversationBootstrap: vi.fn(async ({ conversation_id }: { conversation_id: string }) => ({
      currentParticipant: { ...me, conversation_id },
      can_message: true,
      capabilities: { shared_posts: conversation_id === 'open' },
    })),
  };
  // By default the post can be read, so a 404 from a send is put down to the conversation.
  const getComments = vi.fn(async () => ({ comments: [] }));
  const services = {
    chatService: { sendMessage },
    chatSyncService,
    postService: { getComments },
  } as unknown as ShareOptions;
  async function open(conversation = 'open') {
    const share = createPostShareController({ ...services, scope, postId: 'p', attempts });
    await share.load();
    await share.select(conversation);
    return share;
  }
  const { getContextConversations: readList, getConversationBootstrap: check } = chatSyncService;
  return { attempts, sendMessage, getComments, open, readList, check };
}

// Kept forms outlive a controller, so text from one test would otherwise turn up in the next.
beforeEach(forgetKeptForms);

it.each([
  ['a first try that is refused is dropped', [403], 'selection_error'],
  ['a refused retry is an answer too', [503, 403], 'selection_error'],
  ['a retry completes it', [503], 'confirmed'],
])('%s', async (_name, statuses, phase) => {
  const share = await dialogs(...statuses).open();
  await share.send();
  // In the first case the 403 has already dropped the attempt and this call does nothing. In the
  // other two it repeats the one left by the 503.
  await share.retry();
  expect(share.getSnapshot()).toMatchObject({ phase, pending: phase === 'uncertain' });
});

it('sends nothing to a conversation that takes no posts', async () => {
  const { open, sendMessage } = dialogs();
  const share = await open('closed');
  // The check has failed for lack of `shared_posts`, so `canSend` is false and this returns at
  // once.
  await share.send();
  expect(share.getSnapshot().phase).toBe('selection_error');
  expect(sendMessage).not.toHaveBeenCalled();
});

it('says of a missing post that it is gone, and not of the conversation', async () => {
  // Both sends end in 404. What differs is the read of the comments, which fails the second time
  // alone.
  const { open, getComments } = dialogs(404, 404);
  const share = await open();
  await share.send();
  expect(share.getSnapshot().phase).toBe('selection_error');
  // Needed because `canSend` is false after `selection_error`; a new check brings the phase back
  // to `ready`.
  await share.select('open');
  getComments.mockRejectedValueOnce(createBackendError(404));
  await share.send();
  expect(share.getSnapshot()).toMatchObject({ phase: 'post_gone', canSend: false });
});

it('keeps what was written while the conversations could not be read', async () => {
  const { open, readList } = dialogs();
  readList.mockRejectedValueOnce(createBackendError(503));
  // The failed load leaves no rows, so the `select` inside `open` finds no such conversation and
  // does nothing.
  const share = await open();
  share.setContent('Guarda');
  await share.load();
  expect(share.getSnapshot()).toMatchObject({ phase: 'ready', content: 'Guarda' });
});

it('lets two dialogs repeat one share once, unchanged', async () => {
  const { open, sendMessage } = dialogs(503);
  const first = await open();
  first.setContent(' Guarda ');
  await first.send();
  // The first share is pending, so neither the choice of `closed` nor the new text takes effect:
  // the second dialog shows the first one's conversation and its trimmed message.
  const second = await open('closed');
  second.setContent('Altro');
  expect(second.getSnapshot()).toMatchObject({ selectedId: 'open', content: 'Guarda' });
  // Both start in the same turn, but one alone can claim the attempt. The other learns of the
  // confirmation through its subscription.
  await Promise.all([first.retry(), second.retry()]);
  const [sent, ...repeated] = sendMessage.mock.calls;
  // Two sends in all, the failed one and a single repeat, with equal commands down to the
  // `client_id`.
  expect(repeated).toEqual([sent]);
  expect(second.getSnapshot().phase).toBe('confirmed');
});

it('forgets the shares of an account that leaves, and no others', async () => {
  const { open, attempts } = dialogs(503);
  const share = await open();
  await share.send();
  // `giu` is the beginning of `giulia`, so this shows that accounts are compared whole and not by
  // prefix.
  attempts.clearAccount('giu');
  expect(share.getSnapshot().pending).toBe(true);
  attempts.clearAccount('giulia');
  expect(share.getSnapshot().pending).toBe(false);
});

it('keeps the message over a restart, and sends one that may have arrived under its id again', async () => {
  const before = dialogs(503);
  const share = await before.open();
  share.setContent('Guarda');
  await share.send();
  // The new registry knows of no attempt, so the dialog opens as `ready` and not `uncertain`; text
  // and last command come from the kept forms.
  const after = dialogs();
  const next = await after.open();
  expect(next.getSnapshot()).toMatchObject({ phase: 'ready', content: 'Guarda' });
  // Taken for one that never left, it would go out anew.
  after.check.mockRejectedValueOnce(createBackendError(503));
  await next.send();
  expect(after.sendMessage.mock.calls[0]![0]).toEqual(before.sendMessage.mock.calls[0]![0]);
  // The confirmed send has closed the kept form, so the message does not come back.
  const last = await after.open();
  expect(last.getSnapshot().content).toBe('');
});
