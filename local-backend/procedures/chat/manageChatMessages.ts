/*
 * Sends a message into a conversation or reads its history. Either way the side of the acting
 * context is found first. A send hands the payload to postMessage and returns the resulting row as
 * a record; 'list' and 'bootstrap' read the same kind of page, and 'bootstrap' adds the
 * surroundings of the conversation to it.
 */
import {
  also,
  characters,
  type Checked,
  either,
  exact,
  integer,
  maybe,
  oneOf,
  optional,
  text,
  uuidString,
} from '#core/data/exact.ts';
import { chatMessagePage, historyPageSize } from '#features/chat/sync/chat.records.ts';
import { maxMessageLength } from '#features/chat/sync/chatCalls.records.ts';
import { sentReply } from '#features/chat/sync/replies.records.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import {
  actorOf,
  conversationMembers,
  type Side,
  sideOf,
} from '../../domain/chat/conversations.ts';
import { messageRecord, messagesBefore, positionOf } from '../../domain/chat/messages.ts';
import { postMessage } from '../../domain/chat/sending.ts';
import { surroundingsOf } from '../../domain/chat/views.ts';

/** The sender compares what comes back: text that could not be stored as it is, is refused. */
const content = also(characters(0, maxMessageLength), (value) => !/[\0\p{Cs}]/u.test(value));

const send = exact({
  ...conversationMembers,
  action: oneOf('send'),
  content,
  client_id: uuidString,
  media_asset_id: optional(uuidString),
  reply_to_id: optional(text(1, 120)),
  shared_post_id: optional(uuidString),
});
const read = exact({
  ...conversationMembers,
  action: oneOf('list', 'bootstrap'),
  limit: optional(integer(1, 100)),
  before: maybe(text(1, 120)),
});
const command = either(send, read);
const reply = either(sentReply, chatMessagePage);

function pageOf(
  db: Database,
  side: Side,
  { limit = historyPageSize, before }: Checked<typeof read>,
) {
  // A cursor without a position for this side is refused and not ignored: ignoring it would return
  // the newest page again.
  const position = before
    ? (positionOf(db, side, before) ?? refuse(400, 'cursor_unknown'))
    : undefined;
  const rows = messagesBefore(db, side, limit + 1, position);
  // Rows come newest first and are turned round, oldest first. With a limit of 2 and positions 9,
  // 8, 7 the page shows 8, 9; the row at 7 only proves that there is more, and the cursor is the
  // id of 8, the oldest shown.
  const shown = rows.slice(0, limit).reverse();
  const hasMore = rows.length > limit;
  return {
    success: true as const,
    ...actorOf(side),
    messages: shown.map((row) => messageRecord(db, side, row)),
    hasMore,
    nextCursor: hasMore ? shown[0]!.id : null,
  };
}

export default defineProcedure({
  name: 'manage_chat_messages',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action !== 'send',
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const side = sideOf(db, context, payload.conversation_id);
    if (payload.action === 'send') {
      const message = messageRecord(db, side, postMessage(call, context, payload));
      return { success: true as const, message };
    }
    const page = pageOf(db, side, payload);
    return payload.action === 'list' ? page : { ...page, ...surroundingsOf(call, context, side) };
  },
});
