import type { Location } from 'react-router';
import { isContextId, isRecord } from '#core/data/guards.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';

export interface ConversationRequest {
  key: string;
  conversationId: string | null;
  /** The address names a conversation that must not be opened from here. */
  blocked: boolean;
}

/**
 * Which conversation the messages page may open. An address that was opened under one context stays
 * blocked after a switch, even back again: its conversation belongs to the person who left.
 */
export function createConversationRouteResolver() {
  let seen = { key: '', origin: '', invalidated: false };
  return Object.freeze({
    resolve(
      location: Pick<Location, 'key' | 'pathname' | 'search' | 'state'>,
      accountId: string | null,
      scope: ScopeRef,
    ): ConversationRequest | null {
      const origin = contextScopeKey(accountId, scope);
      if (!origin) return null;
      const query = new URLSearchParams(location.search);
      const state = isRecord(location.state) ? location.state : {};
      const asked = query.getAll('conversationId');
      const named = asked[0] ?? state.conversationId ?? null;
      const key = JSON.stringify([
        location.key,
        location.pathname,
        location.search,
        state.conversationId,
      ]);
      if (seen.key !== key) seen = { key, origin, invalidated: false };
      if (seen.origin !== origin) seen.invalidated = true;
      if (location.pathname !== '/Messaggi') return { key, conversationId: null, blocked: false };
      const isOthers =
        seen.invalidated || (state.chatOrigin != null && state.chatOrigin !== origin);
      const blocked =
        (named !== null && isOthers) ||
        query.has('dmAlias') ||
        asked.length > 1 ||
        (named !== null && !isContextId(named)) ||
        (asked.length > 0 && state.conversationId != null && state.conversationId !== asked[0]);
      return { key, conversationId: blocked ? null : (named as string | null), blocked };
    },
  });
}
