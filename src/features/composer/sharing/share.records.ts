/*
 * Defines what the share dialog can show and the plain decisions behind it. Conversation summaries
 * become rows, the rows are filtered by the search, and the bootstrap of a chosen conversation
 * decides whether it takes a post from the acting context.
 */
import { finderOf } from '#core/data/plain.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type {
  ChatIdentity,
  ConversationBootstrap,
  ConversationSummary,
} from '#features/chat/sync/chat.records.ts';

interface ShareConversationRow {
  readonly id: string;
  readonly name: string;
  readonly subtitle: string;
  /** Whose portrait stands beside it. */
  readonly other: ChatIdentity | null | undefined;
}

export type SharePhase =
  | 'loading'
  | 'ready'
  | 'checking'
  | 'sending'
  | 'uncertain'
  | 'confirmed'
  | 'selection_error'
  | 'post_gone'
  | 'inventory_error'
  | 'forbidden'
  | 'error';

export interface PostShareSnapshot {
  readonly phase: SharePhase;
  readonly conversations: readonly ShareConversationRow[];
  readonly selectedId: string | null;
  readonly content: string;
  readonly busy: boolean;
  /** A share may have arrived: conversation and message are its own, and can only be repeated. */
  readonly pending: boolean;
  readonly canSend: boolean;
}

/**
 * Starts in `loading`, so the empty list is not mistaken for an inventory without conversations
 * before it has been read.
 */
export const idleShare: PostShareSnapshot = Object.freeze({
  phase: 'loading',
  conversations: [],
  selectedId: null,
  content: '',
  busy: false,
  pending: false,
  canSend: false,
});

export function toShareRow(chat: ConversationSummary): ShareConversationRow {
  const { id, title, otherIdentity: other } = chat;
  const job = 'job_title' in chat && typeof chat.job_title === 'string' ? chat.job_title : '';
  return {
    id,
    name: other?.name ?? title ?? 'Conversazione',
    subtitle: job || (other?.alias ? `@${other.alias}` : 'Conversazione'),
    other,
  };
}

/**
 * The participant must be the acting context in this very conversation. Permission and capability
 * are compared with `true`, so a missing value counts as a no.
 */
export const takesSharedPosts = (
  { currentParticipant: me, can_message, capabilities }: ConversationBootstrap,
  scope: PostScope,
  conversationId: string,
) =>
  me?.is_current_user === true &&
  me.conversation_id === conversationId &&
  me.context_type === scope.contextType &&
  me.context_id === scope.contextId &&
  can_message === true &&
  capabilities?.shared_posts === true;

export function filterShareRows(rows: readonly ShareConversationRow[], search: string) {
  // Built once for all rows. It gets the subtitle as well, so a job title or alias can be searched
  // for too.
  const finds = finderOf(search);
  return rows.filter((row) => finds(row.name, row.subtitle));
}
