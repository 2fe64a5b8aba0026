/*
 * Runs conversations between demo people through the client's chat adapters, with the database,
 * clock, hints and realtime connections of the test world at hand. openChat connects Davide and
 * Nadia and gives each a seat, which ties their calls to the shared conversation. Tests then send,
 * mark or hide messages on one side and look at what the other side sees. Some change ties, blocks
 * or company states directly through domain functions, because the rule under test lies in what
 * the chat does afterwards.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { createChatAdapter } from '#features/chat/sync/chat.adapter.ts';
import { createChatSyncAdapter } from '#features/chat/sync/chatSync.adapter.ts';
import { minute } from '../../core/clock.ts';
import { openConversation } from '../../domain/chat/conversations.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { block, changeTie } from '../../domain/network.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

/**
 * A real image, because uploads are judged by their bytes and not by the type they declare.
 */
const picture = new Blob(
  [readFileSync(new URL('../../seed/pictures/pane.webp', import.meta.url))],
  {
    type: 'image/webp',
  },
);

/** Davide and Nadia with an empty conversation, each through the client's own adapters. */
async function openChat() {
  const world = await openPeople();
  // Joins a person with both chat adapters in one object. With an alias they act for that company,
  // without one for themselves.
  async function speaker(login: string, alias?: string) {
    const person = await world.person(login, alias);
    const client = person.client as never;
    return { ...person, ...createChatAdapter(client), ...createChatSyncAdapter(client) };
  }
  const [davide, nadia] = [await speaker('davide'), await speaker('nadia')];
  // The two are connected before the conversation is opened. It has no application to rest on, and
  // stops taking messages once the connection ends.
  world.befriend(davide, nadia);
  const { conversation_id } = await davide.openContextConversation({
    ...davide.acting,
    target_context_type: 'worker',
    target_context_id: nadia.party.id,
  });
  // Any person can be given a seat, even one who is no side of the conversation; that is how a
  // stranger's access is tried further down.
  const seat = (who: typeof davide) => {
    const scope = { ...who.acting, conversation_id };
    return {
      ...who,
      scope,
      // A new client_id each time makes each call a new message. The extra fields come last, so a
      // test can pass its own client_id to repeat a message, or another conversation_id to write
      // elsewhere.
      say: async (content: string, more: object = {}) =>
        (await who.sendMessage({ ...scope, content, client_id: crypto.randomUUID(), ...more }))
          .message,
      state: () => who.getConversationBootstrap(scope),
      inbox: async () => (await who.syncChatState(who.acting)).conversations,
    };
  };
  return { ...world, speaker, seat, davide: seat(davide), nadia: seat(nadia) };
}

it('sends nothing to a company that has closed', async () => {
  const { nadia, speaker, command } = await openChat();
  const { party } = await speaker('davide', 'fornovesuvio');
  const application = { id: 'candidatura', title: 'Fornaia' };
  const conversation_id = command((tools) =>
    openConversation(tools, nadia.party, party, application),
  );
  // Accepted while the company is open, so the refusal below can only come from its closing.
  await nadia.say('Buongiorno', { conversation_id });
  command((tools) => setLifecycleState(tools, party.id, 'closed'));
  await expect(nadia.say('Ci siete?', { conversation_id })).rejects.toMatchObject({ status: 403 });
});

it('keeps one conversation of two, whatever brings them to it', async () => {
  const { davide, nadia, command } = await openChat();
  const open = (application?: { id: string; title: string }) =>
    command((tools) => openConversation(tools, davide.party, nadia.party, application));
  const first = davide.scope.conversation_id;
  // An application between two who already talk leads to their existing conversation instead of a
  // second one.
  expect(open({ id: 'a1', title: 'Fornaia' })).toBe(first);
  await nadia.say('Quando comincio?');
  command((tools) =>
    changeTie(tools, nadia.party, davide.party, { status: 'removed', revision: 2 }),
  );
  // With the connection gone, the old conversation is not taken up again and the application opens
  // a new one. That one does rest on an application, so the next application finds it and reuses
  // it.
  const second = open({ id: 'a1', title: 'Fornaia' });
  expect(second).not.toBe(first);
  expect(open({ id: 'a2', title: 'Pasticciera' })).toBe(second);
});

