/*
 * Runs preference commands on inbox rows and keeps the state of the last one together with its
 * conversation id. A command reads its row from the current inventory, reports through onState,
 * and is reconciled whenever a fresh read changes that row. Errors, confirmations and news each
 * ask the view for another read, which closes the circle.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import type { ConversationSummary } from '#features/chat/sync/chat.records.ts';
import {
  type ConversationPreferenceCommand,
  createConversationPreferenceCommand,
  type PreferenceState,
} from '#features/chat/sync/preference.controller.ts';
import type { PreferenceAction } from '#features/chat/sync/replies.records.ts';
import type { ChatView } from '#features/chat/sync/useChatViewSession.ts';
import type { MessagesPageRuntime } from './messages.records.ts';

/** The commands of the inbox's rows: one at a time for the whole page. */
export function useInboxCommand(
  { accountId, scope, chatService, chatSyncService }: MessagesPageRuntime,
  view: ChatView,
  conversations: readonly ConversationSummary[],
  canAct: () => boolean,
) {
  const { context_type, context_id } = scope;
  const command = useRef<ConversationPreferenceCommand | null>(null);
  const [last, setLast] = useState<{ id: string; state: PreferenceState } | null>(null);
  // Memoized so that a row keeps its identity until the inventory or the actor changes; otherwise
  // the effect on row would reconcile at every render. Missing flags count as false.
  const rows = useMemo(() => {
    const actor = { actor_context_type: context_type!, actor_context_id: context_id! };
    return new Map(
      conversations.map(({ id, isPinned, isMuted, isArchived }) => {
        const preferences = { isPinned: !!isPinned, isMuted: !!isMuted, isArchived: !!isArchived };
        return [id, { id, ...actor, preferences }];
      }),
    );
  }, [conversations, context_type, context_id]);
  const latest = useStable({ canAct, rowOf: (id: string) => rows.get(id) });

  const row = last ? rows.get(last.id) : undefined;
  // The command of a conversation that has left the inventory is over.
  if (last && !row) setLast(null);
  // A new row is evidence of what the server did with the command. With no row left there is
  // nothing to compare, so the command is stopped.
  useEffect(() => {
    if (row) command.current?.reconcile(row);
    else command.current?.stop();
  }, [row]);
  useEffect(() => () => command.current?.stop(), []);

  function run(id: string, action: PreferenceAction, asked?: ConversationSummary): void {
    // A locked command refuses another one, unless its conversation has gone and last was cleared.
    if (last && command.current?.locked) return;
    command.current = createConversationPreferenceCommand({
      service: {
        // A read that began before the command would bring the old row back for a moment.
        updatePreferences: (...sent) =>
          view.settled().then(() => chatService.updatePreferences(...sent)),
      },
      inbox: chatSyncService,
      accountId,
      scope,
      conversationId: id,
      // The row must still be listed, not just the page active, for the command to go on.
      canAct: () => latest.canAct() && latest.rowOf(id) !== undefined,
      getSnapshot: () => latest.rowOf(id),
      onState(state) {
        setLast({ id, state });
        // The inventory may tell at once what became of it.
        if (state.phase === 'error') view.refresh('mutation');
      },
      onConfirmed: () => view.refresh('mutation'),
      onNews: () => view.refresh('mutation'),
    });
    void command.current.run(action, asked);
  }

  const state: PreferenceState = last?.state ?? { phase: 'idle' };
  return { state, busyId: state.phase === 'sending' ? last!.id : null, run };
}
