import { useEffect, useSyncExternalStore } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { contextScopeKey, type ScopeBinding } from '#core/identity/scope.ts';
import { isDocumentVisible, onComeback } from '#core/page/windowEvents.ts';
import {
  type AgendaStore,
  type AgendaStoreOptions,
  createAgendaStore,
} from './agenda.controller.ts';
import type { AgendaStoreSnapshot } from './store.records.ts';

/** Under it another session or context starts afresh; null for nobody. */
export function agendaKeyOf(binding: ScopeBinding & { authGeneration: number }) {
  const { accountId, scope, authGeneration } = binding;
  const owner = contextScopeKey(accountId, scope);
  return owner && JSON.stringify([owner, authGeneration]);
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