it('stores a repeated message once and as it was sent, even after the connection ended', async () => {
  const { davide, nadia, command } = await openChat();
  // A conversation without messages exists but does not appear in the inbox.
  expect(await nadia.inbox()).toEqual([]);
  const again = { client_id: crypto.randomUUID(), media_file: picture };
  // Double space, line break and emoji are there to show that the text is compared as it was sent:
  // the repeat below has to match it to be recognised.
  const first = await davide.say('a  b\r\n😀', again);
  command((tools) =>
    changeTie(tools, nadia.party, davide.party, { status: 'removed', revision: 2 }),
  );
  // The repeat returns the stored message although new ones are now refused, so a client that
  // missed the first answer still learns that it arrived.
  expect((await davide.say('a  b\r\n😀', again)).id).toBe(first.id);
  // A client_id belongs to its content: other text under the same id is a conflict, while other
  // text under a new id meets the ended connection.
  await expect(davide.say('Altro', again)).rejects.toMatchObject({ status: 409 });
  await expect(davide.say('Altro')).rejects.toMatchObject({ status: 403 });
  expect(await nadia.state()).toMatchObject({ can_message: false, messages: [{ is_mine: false }] });
  // Still one unread message after the repeat, and the conversation stays listed and readable.
  expect(await nadia.inbox()).toMatchObject([{ unreadCount: 1, is_disconnected: true }]);
});

it('moves receipts only forward, and wakes nobody when nothing moved', async () => {
  const { davide, nadia, hints } = await openChat();
  const [one, two] = [await davide.say('Uno'), await davide.say('Due')];
  const mark = async ({ id }: { id: string }, mode: 'read' | 'delivered') =>
    (await nadia.markConversationSeen({ ...nadia.scope, last_message_id: id, mode })).updatedCount;
  // The calls run in this order. Marking the second message as delivered takes the first along,
  // which makes 2; reading up to the first then moves that one alone.
  expect([await mark(two, 'delivered'), await mark(one, 'read')]).toEqual([2, 1]);
  expect((await davide.state()).messages.map(({ status }) => status)).toEqual([
    'read',
    'delivered',
  ]);
  // Emptied in place, because the test holds the same array that the backend writes its hints to.
  hints.length = 0;
  // The first message is already read, so neither delivered nor read can move it, and no hint goes
  // out.
  expect([await mark(one, 'delivered'), await mark(one, 'read'), hints]).toEqual([0, 0, []]);
});

it('tells whoever was blocked no more when their messages are read', async () => {
  const { davide, nadia, command, hints } = await openChat();
  // The first message is read before the block, the second after it, so the statuses below can
  // show where the news stops.
  await nadia.markConversationSeen({
    ...{ ...nadia.scope, mode: 'read' },
    last_message_id: (await davide.say('Ci sei?')).id,
  });
  const { id: last_message_id } = await davide.say('Rispondi!');
  command((tools) => block(tools, nadia.party, davide.party));
  // Taken after the block and before the reading, so that any trace of the reading would show up
  // as a difference.
  const before = await davide.state();
  hints.length = 0;
  const seen = { ...nadia.scope, last_message_id, mode: 'read' } as const;
  // For the reader all goes on as usual: the receipt moves and the unread count falls to 0. Only
  // the blocked side is kept from knowing.
  expect((await nadia.markConversationSeen(seen)).updatedCount).toBe(1);
  expect((await nadia.inbox())[0]?.unreadCount).toBe(0);
  expect(await davide.state()).toEqual(before);
  // The second message stays at sent for its author, and no date of last reading gives it away
  // either.
  expect(before.messages.map(({ status }) => status)).toEqual(['read', 'sent']);
  expect(before.participants?.[1]).not.toHaveProperty('last_read_message_date');
  expect(hints.filter(({ key }) => key === davide.party.id)).toEqual([]);
});

