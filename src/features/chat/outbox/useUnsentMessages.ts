import { useMemo, useSyncExternalStore } from 'react';
import type { ScopeRef } from '#core/identity/scope.ts';
import { lastWaiting, onOutboxesChange } from './outbox.controller.ts';
import { waitingText } from './outbox.records.ts';

/** By conversation, what its row says of the message that has yet to go out. */
export function useUnsentMessages(accountId: string, scope: ScopeRef): ReadonlyMap<string, string> {
  const { context_type, context_id } = scope;
  const written = useSyncExternalStore(onOutboxesChange, () => {
    if (!context_type || !context_id) return '[]';
    const rows = [...lastWaiting(accountId, { context_type, context_id })];
    return JSON.stringify(
      rows.map(([id, waiting]) => [
        id,
        `${waiting.state === 'waiting' ? 'In attesa' : 'Non inviato'}: ${waitingText(waiting)}`,
      ]),
    );
  });
  return useMemo(() => new Map(JSON.parse(written) as [string, string][]), [written]);
}
