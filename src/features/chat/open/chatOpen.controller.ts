/*
 * Opens a conversation between two contexts and accepts the reply only if it confirms exactly that
 * pair. The command checks its preconditions when created, then open sends the request, validates
 * the receipt and reports through the callbacks. A lock and a stop flag, shared by its methods,
 * decide whether a request may start and whether its outcome is still told.
 */
import { assertWhile, type CallOptions, type IsCurrent } from '#core/data/currency.ts';
import { having, oneOf } from '#core/data/exact.ts';
import { isContextId } from '#core/data/guards.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import type { Target } from '#features/network/connections/connection.records.ts';

/** What of the chat service opens the conversation with somebody, or begins it. */
export interface ChatOpener {
  openContextConversation?(command: ProfileTarget & Target, options: CallOptions): Promise<unknown>;
}

/** The id of the conversation, if the reply opens it between these two. */
export function validateChatOpenReceipt(
  reply: unknown,
  actor: ProfileTarget,
  target: ProfileTarget,
  expectedId?: string,
): string {
  const opened = unwrapDataOrEmpty(reply);
  const { conversation_id: id } = opened;
  // The receipt must name the same actor and target, and carry one id in both places. With
  // expectedId 'a', a reply for 'b' is rejected; without it the outer id is compared with itself,
  // and the connection's id and isContextId do the checking.
  const isOpened = having({
    success: oneOf(true),
    canChat: oneOf(true),
    status: oneOf('accepted'),
    actor_context_type: oneOf(actor.context_type),
    actor_context_id: oneOf(actor.context_id),
    conversation_id: oneOf(expectedId ?? String(id)),
    connection: having({
      status: oneOf('accepted'),
      conversation_id: oneOf(String(id)),
      other_context_type: oneOf(target.context_type),
      other_context_id: oneOf(target.context_id),
    }),
  });
  if (!isContextId(id) || !isOpened(opened)) throw new Error('INVALID_CHAT_OPEN_CONFIRMATION');
  return id;
}

interface ChatOpenOptions {
  service: ChatOpener | null | undefined;
  accountId: string | null | undefined;
  scope: ScopeRef;
  target: ProfileTarget | null | undefined;
  /** Whether the caller still wants the conversation. */
  canAct: IsCurrent;
  onState?(state: { phase: 'opening' | 'idle' | 'error'; failure?: unknown }): void;
  onOpened?(conversationId: string): void;
}

const asParty = (party: Partial<ScopeRef> | null | undefined): ProfileTarget | null => {
  const { context_type, context_id } = party ?? {};
  return context_type && context_id ? { context_type, context_id } : null;
};

/** Opens the chat with another context, once at a time. */
export function createChatOpenCommand(options: ChatOpenOptions) {
  const { service, accountId, scope, canAct, onState, onOpened } = options;
  const [actor, target] = [asParty(scope), asParty(options.target)];
  // Throws at creation, so the non-null assertions in open rest on this check.
  if (!accountId || !scope.isReady || !actor || !target || !service?.openContextConversation) {
    throw new Error('READY_CHAT_OPEN_REQUIRED');
  }
  // A context cannot chat with itself: open then returns false without a request or a change of
  // phase.
  const isSelf = isSameContext(actor, target);
  let locked = false;
  // Never set back, so a stopped command stays stopped and a new one has to be created.
  let stopped = false;
  const isWanted = () => !stopped && canAct();

  /** True once the conversation is open; never rejects. */
  async function open(): Promise<boolean> {
    if (locked || isSelf || !isWanted()) return false;
    locked = true;
    onState?.({ phase: 'opening' });
    try {
      const { context_type: target_context_type, context_id: target_context_id } = target!;
      const reply = await service!.openContextConversation!(
        { ...actor!, target_context_type, target_context_id },
        {
          expectedAccountId: accountId!,
          assertCurrent: assertWhile(isWanted, 'CHAT_OPEN_RETIRED'),
        },
      );
      // Asked again because the caller may have left during the request. A late reply is dropped
      // silently: neither 'idle' nor onOpened follows.
      if (!isWanted()) return false;
      const conversationId = validateChatOpenReceipt(reply, actor!, target!);
      onState?.({ phase: 'idle' });
      onOpened?.(conversationId);
      return true;
    } catch (failure) {
      // Failures of the request and of the receipt both end here, and are reported only while
      // somebody still wants the conversation.
      if (isWanted()) onState?.({ phase: 'error', failure });
      return false;
    } finally {
      // Released on every path, so open can be tried again after an error.
      locked = false;
    }
  }

  return Object.freeze({
    get locked() {
      return locked;
    },
    open,
    stop() {
      stopped = true;
    },
  });
}
