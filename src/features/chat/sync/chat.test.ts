import { expect, it, vi } from 'vitest';
import { scriptedClient } from '#backend/hintChannels.fixtures.ts';
import { isAudioAttachmentBytes } from './attachment.records.ts';
import { createChatAdapter } from './chat.adapter.ts';
import { parseChatTimestamp } from './chat.records.ts';
import { createChatHintChannel } from './chatSync.adapter.ts';

const me = { context_type: 'worker', context_id: 'w1' } as const;
const chat = { ...me, conversation_id: 'c1' };
const file = (size: number, type: string) => new Blob([new Uint8Array(size)], { type });

function adapterAnswering(...replies: object[]) {
  const { client, script } = scriptedClient();
  client.rpc = (name) => {
    script.calls.push(name);
    const answer = Promise.resolve({ data: replies.shift() as never, error: null, status: 200 });
    return Object.assign(answer, { setHeader: () => answer });
  };
  return { adapter: createChatAdapter(client as never), script };
}

it('reads a time without a zone as UTC', () => {
  const times = ['2024-05-01 09:30', '2024-05-01T11:30:00+02:00', ' ', 'ieri', Infinity, null];
  const instant = Date.UTC(2024, 4, 1, 9, 30);
  expect(times.map(parseChatTimestamp)).toEqual([instant, instant, 0, 0, 0, 0]);
});

it.each([
  ['audio/mp4', '....ftypM4A soun', true],
  ['audio/mp4', '....ftypisom soun vide', false],
  ['audio/webm', '\x1a\x45\xdf\xa3 A_OPUS V_VP9', false],
  ['audio/ogg', `OggS${' '.repeat(4088)}OpusHead`, false],
  ['audio/mpeg', 'ID3........', false],
  ['constructor', 'ID3.........', false],
])('tells audio by its bytes: %s %#', (type, signs, isAudio) => {
  const bytes = Uint8Array.from(signs, (sign) => sign.charCodeAt(0));
  expect(isAudioAttachmentBytes(bytes, type)).toBe(isAudio);
});

it.each<[object, string]>([
  [{ reply_to_id: 'm'.repeat(121) }, 'INVALID_CHAT_REFERENCE'],
  [{ media_type: 'video' }, 'CHAT_CAPABILITY_NOT_MIGRATED'],
  [{ media_type: 'audio' }, 'CHAT_ATTACHMENT_REQUIRED'],
  [{ media_file: file(20, 'image/gif') }, 'INVALID_CHAT_ATTACHMENT'],
  [{ media_file: file(20, 'audio/ogg'), media_type: 'image' }, 'INVALID_CHAT_ATTACHMENT'],
  [{ media_file: file(20, 'image/png') }, 'CHAT_UPLOAD_UNCERTAIN'],
  [{ conversation_id: ' ' }, 'CHAT_CONTEXT_REQUIRED'],
])('sends no message for %j', async (change, code) => {
  const { adapter, script } = adapterAnswering();
  const command = { ...chat, content: 'Ciao', client_id: crypto.randomUUID(), ...change };
  await expect(adapter.sendMessage(command)).rejects.toMatchObject({ code });
  expect(script.calls).toEqual([]);
});

it('takes no confirmation that differs from the command', async () => {
  const sent = { conversation_id: 'c1', client_id: 'k', content: 'Ciao' };
  const message = { ...sent, id: 'm1', created_date: '', content: 'Ciao ' };
  const { adapter } = adapterAnswering({ success: true, message });
  const code = 'INVALID_CHAT_CONFIRMATION';
  await expect(adapter.sendMessage({ ...me, ...sent })).rejects.toMatchObject({ code });
});

it('merges the pages of the inventory, and follows no cursor twice', async () => {
  const page = (nextCursor: string | null, ...conversations: object[]) => ({
    actor_context_type: 'worker',
    actor_context_id: 'w1',
    conversations,
    hasMore: nextCursor !== null,
    nextCursor,
  });
  const first = page('x', { id: 'a' }, { id: 'b' }, { id: 'c', last_message_date: '2024-05-01' });
  const { adapter } = adapterAnswering(
    first,
    page(null, { id: 'b', isPinned: true }),
    first,
    first,
  );
  const { conversations } = await adapter.getContextConversations(me);
  expect(conversations.map(({ id }) => id)).toEqual(['b', 'c', 'a']);
  const code = 'INVALID_CONVERSATION_CURSOR';
  await expect(adapter.getContextConversations(me)).rejects.toMatchObject({ code });
});

it('joins the channel of a context by its topic alone', async () => {
  const { client, script } = scriptedClient();
  script.reply = { topic: `quillorant-chat:${'a-'.repeat(18)}` } as never;
  const heard = vi.fn();
  const leave = createChatHintChannel(client as never).subscribe(heard, me);
  await leave.ready;
  script.channels[0]!.hint('1');
  leave();
  expect(heard).toHaveBeenCalledExactlyOnceWith({ type: 'chat_changed', ...me });
});

it('hears each typing broadcast once, and forgets the typing after a loss', async () => {
  const topic = `quillorant-typing:${crypto.randomUUID()}:${crypto.randomUUID()}`;
  const { client, script } = scriptedClient({ topic, event: 'typing_changed' });
  const heard = vi.fn();
  const leave = createChatAdapter(client as never).subscribeTyping(heard, chat);
  await leave.ready;
  const channel = script.channels[0]!;
  const typing = { id: '1', is_typing: true };
  for (const payload of [typing, typing, { id: '2' }]) channel.broadcast(payload);
  channel.status('SUBSCRIBED');
  leave();
  expect(heard.mock.calls.flat()).toEqual([
    { type: 'typing_changed', ...chat, is_typing: true },
    { type: 'typing_changed', ...chat, is_typing: false, reason: 'reconnected' },
  ]);
});