it('shows who is online, and was, only where they let their connections see it', async () => {
  const { auth, clock, davide, nadia, hints, realtime } = await openChat();
  // Says whether the work sent Davide a chat_changed hint; hints for other people or events do not
  // count.
  const wakes = async (work: () => unknown) => {
    hints.length = 0;
    await work();
    return hints.some(
      ({ channel, key }) => channel.event === 'chat_changed' && key === davide.party.id,
    );
  };
  /** Anywhere in the application. */
  function open() {
    const { access_token } = auth.startSession(auth.byEmail('nadia@example.com')!);
    const payload = { access_token, config: { private: true } };
    const topic = `realtime:quillorant-notifications:${nadia.party.id}`;
    // Joins Nadia's notification channel with a raw message, as a connected application would,
    // without opening the chat.
    realtime.receive({ send: () => {} }, JSON.stringify(['1', '1', topic, 'phx_join', payload]));
  }
  // After this jump a last_seen equal to the clock can only come from the connection opened next,
  // not from earlier activity.
  clock.fix(clock.ms() + 16 * minute);
  expect(await wakes(open)).toBe(true);
  expect((await davide.state()).presence).toMatchObject({
    is_online: true,
    last_seen: clock.now(),
  });

  // His open chat reads again at once, and learns nothing more.
  const visibility = { online_presence: 'private' };
  // Going private is itself news for the other side, whose chat would otherwise go on showing the
  // old presence.
  expect(await wakes(() => nadia.act('update_worker_profile_core', { visibility }))).toBe(true);
  expect(await davide.state()).toMatchObject({ presence_supported: false, presence: null });
  realtime.stop();
  // The same join that woke Davide at first raises no hint for him now.
  expect(await wakes(open)).toBe(false);
});

it('pages the history, and hides or deletes for one side only', async () => {
  const { davide, nadia } = await openChat();
  const [one, two] = [await davide.say('Uno'), await davide.say('Due')];
  await nadia.say('Tre', { reply_to_id: one.id });
  // Two of three messages fit, so the page holds Due and Tre and the cursor leads to what is
  // older.
  const { nextCursor } = await nadia.getConversationBootstrap({ ...nadia.scope, limit: 2 });
  await nadia.deleteChatMessage({ ...nadia.scope, message_id: two.id });
  // Hiding Due after the cursor was given out does not disturb the paging: Uno is the only older
  // message, and nothing follows it.
  const older = await nadia.getMessages({ ...nadia.scope, before: nextCursor! });
  expect(older).toMatchObject({ messages: [{ id: one.id }], hasMore: false });

  await nadia.updatePreferences({ ...nadia.scope, action: 'delete_for_me' });
  expect(await nadia.inbox()).toEqual([]);
  // A new message brings the conversation back for Nadia, but not the history she deleted. The
  // message it replies to is among that history, so she sees that it is a reply and not to what.
  await davide.say('Quattro', { reply_to_id: one.id });
  const [only, ...others] = (await nadia.state()).messages;
  expect([only!.has_reply, only!.reply_to_content, others]).toEqual([true, undefined, []]);
  // Davide keeps all four, including the one Nadia hid by itself.
  expect((await davide.state()).messages).toHaveLength(4);
});

it('shows a file to the two sides for a minute, and takes only what its bytes prove', async () => {
  const { davide, nadia, seat, speaker, clock, fetch } = await openChat();
  const id = (await davide.say('', { media_file: picture })).media_asset_id!;
  const { signed_url } = await nadia.getMediaUrl({ ...nadia.scope, id });
  expect((await fetch(signed_url)).status).toBe(200);
  // One second past the minute, the same address no longer works.
  clock.advance(61_000);
  expect((await fetch(signed_url)).status).toBe(400);

  const sara = seat(await speaker('sara'));
  // For somebody outside the conversation the file does not exist, which tells less than a refusal
  // would.
  await expect(sara.getMediaUrl({ ...sara.scope, id })).rejects.toMatchObject({ status: 404 });
  // Being able to see a file does not allow sending it on as one's own.
  await expect(nadia.say('', { media_asset_id: id })).rejects.toMatchObject({ status: 404 });
  const file = (bytes: string, type: string) => ({ media_file: new Blob([bytes], { type }) });
  // Text under an image type, and an MP4 with a video track under an audio type. In MP4, ftyp
  // follows a size of four bytes, and soun and vide mark the sound and the picture track; with
  // soun alone the file passes as audio below.
  const refused = [
    file('Solo del testo.', 'image/jpeg'),
    file('....ftypisom soun vide', 'audio/mp4'),
  ];
  for (const one of refused)
    await expect(davide.say('', one)).rejects.toMatchObject({ status: 400 });
  expect((await davide.say('', file('....ftypisom soun', 'audio/mp4'))).media_type).toBe('audio');
});

