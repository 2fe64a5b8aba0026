/*
 * Plays the demo chats from small scripts, sending each line as its speaker and acknowledging it
 * as the other side. `play` opens the conversation, walks through the lines while moving the
 * clock, and at the end files the chat or removes the connection where the demo asks for it.
 */
import { readFileSync } from 'node:fs';
import { minute } from '../core/clock.ts';
import { newId } from '../core/tools.ts';
import { openConversation } from '../domain/chat/conversations.ts';
import { connect } from '../domain/network.ts';
import { type DemoChat, demoChats } from './chats.ts';
import { type Actor, defineSeed, type World } from './world.ts';

/**
 * The limit on `created_at` keeps a chat from sharing a post that was written after the message.
 */
const newestPost = `SELECT id FROM post WHERE author_id = ? AND privacy = 'public'
  AND original_id IS NULL AND created_at < ? ORDER BY created_at DESC`;

async function play(
  world: World,
  { between, script, unread = 0, filed, isDisconnected }: DemoChat,
) {
  const { backend, daysAgo } = world;
  const { clock, db } = backend;
  const [first, second] = [world.through(between[0]), world.through(between[1])];
  const conversation_id = backend.command((tools) => {
    // Connected only while the script is played; the end of `play` deletes the connection again.
    if (isDisconnected) connect(tools, first, second);
    return openConversation(tools, first, second);
  });
  const act = <T>(speaker: Actor, procedure: string, payload: object) =>
    speaker.act<T>(procedure, { conversation_id, ...payload });

  async function attach({ id, upload }: Actor, name: string) {
    if (name === 'post') return { shared_post_id: db.get(newestPost, id, clock.now())?.id };
    const picture = new Blob([readFileSync(new URL(`pictures/${name}.webp`, import.meta.url))]);
    return { media_asset_id: await upload('chat-media', { conversation_id }, picture) };
  }

  const lines = script.split('\n').map((line) => line.trim());
  let lastId: string | undefined;
  for (const [index, line] of lines.entries()) {
    if (line.startsWith('@')) {
      const [days, time] = line.slice(1).split(' ');
      daysAgo(Number(days), time);
      continue;
    }
    // `> ^ [sedia] Guarda` is said by the first person, answers the message before it, carries the
    // picture `sedia` and reads "Guarda". Any mark other than `>` is the second person.
    const [, mark, answers, attachment, content] = /^(.) (\^ )?(?:\[(\w+)\] ?)?(.*)$/.exec(line)!;
    const [author, reader] = mark === '>' ? [first, second] : [second, first];
    const { message } = await act<{ message: { id: string } }>(author, 'manage_chat_messages', {
      action: 'send',
      client_id: newId(),
      content,
      reply_to_id: answers && lastId,
      ...(attachment && (await attach(author, attachment))),
    });
    lastId = message.id;
    clock.fix(Math.min(clock.ms() + 2 * minute, Date.now()));
    // With 10 lines and 2 unread, the lines with index 8 and 9 are only delivered. Lines starting
    // with `@` count as well.
    const mode = index < lines.length - unread ? 'read' : 'delivered';
    await act(reader, 'advance_chat_receipt', { message_id: lastId, mode });
  }
  if (filed) await act(first, 'manage_chat_preferences', { action: filed });
  if (isDisconnected) {
    db.run(
      'DELETE FROM network_connection WHERE asker_id = ? AND asked_id = ?',
      first.id,
      second.id,
    );
  }
}

export default defineSeed(async (world) => {
  for (const chat of demoChats) await play(world, chat);
  // Weeks of notices that were read at once would bury everything else in the demo inboxes.
  world.backend.db.run("DELETE FROM notification WHERE type = 'new_message' AND is_read");
});
