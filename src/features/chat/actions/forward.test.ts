/*
 * Runs `prepareMessageForward` against stubbed services and checks what it copies and which code
 * it refuses with. `forward` turns a `Case` into a complete call whose defaults succeed, so a row
 * states only what differs from a working forward. No network is involved: messages, signed
 * address and bytes all come from the case.
 */
import { expect, it } from 'vitest';
import { binding, messageOf } from '../conversation/conversation.fixtures.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { prepareMessageForward } from './forward.controller.ts';

interface Case {
  type?: string;
  size?: number;
  length?: string;
  url?: string;
  can_message?: boolean;
  source?: Partial<ChatMessage>;
  /**
   * Laid over the source for the second read only, as if the message had changed while it was
   * being forwarded.
   */
  later?: Partial<ChatMessage>;
}

function forward({ type = 'image/png', size = 20, length, can_message = true, ...rest }: Case) {
  const source = messageOf('m1', { media_asset_id: 'f1', media_type: 'image', ...rest.source });
  // `getMessageInfo` takes these in order, so the first read sees the source and the second sees
  // it with `later` applied.
  const reads = [source, { ...source, ...rest.later }];
  const target = { can_message, currentParticipant: { conversation_id: 'v2' } };
  // Without `length` the response declares no size, so the 10,485,761-byte case can only be caught
  // by its body, while the `length` case declares that size over a body of 20 bytes.
  const headers = { 'content-type': type, ...(length && { 'content-length': length }) };
  return prepareMessageForward({
    binding,
    messageId: 'm1',
    targetConversationId: 'v2',
    signal: new AbortController().signal,
    sourceActions: { getMessageInfo: async () => ({ message: reads.shift() }) as never },
    sourceChat: {
      getMediaUrl: async () => ({ signed_url: rest.url ?? 'https://f.test/1' }),
    } as never,
    targetSync: { getConversationBootstrap: async () => target as never },
    fetchBytes: async () => new Response(new Uint8Array(size), { headers }),
  });
}

it('copies text, file and post, but not what the message answered', async () => {
  const source = { shared_post_id: 'p1', reply_to_id: 'm0' };
  const { content, file, references } = await forward({ type: 'Image/PNG; a=b', source });
  expect([content, file?.type, file?.size]).toEqual(['m1', 'image/png', 20]);
  // `reply_to_id` was given as 'm0' and must be gone.
  expect(references).toEqual({ shared_post_id: 'p1' });
});

it.each<[Case, string]>([
  [{ can_message: false }, 'FORWARD_TARGET_UNAVAILABLE'],
  [{ url: 'http://f.test/1' }, 'FORWARD_MEDIA_UNAVAILABLE'],
  [{ type: 'image/gif' }, 'FORWARD_MEDIA_UNAVAILABLE'],
  [{ size: 11 }, 'FORWARD_MEDIA_UNAVAILABLE'],
  [{ type: 'audio/mpeg', source: { media_type: 'audio' } }, 'FORWARD_MEDIA_UNAVAILABLE'],
  [{ length: '10485761' }, 'FORWARD_MEDIA_TOO_LARGE'],
  [{ size: 10_485_761 }, 'FORWARD_MEDIA_TOO_LARGE'],
  [{ later: { content: 'other' } }, 'FORWARD_SOURCE_CHANGED'],
])('refuses %j', async (change, code) => {
  await expect(forward(change)).rejects.toThrow(code);
});
