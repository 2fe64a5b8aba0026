/*
 * Sends a report about one message and publishes its progress as a snapshot. `send` checks the
 * input and fixes the command, then hands over to `retry`, which makes the first attempt as well
 * as later ones. Phases go from idle to sending, then to success, which is final, or to error,
 * from which `retry` may start again.
 */
import { characters } from '#core/data/exact.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { type ChatReportReason, chatReportReasons } from '../sync/replies.records.ts';
import type { ChatService } from '../sync/services.records.ts';
import type { ActionBinding } from './messageCommands.controller.ts';

export interface ReportState {
  phase: 'idle' | 'sending' | 'success' | 'error';
  /** This context had reported the message before. */
  already: boolean;
}

export interface ReportOptions {
  service: Pick<ChatService, 'reportContent'>;
  binding: ActionBinding;
  messageId: string;
}

/** Reports one message. Once sent, reason and details never change: a retry is the same report. */
export function createMessageReportController({ service, binding, messageId }: ReportOptions) {
  const state = createSnapshot<ReportState>({ phase: 'idle', already: false });
  // Also tells that a report was begun. It is never cleared, so a second `send` does nothing, even
  // after an error.
  let command: Parameters<typeof service.reportContent>[0] | null = null;

  async function retry(): Promise<void> {
    const { phase } = state.getSnapshot();
    const report = command;
    // Nothing happens before `send` has fixed a command, during an attempt, after success or once
    // the binding is no longer current. Without the phase check two quick presses would send
    // twice.
    if (!report || phase === 'sending' || phase === 'success' || !binding.isCurrent()) return;
    state.patch({ phase: 'sending' });
    try {
      const reply = await withWriteTimeout(() =>
        service.reportContent(report, { expectedAccountId: binding.accountId }),
      );
      state.publish({ phase: 'success', already: reply.already_reported });
    } catch {
      // The command stays, so `retry` sends the same content again.
      state.patch({ phase: 'error' });
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    dispose: state.clear,
    retry,
    async send(reason: ChatReportReason, details = ''): Promise<void> {
      const isValid = chatReportReasons.includes(reason) && characters(0, 1000)(details);
      // Refused input changes no state and throws nothing: the promise resolves and the phase
      // stays idle, so a form has to check reason and length itself if it wants to tell the
      // person.
      if (command || !isValid || !binding.isCurrent()) return;
      const content = { content_type: 'message', content_id: messageId } as const;
      command = Object.freeze({ ...binding.chat, ...content, reason, details: details.trim() });
      await retry();
    },
  });
}
