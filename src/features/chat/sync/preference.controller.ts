import { isRefusedRead } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import type { Checked } from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { isOwnLast } from '../inbox/inbox.records.ts';
import { closeOutbox } from '../outbox/outbox.controller.ts';
import {
  conversationPreferences,
  type ConversationSummary,
  echoesActor,
  parseChatTimestamp,
} from './chat.records.ts';
import { type PreferenceAction, preferenceActions } from './replies.records.ts';
import { type ChatService, type ChatSyncService, requireReadyScope } from './services.records.ts';

export type PreferenceState =
  | { phase: 'idle' /** The last one turned out not to have arrived. */; isMissed?: boolean }
  | { phase: 'sending'; action: PreferenceAction }
  | { phase: 'error'; action: PreferenceAction; denied: boolean };

/** A `ConversationState`, or what the inbox knows of a row. */
export interface PreferenceSnapshot {
  id?: string;
  actor_context_type?: string;
  actor_context_id?: string;
  preferences?: unknown;
  snapshot_invalidated?: boolean;
}

interface PreferenceOptions {
  service: Pick<ChatService, 'updatePreferences'>;
  inbox: Pick<ChatSyncService, 'getContextConversations'>;
  accountId: string;
  scope: ScopeRef;
  conversationId: string;
  canAct(): boolean;
  getSnapshot(): PreferenceSnapshot | null | undefined;
  onState?(state: PreferenceState): void;
  onConfirmed?(action: PreferenceAction): void;
  /** There is a message that nobody has read yet, so nothing was deleted. */
  onNews?(): void;
}

const wanted: { [action in PreferenceAction]?: Partial<Checked<typeof conversationPreferences>> } =
  {
    pin: { isPinned: true },
    unpin: { isPinned: false },
    mute: { isMuted: true },
    unmute: { isMuted: false },
    archive: { isArchived: true },
    restore: { isArchived: false },
  };

/** Files one conversation. These commands have no id: after a failure a fresh read says how it ended. */
export function createConversationPreferenceCommand(options: PreferenceOptions) {
  const { service, accountId, conversationId, canAct, getSnapshot, onState, onConfirmed } = options;
  const scope = requireReadyScope(
    options.scope,
    'READY_CHAT_CONTEXT_REQUIRED',
    accountId,
    conversationId,
  );
  const chat = { ...scope, conversation_id: conversationId };
  let isAlive = true;
  let flight: Promise<boolean> | null = null;
  let failure: { action: PreferenceAction; snapshot: unknown } | null = null;

  /** Whether the other side has written since somebody saw the conversation like this. */
  async function hasNews({ last_message_date: seen }: ConversationSummary): Promise<boolean> {
    const { conversations } = await options.inbox.getContextConversations(
      { ...scope, include_archived: true },
      { expectedAccountId: accountId },
    );
    const now = conversations.find(({ id }) => id === conversationId);
    const isNewer = parseChatTimestamp(now?.last_message_date) > parseChatTimestamp(seen);
    return now !== undefined && isNewer && !isOwnLast(now, scope);
  }

  async function send(action: PreferenceAction, asked?: ConversationSummary): Promise<boolean> {
    onState?.({ phase: 'sending', action });
    try {
      await Promise.resolve();
      if (!isAlive || !canAct()) throw new Error('CHAT_NOT_READY');
      if (asked && (await hasNews(asked))) {
        flight = null;
        toast('È arrivato un nuovo messaggio. La conversazione non è stata eliminata.');
        if (!isAlive) return false;
        onState?.({ phase: 'idle' });
        options.onNews?.();
        return false;
      }
      await withWriteTimeout(() =>
        service.updatePreferences({ ...chat, action }, { expectedAccountId: accountId }),
      );
    } catch (error) {
      flight = null;
      if (!isAlive) return false;
      failure = { action, snapshot: getSnapshot() };
      onState?.({ phase: 'error', action, denied: isRefusedRead(error) });
      return false;
    }
    flight = null;
    // Also when its row has gone before the answer: a message that still waits would bring it back.
    if (action === 'delete_for_me') closeOutbox(accountId, chat);
    if (!isAlive) return false;
    onState?.({ phase: 'idle' });
    onConfirmed?.(action);
    return true;
  }

  return Object.freeze({
    get locked() {
      return flight !== null || failure !== null;
    },
    /** True once confirmed; never rejects. `asked` is what somebody saw who was asked before a deletion. */
    async run(action: PreferenceAction, asked?: ConversationSummary): Promise<boolean> {
      if (flight) return flight;
      if (!isAlive || failure || !canAct() || !preferenceActions.includes(action)) return false;
      flight = send(action, asked);
      return flight;
    },
    /** Any other record of the conversation than the one at the failure lifts the lock. */
    reconcile(snapshot: PreferenceSnapshot | null | undefined): void {
      if (!isAlive || !failure || flight || !snapshot || !canAct()) return;
      const isFresh =
        snapshot !== failure.snapshot &&
        snapshot.id === conversationId &&
        !snapshot.snapshot_invalidated &&
        echoesActor(snapshot, scope) &&
        conversationPreferences(snapshot.preferences);
      if (!isFresh) return;
      const { action } = failure;
      // A conversation that is still there was not deleted.
      const isDone =
        action !== 'delete_for_me' && reflects(snapshot.preferences, wanted[action] ?? {});
      failure = null;
      onState?.({ phase: 'idle', isMissed: !isDone });
    },
    stop() {
      isAlive = false;
      failure = null;
    },
  });
}

export type ConversationPreferenceCommand = ReturnType<typeof createConversationPreferenceCommand>;
