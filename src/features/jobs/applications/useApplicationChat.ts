/*
 * Asks the service for the conversation of one application and tells the caller how that ended.
 * `open` hands the command to a held command; a finished one passes its conversation id to
 * `onOpened`, and a refusal that counts as a refused read calls `onDenied`. `busy` and `message`
 * are derived from the same command's status.
 */
import { isRefusedRead } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import type { ApplicationChatService } from '../adapter/applicationCalls.records.ts';

interface Inputs extends ScopeBinding<ScopeRef> {
  service: ApplicationChatService | null | undefined;
  applicationId: string;
  onOpened?(conversationId: string): void;
  onDenied(): void;
}

export function useApplicationChat({ service, applicationId, ...inputs }: Inputs) {
  const origin = contextScopeKey(inputs.accountId, inputs.scope);
  const asked = { ...actingOf(inputs), application_id: applicationId };
  const opening = useHeldCommand({
    key: `${origin} ${applicationId}`,
    send: (command: typeof asked) => service!.applicationConversation(command),
    // An application has one conversation however often it is asked for, so nothing is held.
    isRefusal: () => true,
    onSettled(outcome) {
      if (outcome.end === 'done') inputs.onOpened?.(outcome.reply.conversation_id);
      else if (outcome.end === 'refused' && isRefusedRead(outcome.error)) inputs.onDenied();
    },
  });
  return {
    busy: opening.status === 'sending',
    message:
      opening.status === 'refused'
        ? 'Impossibile aprire la chat. Aggiorna la candidatura o riprova.'
        : null,
    open() {
      // This guard is what lets `send` use `service!`: without an origin or a service the call
      // does nothing.
      if (origin && service) void opening.give(asked);
    },
  };
}
