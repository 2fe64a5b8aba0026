import { useEffect } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import {
  createProfileReader,
  type ProfileReader,
  type ProfileReaderOptions,
  type ProfileReaderState,
} from './profileReader.controller.ts';

interface Options<T> extends ProfileReaderOptions<T> {
  /** Who reads which profile, through which services. Null: nothing can be read yet. */
  identity: string | null;
  /** False while the page is hidden or parked: hints wait for its return. */
  foreground: boolean;
  /** The session's own word on whether the person may act. */
  isInteractive?: (() => boolean) | undefined;
}

/** A `createProfileReader` for as long as the page has this identity. */
export function useProfileReader<T>({ identity, foreground, ...options }: Options<T>) {
  const [state, reader] = useController<ProfileReaderState<T>, ProfileReader<T>>(
    () => createProfileReader(options),
    JSON.stringify(identity),
  );
  const isActive = foreground && identity !== null;
  useEffect(() => {
    reader.setActive(isActive);
    if (isActive) return onComeback(() => reader.setActive(true));
  }, [reader, isActive]);

  const canKeepPresentationReady = () => reader.getSnapshot().isConfirmed;
  const isInteractive = () =>
    isActive && canKeepPresentationReady() && options.isInteractive?.() !== false;
  return {
    ...state,
    phase: identity === null ? ('waiting' as const) : state.phase,
    /** Changes with every accepted read: the parts of the page then read again too. */
    key: JSON.stringify([identity, state.revision]),
    interactive: isActive && state.isConfirmed,
    isInteractive,
    canKeepPresentationReady,
    retry: reader.retry,
    update: reader.update,
  };
}
