/*
 * Holds the shapes that replies to chat calls must have, built from small checks that are combined
 * into larger ones. The calls put them before their own comparisons with the command, so here only
 * form and allowed values count, not whether the answer fits the question. The lists of actions
 * and reasons serve as types and as checks at run time.
 */
import {
  also,
  arranged,
  between,
  contextType,
  count,
  flag,
  having,
  ifGiven,
  list,
  maybe,
  oneOf,
  text,
  uuidString,
} from '#core/data/exact.ts';
import { actorEcho, chatMessage, conversationPreferences } from './chat.records.ts';

/**
 * Only the literal true passes, so an answer with `success: false` is never a confirmation.
 */
const success = oneOf(true);
const id = text(1);

/**
 * The union type and the check in `preferenceReply` both come from this list, so an action added
 * here is known to both.
 */
export const preferenceActions = [
  'mark_read',
  'mark_unread',
  'pin',
  'unpin',
  'mute',
  'unmute',
  'archive',
  'restore',
  'delete_for_me',
] as const;
export type PreferenceAction = (typeof preferenceActions)[number];

export const chatReportReasons = [
  'spam',
  'scam',
  'harassment',
  'hate_or_abuse',
  'sexual_content',
  'violence_or_threats',
  'privacy',
  'misinformation',
  'other',
] as const;
export type ChatReportReason = (typeof chatReportReasons)[number];

/**
 * Here `success` may be missing, but if it is there it must be true.
 */
export const doneReply = having({ success: ifGiven(success) });
export const sentReply = having({ success, message: chatMessage });
export const uploadReply = having({ item: having({ id: uuidString }) });

/** Whoever forwards a file needs its address alone; whoever shows it also looks at the rest. */
export const mediaAddress = having({
  signed_url: text(1),
  expires_in: ifGiven(also(between(0, 60), (seconds) => seconds > 0)),
  mime_type: ifGiven(text(1)),
});

export const preferenceReply = having({
  success,
  ...actorEcho,
  conversation_id: id,
  action: oneOf(...preferenceActions),
  preferences: conversationPreferences,
});

export const hiddenReply = having({
  success,
  context_type: contextType,
  context_id: id,
  conversation_id: id,
  hidden_message_id: id,
});

/** What else it says is checked by whoever knows both parties. */
export const openedReply = arranged(
  having({
    success,
    canChat: oneOf(true),
    conversation_id: id,
    actor_context_type: ifGiven(contextType),
    actor_context_id: ifGiven(id),
  }),
  (reply) => ({ ...reply, conversation_id: reply.conversation_id ?? reply.conversationId }),
);

/**
 * Checks the command before it is sent as well as the reply.
 */
export const receiptMode = oneOf('read', 'delivered');
export const receiptReply = having({
  success,
  conversation_id: id,
  mode: receiptMode,
  updatedCount: maybe(count),
});

/**
 * A repeated report is confirmed like a first one; `already_reported` tells them apart.
 */
export const reportedReply = having({
  success,
  already_reported: flag,
  content_type: oneOf('message'),
  content_id: id,
});

const chatReport = having({
  id: uuidString,
  status: maybe(text()),
  revision: maybe(count),
});
export const reportReply = having({ success: ifGiven(success), report: maybe(chatReport) });
export const reportsPage = having({
  success: ifGiven(success),
  items: maybe(list(chatReport)),
  has_more: maybe(flag),
});
