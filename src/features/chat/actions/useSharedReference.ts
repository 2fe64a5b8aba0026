import { useEffect, useEffectEvent, useState } from 'react';
import { createLatest, type IsCurrent } from '#core/data/currency.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import { createForegroundReadGate, readSharedReference } from './sharedReference.controller.ts';

/** For whom the cards of a conversation read. */
export interface ReferenceReader {
  scope: PostScope;
  /** The conversation is live and in the foreground. */
  ready: boolean;
  /** Every change makes the cards read again. */
  epoch: number;
}

export function useForegroundReads(): boolean {
  const [canRead, setCanRead] = useState(true);
  useEffect(() => createForegroundReadGate(setCanRead).stop, []);
  return canRead;
}

interface Options<T> {
  service: object;
  reader: ReferenceReader;
  /** Names the thing among those of the service. */
  id: string;
  read(assertCurrent: () => void): Promise<T>;
  onOpen?: ((value: T) => void) | undefined;
}

export interface Reference<T> {
  phase: 'idle' | 'loading' | 'ready' | 'error';
  value: T | null;
}

/** What a message points to. A press reads it afresh, and opens it only if it is still there. */
export function useSharedReference<T>({ service, reader, id, read, onOpen }: Options<T>) {
  const [state, setState] = useState<Reference<T>>({ phase: 'idle', value: null });
  const [latest] = useState(() => createLatest());
  const { scope, ready, epoch } = reader;
  if (!ready && state.phase !== 'idle') setState({ phase: 'idle', value: null });

  function load(purpose: 'preview' | 'destination', isCurrent: IsCurrent): void {
    const key = JSON.stringify([scope, id, epoch, purpose]);
    readSharedReference(service, key, isCurrent, read).then(
      (value) => {
        setState({ phase: 'ready', value });
        if (purpose === 'destination') onOpen?.(value);
      },
      () => isCurrent() && setState({ phase: 'error', value: null }),
    );
  }

  const preview = useEffectEvent(() => load('preview', latest.begin()));
  const lifetime = ready ? `${id} ${epoch}` : null;
  useEffect(() => {
    if (!lifetime) return;
    preview();
    return latest.retire;
  }, [lifetime, latest]);

  const phase = ready && state.phase === 'idle' ? 'loading' : state.phase;
  function press(): void {
    if (!ready || phase === 'loading') return;
    setState({ ...state, phase: 'loading' });
    load(state.value && onOpen ? 'destination' : 'preview', latest.begin());
  }
  return { phase, value: state.value, press };
}
