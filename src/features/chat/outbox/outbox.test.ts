/*
 * Runs the outbox through the message sender, with a mocked backend and the real kept forms. A
 * message goes from the sender into a kept form, then to sendMessage, and leaves the form once it
 * is sent, refused at the first try, dropped or read back. The cases differ in where that path is
 * broken: an error status, no network, a restart, a sign-out or a deleted conversation. Outboxes
 * and the sets of pressed and arrived ids belong to the module and last from one test to the next.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { forgetKeptForms, keepFormsOf, keptForms } from '#core/data/keptForms.ts';
import { draftKeysOf } from '../composer/messageDraft.controller.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { createConversationPreferenceCommand } from '../sync/preference.controller.ts';
import { createChatMessageSender } from '../sync/sender.controller.ts';
import { findArrived } from './arrived.controller.ts';
import { lastWaiting, sendWaiting } from './outbox.controller.ts';
import { outboxKey } from './outbox.records.ts';

const actor = { context_type: 'worker', context_id: 'w1' } as const;
const chatOf = (conversation_id: string) => ({ ...actor, conversation_id });
const sendMessage = vi.fn();
const service = { sendMessage };
const getContextConversations = vi.fn();
const services = { chatService: service, chatSyncService: { getContextConversations } };
const sent = () => sendMessage.mock.calls.map(([message]) => message.content);
let count = 0;
let id = '';

const open = () =>
  createChatMessageSender({
    service,
    scope: { isReady: true, ...actor },
    accountId: 'me',
    conversationId: id,
    canSend: () => true,
  });
const beOnline = (isOnline: boolean) =>
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);

beforeEach(() => {
  sendMessage.mockReset().mockResolvedValue({});
  beOnline(true);
  forgetKeptForms();
  keepFormsOf('me');
  // A new id for each test, since the outbox of an earlier conversation stays in the module's map
  // with its state.
  id = `c${(count += 1)}`;
  // By default the lookup finds the conversation, so a message that has waited may go.
  getContextConversations.mockReset().mockResolvedValue({ conversations: [{ id }] });
});

it('gives back what was refused at once, and keeps what may have arrived under its id', async () => {
  const sender = open();
  // Neither reaches the service. Each emoji is two UTF-16 units, yet 5000 of them pass below, so
  // the limit counts characters and not string length.
  expect([await sender.send(' \n'), await sender.send('😀'.repeat(5001))]).toEqual([false, false]);
  // Queued for the next two calls: 413 is a sure refusal and gives the text back, 503 leaves open
  // whether the message was stored.
  for (const status of [413, 503]) sendMessage.mockRejectedValueOnce(createBackendError(status));
  expect([await sender.send('😀'.repeat(5000)), sender.locked]).toEqual([false, false]);
  expect(sender.getSnapshot()).toMatchObject({ status: 'refused', error: { status: 413 } });

  expect([await sender.send(' Uno '), sender.getSnapshot().status]).toEqual([false, 'unknown']);
  sender.stop();
  const next = open();
  expect(next.getSnapshot().status).toBe('unknown');
  expect(await next.send('Due')).toBe(true);
  // Slicing off the long message leaves Uno twice and then Due: the doubtful one is repeated
  // before anything newer goes.
  expect(sent().slice(1)).toEqual(['Uno', 'Uno', 'Due']);
  const [, first, again] = sendMessage.mock.calls.map(([message]) => message.client_id);
  // The same id on both tries lets the two be known as one message.
  expect(first).toBe(again);
  expect(next.getSnapshot()).toMatchObject({ status: 'idle', waiting: [] });
});

it('gives back what was refused, also where something was forwarded there meanwhile', async () => {
  const answer = Promise.withResolvers<object>();
  sendMessage.mockReturnValueOnce(answer.promise);
  const { written } = draftKeysOf('me', chatOf(id));
  const typed = { typed: 'Uno', over: '' };
  const first = open().send('Uno');
  // No composer runs here, so the test itself notes the text as written and as sent.
  keptForms.set(written, { text: typed, sent: typed });
  const forwarded = open().send('Due');
  await vi.waitFor(() => expect(sent()).toEqual(['Uno']));
  answer.reject(createBackendError(413));
  await Promise.all([first, forwarded]);
  // The refusal takes away only the sent mark and leaves the text. Due still goes, because sendAll
  // calls itself again after a refusal.
  expect([sent(), keptForms.get(written)]).toEqual([['Uno', 'Due'], { text: typed }]);
});

it('forgets what was read back; while it is open, one of this page only once it is answered', async () => {
  // Carries just what settle compares: the client id, and whether the message is one's own. A null
  // id with false stands for a reply from the other side.
  const message = (client_id: string | null, is_mine = true) =>
    ({ id: client_id, client_id, is_mine }) as ChatMessage;
  const answer = Promise.withResolvers<object>();
  sendMessage.mockReturnValueOnce(answer.promise);
  const sender = open();
  const sending = sender.send('Uno');
  await vi.waitFor(() => expect(sent()).toEqual(['Uno']));
  const uno = message(sender.getSnapshot().held!.client_id);
  // Already answered in the list, but its request is still running, so settle passes over it.
  sender.settle([uno, message(null, false)]);
  expect(sender.getSnapshot().status).toBe('sending');
  answer.reject(createBackendError(503));
  expect(await sending).toBe(false);
  // Read back without a reply behind it: in an open conversation a message pressed on this page
  // stays.
  sender.settle([uno]);
  expect(sender.getSnapshot().status).toBe('unknown');
  sender.settle([uno, message(null, false)]);
  expect(sender.getSnapshot()).toMatchObject({ status: 'idle', waiting: [] });
  sendMessage.mockRejectedValueOnce(createBackendError(503));
  await sender.send('Uno');
  const again = message(sender.getSnapshot().waiting[0]!.command.client_id);
  const getMessages = vi.fn().mockResolvedValueOnce({ messages: [again] });
  // The same unanswered message goes at once here, because findArrived settles as for a closed
  // conversation.
  await findArrived({ getMessages }, 'me', actor, [{ id }]);
  expect(sender.getSnapshot()).toMatchObject({ status: 'idle', waiting: [] });

  const left = ['Due', 'Tre'].map((content) => {
    const command = { ...chatOf(id), content, client_id: content };
    return [content, { typed: { command, pressedAt: '2026-03-04T10:00:00.000Z' }, over: null }];
  });
  // Restored and never pressed on this page, so both count as left and neither is sent by itself.
  keptForms.restore([[outboxKey('me', chatOf(id)), Object.fromEntries(left)]]);
  getMessages.mockResolvedValue({ messages: [message('Due')] });
  await findArrived({ getMessages }, 'me', actor, [{ id }, { id: 'other' }]);
  // One read from the earlier search and one from this. The conversation named other has nothing
  // waiting and is not read.
  expect(getMessages).toHaveBeenCalledTimes(2);
  expect(lastWaiting('me', actor).get(id)?.command.content).toBe('Tre');
  // A left message needs no answer behind it to be dropped, even while the conversation is open.
  sender.settle([message('Tre')]);
  expect([sent(), sender.locked]).toEqual([['Uno', 'Uno'], false]);
});

it('sends what waited for a network in its order, from any page, but nothing that was dropped', async () => {
  beOnline(false);
  const sender = open();
  // Offline, each push keeps its message and returns false without calling the service.
  for (const text of ['Uno', 'Due', 'Tre']) expect(await sender.send(text)).toBe(false);
  expect(lastWaiting('me', actor).get(id)?.command.content).toBe('Tre');
  sender.drop(sender.getSnapshot().waiting[1]!.command.client_id);
  sender.stop();
  beOnline(true);
  sendWaiting('somebody else', services);
  expect(sent()).toEqual([]);
  sendWaiting('me', services);
  // The second call shares the running lookup and then finds a message under way, so nothing goes
  // twice.
  sendWaiting('me', services);
  await vi.waitFor(() => expect(lastWaiting('me', actor).size).toBe(0));
  expect(sent()).toEqual(['Uno', 'Tre']);
});

it('sends nothing by itself that an earlier page has left, and nothing after a sign-out', async () => {
  const client_id = crypto.randomUUID();
  const command = { ...chatOf(id), content: 'Arrivo', client_id, media_type: 'image' };
  const kept = { command, pressedAt: '2026-03-04T10:00:00.000Z' };
  const draft = draftKeysOf('me', chatOf(id)).written;
  const edit = (typed: unknown) => ({ typed, over: null });
  const photo = edit(new Blob(['luce'], { type: 'image/webp' }));
  // The outbox holds the photo under its own key beside the message, and the draft still holds the
  // same text and file, as when the page ended during a send.
  keptForms.restore([
    [outboxKey('me', chatOf(id)), { [client_id]: edit(kept), [`file ${client_id}`]: photo }],
    [
      draft,
      { text: edit('Arrivo'), sent: edit('Arrivo'), file: photo, attachment: edit({ size: 4 }) },
    ],
  ]);
  // Restoring alone clears the draft; otherwise the words would stand both in the composer and in
  // the outbox.
  expect(keptForms.get(draft)).toEqual({});
  const sender = open();
  sendWaiting('me', services);
  await sender.resume();
  expect([sent(), sender.getSnapshot().status]).toEqual([[], 'unknown']);
  // Retry marks the message as pressed, which is what lets it go.
  await sender.retry();
  expect([sent(), sender.locked]).toEqual([['Arrivo'], false]);

  beOnline(false);
  await sender.send('Mai');
  // Signing out closes the outbox's form, so the network's return finds nothing to send.
  forgetKeptForms();
  beOnline(true);
  sendWaiting('me', services);
  await sender.resume();
  expect([sent(), sender.locked]).toEqual([['Arrivo'], false]);
});

it('sends on after a sign-out, whatever became of the message that was on its way', async () => {
  const answer = Promise.withResolvers<object>();
  sendMessage.mockReturnValueOnce(answer.promise);
  const before = open().send('Arrivo');
  await vi.waitFor(() => expect(sent()).toEqual(['Arrivo']));
  // The form goes while the request is still open. The outbox releases that request, or Eccomi
  // would have to wait for its answer.
  forgetKeptForms();
  keepFormsOf('me');
  const sender = open();
  expect(sender.getSnapshot().status).toBe('idle');
  expect(await sender.send('Eccomi')).toBe(true);
  // The late answer finds its message gone from the form and changes nothing in the new session.
  answer.resolve({});
  await before;
  expect([sent(), sender.getSnapshot().status]).toEqual([['Arrivo', 'Eccomi'], 'idle']);
});

it('gives back in their order the words of messages whose files are lost', async () => {
  const lost = ['Uno', 'Due'].map((content) => {
    const command = { ...chatOf(id), content, client_id: content, media_type: 'audio' };
    return [content, { typed: { command, pressedAt: '2026-03-04T10:00:00.000Z' }, over: null }];
  });
  keptForms.restore([[outboxKey('me', chatOf(id)), Object.fromEntries(lost)]]);
  const sender = open();
  expect(await sender.retry()).toBe('file lost');
  expect([sent(), sender.locked]).toEqual([[], false]);
  const draft = keptForms.get(draftKeysOf('me', chatOf(id)).written);
  // Retry goes through the lost ones from last to first and puts each above the text already
  // there: Due, then Uno over it.
  expect(draft?.text?.typed).toBe('Uno\nDue');
});

it('sends nothing more to a deleted conversation, whose row may go before the answer comes', async () => {
  beOnline(false);
  await open().send('Mai');
  const deletion = createConversationPreferenceCommand({
    service: {
      async updatePreferences() {
        // Stops the command before its own answer comes back; the waiting message must go all the
        // same.
        deletion.stop();
        return {} as never;
      },
    },
    inbox: { getContextConversations },
    scope: { isReady: true, ...actor },
    accountId: 'me',
    conversationId: id,
    canAct: () => true,
    getSnapshot: () => null,
  });
  await deletion.run('delete_for_me');
  expect(lastWaiting('me', actor).size).toBe(0);
});

it('sends nothing by itself to a conversation that was deleted elsewhere meanwhile', async () => {
  // Nothing waits yet. This call hands the outbox the services that it needs to look for a
  // conversation.
  sendWaiting('me', services);
  beOnline(false);
  const sender = open();
  await sender.send('Uno');
  beOnline(true);
  // A failed lookup settles nothing, so the message stays unsent and the status asks for a press.
  getContextConversations.mockRejectedValueOnce(createBackendError(503));
  await sender.resume();
  expect(sender.getSnapshot().status).toBe('unknown');
  getContextConversations.mockResolvedValueOnce({ conversations: [] });
  // Both share one lookup. It does not list the conversation, so the message loses its press and
  // becomes left.
  await Promise.all([sender.resume(), sender.resume()]);
  await sender.resume();
  expect([sent(), sender.getSnapshot().waiting[0]?.state]).toEqual([[], 'left']);
  // A press by hand skips the lookup and sends.
  await sender.retry();
  expect([sent(), sender.getSnapshot().status]).toEqual([['Uno'], 'idle']);
});

it('calls nothing unconfirmed that waits while the conversation is looked for', async () => {
  sendWaiting('me', services);
  beOnline(false);
  const sender = open();
  await sender.send('Uno');
  beOnline(true);
  const answer = Promise.withResolvers<object>();
  getContextConversations.mockReturnValueOnce(answer.promise);
  const resumed = sender.resume();
  const next = sender.send('Due');
  // While the lookup runs, waiting is no doubt: the status turns to unknown only if it ends
  // without an answer.
  expect(sender.getSnapshot().status).toBe('idle');
  answer.resolve({ conversations: [{ id }] });
  await Promise.all([resumed, next]);
  await vi.waitFor(() => expect(sent()).toEqual(['Uno', 'Due']));
});
