/*
 * Ties the reading of figures to who is asking: the owner decides whether there is a key, and a
 * changed key means a new reading.
 */
import { useState } from 'react';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import { ownerOf } from './figures.records.ts';

export interface FiguresRuntime<Service> extends ScopeBinding {
  authGeneration: number;
  service: Service;
  onClose(): void;
}

/** Reads afresh for another person, another `topic` or a refresh; a late answer is dropped. */
export function useOwnFigures<T>(
  runtime: FiguresRuntime<unknown>,
  read: (owner: Acting) => Promise<T>,
  topic = '',
) {
  const [round, setRound] = useState(0);
  const owner = ownerOf(runtime);
  const key = JSON.stringify([owner, runtime.authGeneration, topic, round]);
  // Without an owner the key is null, and owner! relies on nothing being read then.
  const figures = useResource({ key: owner && key, read: () => read(owner!) });
  const { status, value } = figures;
  // Idle counts as loading, so callers need no view for it.
  const phase = status === 'idle' ? 'loading' : status;
  return {
    phase: owner ? phase : ('forbidden' as const),
    data: value,
    isReading: figures.refreshing,
    // After an error the same reading is repeated; otherwise the next round changes the key.
    refresh: () => (status === 'error' ? void figures.refresh() : setRound(round + 1)),
  };
}
export type OwnFigures<T> = ReturnType<typeof useOwnFigures<T>>;