it("shares a company's conversation among its team, without a connection for an application", async () => {
  const { davide, speaker, command } = await openChat();
  const [giulia, marco, irina] = await Promise.all(
    ['giulia', 'marco', 'irina'].map((login) => speaker(login, 'ferrerolegno')),
  );
  const application = { id: 'a1', title: 'Fornaio' };
  const id = command((tools) => openConversation(tools, giulia!.party, davide.party, application));
  // The scope names the company, not the person, so the colleagues use it too and only the client
  // they call from tells them apart.
  const scope = { ...giulia!.acting, conversation_id: id };
  const draft = () => ({ ...scope, content: 'Benvenuto', client_id: crypto.randomUUID() });
  await giulia!.sendMessage(draft());
  // A message from Giulia is also Marco's own, since both speak for the company.
  expect(await marco!.getConversationBootstrap(scope)).toMatchObject({
    messages: [{ is_mine: true }],
    preferences: { source_type: 'application', title: 'Fornaio' },
  });
  await expect(irina!.sendMessage(draft())).rejects.toMatchObject({ status: 403 });
  // The block falls on the company as a whole, so it stops Marco although he did not write before.
  command((tools) => block(tools, davide.party, giulia!.party));
  await expect(marco!.sendMessage(draft())).rejects.toMatchObject({ status: 403 });
});

it('tells a company of a message that only somebody without a say has on screen', async () => {
  const { auth, befriend, davide, db, realtime, speaker } = await openChat();
  const { party } = await speaker('giulia', 'ferrerolegno');
  befriend(davide, { party });
  const { conversation_id } = await davide.openContextConversation({
    ...davide.acting,
    target_context_type: 'company',
    target_context_id: party.id,
  });
  const noticesWhileSeenBy = async (login: string) => {
    const { access_token } = auth.startSession(auth.byEmail(`${login}@example.com`)!);
    const payload = { access_token, config: { private: true } };
    const topic = `realtime:quillorant-typing:${conversation_id}:${party.id}`;
    const line = { send: () => {} };
    // Joins the conversation's typing channel for the company's side, which is what having the
    // chat on screen amounts to here.
    realtime.receive(line, JSON.stringify(['1', '1', topic, 'phx_join', payload]));
    await davide.say('Buongiorno', { conversation_id });
    const { presence } = await davide.getConversationBootstrap({
      ...davide.acting,
      conversation_id,
    });
    // Closed before the next person's turn, or the earlier one would still count as present.
    realtime.close(line);
    const sql =
      "SELECT id FROM notification WHERE type = 'new_message' AND recipient_context_id = ?";
    return [presence?.in_chat, db.all(sql, party.id).length];
  };
  // Marco can answer, so he counts as in the chat and no notice is written. Notices are counted
  // over the whole test, so the 1 after Irina's turn relies on this 0 coming first.
  expect(await noticesWhileSeenBy('marco')).toEqual([true, 0]);
  expect(await noticesWhileSeenBy('irina')).toEqual([false, 1]);
});

it('keeps marks personal, reports once, and erases what a leaver wrote', async () => {
  const { davide, nadia, speaker, db } = await openChat();
  const { id } = await davide.say('Da ricordare');
  const act = (who: typeof nadia, command: object) =>
    who.act('manage_chat_message_actions', { ...who.scope, ...command });
  const pin = { action: 'set_pinned', message_id: id, value: true, expected_revision: 0 };
  expect((await act(nadia, pin)).pin).toEqual({ value: true, revision: 1 });
  // Refused because the pin is now at revision 1; the list on the next line shows that it is still
  // there.
  expect(await act(nadia, { ...pin, value: false })).toBe(409);
  expect((await act(nadia, { action: 'list_pinned' })).items).toHaveLength(1);
  expect((await act(davide, { action: 'list_pinned' })).items).toEqual([]);

  const report = () =>
    nadia.reportContent({ ...nadia.scope, content_type: 'message', content_id: id });
  // The calls are awaited one after the other, so the second finds the first report and says so.
  expect([await report(), await report()].map((one) => one.already_reported)).toEqual([
    false,
    true,
  ]);
  const admin = await speaker('admin');
  const [{ id: reportId } = { id: '' }] = (await admin.listReports({})).items ?? [];
  const review = { id: reportId, status: 'dismissed', expected_revision: 1 } as const;
  expect((await admin.reviewReport(review)).report?.revision).toBe(2);

  // Removing the account from the worker is enough: what Davide wrote disappears for Nadia too,
  // and she can no longer write to him.
  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', davide.party.id);
  expect(await nadia.state()).toMatchObject({ messages: [], can_message: false });
});
