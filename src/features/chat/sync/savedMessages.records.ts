/*
 * Turns the chat's list of conversations into a small copy for saving, and checks such a copy when
 * it is read back. Both ways run through `buildMessagesSnapshot`: restoring builds the snapshot
 * anew from the saved items and gives it to `provenBy` together with the saved value. The limits
 * set here therefore apply to old copies as well as to new ones.
 */
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { assetIdOf, countOf, cutText, isSnapshotId, provenBy } from '#storage/snapshots/fields.ts';
import {
  cutTo,
  type FieldsOf,
  isTrue,
  needed,
  oneFrom,
  type SavedRow,
  savedRow,
  snapshotId,
} from '#storage/snapshots/savedRow.ts';
import type { ChatIdentity, ConversationSummary } from './chat.records.ts';

const party = savedRow({
  context_type: needed(oneFrom('worker', 'company')),
  context_id: needed(snapshotId),
  // An empty name also falls back to `display_name`, since `||` skips every falsy value.
  name: (name, { display_name }) => cutText(name || display_name, 160),
  alias: cutTo(100),
  avatar_asset_id: assetIdOf,
} satisfies FieldsOf<ChatIdentity>);

/** Half a sender would be nobody. */
const hasSender = (chat: PlainRecord) =>
  isContextType(chat.last_message_sender_context_type) &&
  isSnapshotId(chat.last_message_sender_context_id);

/** What the saved list of conversations keeps of each. */
const savedConversation = savedRow({
  id: needed(snapshotId),
  title: cutTo(200),
  otherIdentity: needed(party),
  last_message: cutTo(500),
  last_message_date: cutTo(60),
  unreadCount: countOf,
  hasUnread: isTrue,
  isPinned: isTrue,
  isArchived: isTrue,
  isMuted: isTrue,
  // Type and id are tested as a pair in both fields, so either both are kept or neither is. The
  // casts rely on that test.
  last_message_sender_context_type: (type, chat) =>
    hasSender(chat) ? (type as ContextType) : undefined,
  last_message_sender_context_id: (id, chat) => (hasSender(chat) ? (id as string) : undefined),
  last_message_status: oneFrom('sent', 'delivered', 'read'),
} satisfies FieldsOf<ConversationSummary>);

export interface MessagesSnapshot {
  version: 1;
  kind: 'messages';
  items: SavedRow<typeof savedConversation>[];
}

/** `inventory` is what the chat knows; only a complete one is worth saving. */
export function buildMessagesSnapshot(inventory: {
  inventory_complete?: unknown;
  conversations?: unknown;
}): MessagesSnapshot | null {
  const { inventory_complete, conversations } = inventory;
  // Nothing but a literal `true` counts as complete; a truthy 1 gives null.
  if (inventory_complete !== true || !Array.isArray(conversations)) return null;
  // The cut comes before the conversion, so later conversations do not move up: of 45 with two
  // unusable among the first 40, 38 are kept.
  const items = conversations.slice(0, 40).flatMap((chat) => savedConversation(chat) ?? []);
  return { version: 1, kind: 'messages', items };
}

export function restoreMessagesSnapshot(value: unknown): MessagesSnapshot | null {
  if (!isRecord(value)) return null;
  // A snapshot does not carry this flag, and without it the builder would answer null for every
  // saved value.
  const inventory = { inventory_complete: true, conversations: value.items };
  return provenBy(value, buildMessagesSnapshot(inventory));
}
