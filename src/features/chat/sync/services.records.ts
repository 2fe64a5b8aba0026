import type { Services } from '#backend/services.records.ts';
import { errorCode } from '#core/data/errors.ts';
import { isRefusedRead } from '#core/data/refusals.ts';
import { isContextType, type ScopeRef } from '#core/identity/scope.ts';
import type { ChatScope } from './chat.records.ts';

/* Every operation gives a checked value without an envelope, and fails where the echo is wrong. */
export type ChatService = Services['chatService'];
export type ChatSyncService = Services['chatSyncService'];

/** Who acts, for a controller that cannot be made without that or without any of `needs`. */
export function requireReadyScope(scope: ScopeRef, code: string, ...needs: unknown[]): ChatScope {
  const { isReady, context_type, context_id } = scope;
  if (!isReady || !isContextType(context_type) || !context_id?.trim() || !needs.every(Boolean)) {
    throw new Error(code);
  }
  return { context_type, context_id };
}

/** After such a failure nothing of the chat may stay on screen. */
export const isChatDenied = (error: unknown) =>
  isRefusedRead(error) ||
  ['INVALID_CHAT_SNAPSHOT', 'CHAT_SESSION_RETIRED'].includes(errorCode(error) ?? '');
