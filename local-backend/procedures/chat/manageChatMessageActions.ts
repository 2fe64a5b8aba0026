/*
 * Keeps one context's pins and important marks on messages, and answers questions about them. The
 * handler finds the side of the conversation first; `answer` then picks a branch by `action`, and
 * its result is spread over a common reply with the actor, the conversation and the capabilities.
 * Marks are looked up in chat_mark by message and context, so the two sides of a conversation mark
 * independently. Lists, single messages and the check before a change all read them through
 * marksOf.
 */
import {
  type Checked,
  either,
  exact,
  flag,
  integer,
  list,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import { doneReply } from '#features/chat/sync/replies.records.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import {
  actorOf,
  conversationMembers,
  type Side,
  sideOf,
} from '../../domain/chat/conversations.ts';
import { announceChat } from '../../domain/chat/hints.ts';
import {
  ensureMark,
  findMessage,
  messageRecord,
  type MessageRow,
  pinnedBefore,
  seenMessage,
} from '../../domain/chat/messages.ts';

const id = text(1, 120);
const cursor = exact({ ...conversationMembers, account_id: id, position: text(1, 19, /^\d+$/) });
const listPinned = exact({
  ...conversationMembers,
  action: oneOf('list_pinned'),
  limit: optional(integer(1, 100)),
  cursor: maybe(cursor),
});
const setMark = exact({
  ...conversationMembers,
  action: oneOf('set_pinned', 'set_important'),
  message_id: id,
  value: flag,
  expected_revision: integer(0, 999_999_999),
});
const command = either(
  either(listPinned, setMark),
  either(
    exact({ ...conversationMembers, action: oneOf('capabilities') }),
    either(
      exact({ ...conversationMembers, action: oneOf('list'), message_ids: list(id, 100, 1) }),
      exact({ ...conversationMembers, action: oneOf('get_info'), message_id: id }),
    ),
  ),
);

const capabilities = {
  version: 1,
  personal_important: true,
  pinned_messages: true,
  receipt_timestamps: true,
};

/**
 * A message without a row reads as unmarked at revision 0, so 0 is the expected_revision for a
 * first change. Pin and important have a revision each: changing one does not outdate what a
 * client knows of the other.
 */
function marksOf(db: Database, side: Side, message_id: string) {
  const sql = 'SELECT * FROM chat_mark WHERE message_id = ? AND context_id = ?';
  const row = db.get<Record<string, number>>(sql, message_id, side.context_id) ?? {};
  const mark = (name: string) => ({
    value: row[name] === 1,
    revision: row[`${name}_revision`] ?? 0,
  });
  return { message_id, pin: mark('pin'), important: mark('important') };
}

function itemOf(db: Database, side: Side, row: MessageRow) {
  const marks = marksOf(db, side, row.id);
  const { pin, important } = marks;
  return { ...marks, message: { ...messageRecord(db, side, row), pin, important } };
}

function pinnedPage(db: Database, account: Account, side: Side, asked: Checked<typeof listPinned>) {
  const { context_type, context_id, conversation_id, limit = 50, cursor } = asked;
  const binding = { account_id: account.id, context_type, context_id, conversation_id };
  const names = Object.keys(binding) as (keyof typeof binding)[];
  // The cursor comes back from the client, so all four members that name the list must match the
  // present request. Otherwise a position taken from another account's or conversation's list
  // would be applied to this one.
  if (cursor && names.some((name) => cursor[name] !== binding[name])) {
    refuse(400, 'cursor_of_another_list');
  }
  // Reads limit + 1 rows: at 50, a 51st row only sets has_more, and the next cursor holds the
  // position of the 50th as a string.
  const rows = pinnedBefore(db, side, limit + 1, cursor ? Number(cursor.position) : undefined);
  const shown = rows.slice(0, limit);
  const has_more = rows.length > limit;
  return {
    items: shown.map((row) => itemOf(db, side, row)),
    has_more,
    next_cursor: has_more ? { ...binding, position: String(shown.at(-1)!.position) } : null,
  };
}

/** A mark that is already as wanted is no conflict: the reply to the same command was lost. */
function mark(tools: Tools, side: Side, asked: Checked<typeof setMark>) {
  const { db } = tools;
  const { id } = seenMessage(db, side, asked.message_id);
  const name = asked.action === 'set_pinned' ? 'pin' : 'important';
  const { value, revision } = marksOf(db, side, id)[name];
  if (value !== asked.value) {
    // The revision matters only when the value differs. With pin false at revision 3, a request
    // for true that expects 3 writes true and revision 4. The same request sent again finds true
    // and writes nothing, while one for false that still expects 3 gets 409.
    if (revision !== asked.expected_revision) refuse(409, 'message_changed');
    // An UPDATE changes nothing where no row exists, so the row has to be there first. The column
    // name put into the statement is one of two words fixed in the code, not text from the
    // payload.
    ensureMark(db, side, id);
    const sql = `UPDATE chat_mark SET ${name} = ?, ${name}_revision = ?
      WHERE message_id = ? AND context_id = ?`;
    db.run(sql, asked.value, revision + 1, id, side.context_id);
    announceChat(tools, side.context_id);
  }
  return marksOf(db, side, id);
}

function answer(call: Tools & { account: Account }, side: Side, asked: Checked<typeof command>) {
  const { db } = call;
  switch (asked.action) {
    case 'capabilities':
      return {};
    case 'list': {
      // Ids that findMessage does not find for this side are left out, so the reply can hold fewer
      // items than were asked for, in the order asked.
      const seen = asked.message_ids.filter((id) => findMessage(db, side, id));
      return { items: seen.map((id) => marksOf(db, side, id)) };
    }
    case 'list_pinned':
      return pinnedPage(db, call.account, side, asked);
    case 'get_info': {
      const row = seenMessage(db, side, asked.message_id);
      const { created_at: sent_at, delivered_at, read_at } = row;
      return { ...itemOf(db, side, row), info: { sent_at, delivered_at, read_at } };
    }
    default:
      return mark(call, side, asked);
  }
}

export default defineProcedure({
  name: 'manage_chat_message_actions',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => !action.startsWith('set_'),
  check: doneReply,
  handler(call) {
    const { conversation_id } = call.payload;
    const side = sideOf(call.db, call.context, conversation_id);
    const answered = answer(call, side, call.payload);
    return { success: true as const, ...actorOf(side), conversation_id, capabilities, ...answered };
  },
});
