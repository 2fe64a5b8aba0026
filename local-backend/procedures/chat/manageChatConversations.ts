/*
 * Opens a conversation with another context, or lists the conversations a context already has. The
 * payload is one of two shapes told apart by `action`, and the handler puts the acting context's
 * type and id in front of either answer. Opening passes two checks before openConversation;
 * listing reads sides in pages and turns each into a summary, and the cursor of one page is the
 * `before` of the next.
 */
import {
  type Checked,
  contextType,
  either,
  exact,
  flag,
  integer,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import { conversationPage } from '#features/chat/sync/chat.records.ts';
import { openedReply } from '#features/chat/sync/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { openConversation, selectSides, type Side } from '../../domain/chat/conversations.ts';
import { noteActivity } from '../../domain/chat/presence.ts';
import { summaryOf } from '../../domain/chat/views.ts';
import { actingMembers, type Party } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import { tieBetween } from '../../domain/network.ts';

const open = exact({
  ...actingMembers,
  action: oneOf('open'),
  target_context_type: contextType,
  target_context_id: text(1, 120),
});
const list = exact({
  ...actingMembers,
  action: oneOf('list'),
  limit: optional(integer(1, 100)),
  before: maybe(text(1, 120)),
  include_archived: optional(flag),
});
const command = either(open, list);
const reply = either(openedReply, conversationPage);

function openWith(tools: Tools, context: Party, other: Party) {
  // The order decides the refusal: an unknown profile gives 404 before the tie is looked at, and a
  // status other than 'accepted' gives 403 before a conversation is opened.
  if (!identityCard(tools.db, other.type, other.id)) refuse(404, 'profile_not_found');
  const { status } = tieBetween(tools.db, context, other);
  if (status !== 'accepted') refuse(403, 'connection_required');
  const conversation_id = openConversation(tools, context, other);
  return {
    success: true as const,
    canChat: true as const,
    status,
    conversation_id,
    connection: {
      status,
      conversation_id,
      other_context_type: other.type,
      other_context_id: other.id,
    },
  };
}

/** By id, not by time: a message that arrives between two pages must not make the read skip a row. */
const listed = `${selectSides} WHERE context_id = ? AND is_listed AND (? OR NOT is_archived)
  AND conversation_id > ? ORDER BY conversation_id LIMIT ?`;

function listOf(tools: Tools, context: Party, asked: Checked<typeof list>) {
  const { limit = 100, before, include_archived = false } = asked;
  noteActivity(tools, context);
  // One row beyond the limit is read to learn whether more follow. With a limit of 2 and ids a, b,
  // c, the page shows a and b, and the cursor b makes the next read start at c.
  const sides = tools.db.all<Side>(listed, context.id, include_archived, before ?? '', limit + 1);
  const conversations = sides.slice(0, limit).map((side) => summaryOf(tools, side));
  const hasMore = sides.length > limit;
  // The assertion holds because hasMore needs more rows than a limit of at least 1, so the page
  // has a last item.
  return { conversations, hasMore, nextCursor: hasMore ? conversations.at(-1)!.id : null };
}

export default defineProcedure({
  name: 'manage_chat_conversations',
  actor: 'context',
  accepts: command,
  anyRole: ({ action }) => action === 'list',
  onlyLooks: true,
  target: (payload) => (payload.action === 'open' ? payload.target_context_id : null),
  check: reply,
  handler(call) {
    const { context, payload } = call;
    const actor = { actor_context_type: context.type, actor_context_id: context.id };
    if (payload.action === 'list') return { ...actor, ...listOf(call, context, payload) };
    const other = { type: payload.target_context_type, id: payload.target_context_id };
    return { ...actor, ...openWith(call, context, other) };
  },
});
