import { useEffect, useSyncExternalStore } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { contextScopeKey, type ScopeBinding } from '#core/identity/scope.ts';
import { isDocumentVisible, onComeback } from '#core/page/windowEvents.ts';
import type { AgendaActor } from '../adapter/agendaCalls.records.ts';
import {
  type AgendaStore,
  type AgendaStoreOptions,
  createAgendaStore,
} from './agenda.controller.ts';
import type { AgendaStoreSnapshot } from './store.records.ts';

/** Whose agenda it is, and the key under which another session or other rights start afresh. */
export function agendaOwner(binding: ScopeBinding & { authGeneration: number }) {
  const { accountId, scope, authGeneration } = binding;
  const { context_type, context_id, role, authority_version } = scope;
  const owner = contextScopeKey(accountId, scope);
  if (!owner) return null;
  return {
    key: JSON.stringify([owner, authGeneration, role, authority_version]),
    acting: { context_type, context_id, expected_account_id: accountId } as AgendaActor,
  };
}

function onVisibilityChange(listener: () => void) {
  document.addEventListener('visibilitychange', listener);
  return () => document.removeEventListener('visibilitychange', listener);
}

/** A store for as long as the component is mounted, which reads only while somebody can see it. */
export function useAgendaStore(foreground: boolean, options: () => AgendaStoreOptions) {
  const [state, store] = useController<AgendaStoreSnapshot, AgendaStore>(
    () => createAgendaStore(options()),
    'agenda',
  );
  const isOperable = useSyncExternalStore(onVisibilityChange, isDocumentVisible) && foreground;
  useEffect(() => {
    store.setActive(isOperable);
    if (isOperable) return onComeback(() => store.setActive(true));
  }, [store, isOperable]);
  return { state, store, isOperable };
}
