import { useEffect } from 'react';
import {
  createResource,
  type Resource,
  type ResourceOptions,
  type ResourceState,
} from '#core/data/resource.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import { useController } from './useController.ts';
import { useStable } from './useStable.ts';

interface Options<T, C, R> extends Omit<ResourceOptions<T, C, R>, 'isCurrent'> {
  /** Who reads what. Another key starts afresh; with null nothing is read. */
  key: string | null;
  /** False while the screen is parked: hints then wait for its return. */
  active?: boolean;
}

/** A `createResource` for as long as the screen has this key. All functions may be inline. */
export function useResource<T, C extends object = never, R = unknown>({
  key,
  active = true,
  ...options
}: Options<T, C, R>) {
  const calls = useStable({
    read: options.read,
    send: options.send!,
    hints: options.hints ?? (() => null),
    onSettled: options.onSettled ?? (() => {}),
  });
  const [state, resource] = useController<ResourceState<T, C>, Resource<T, C, R>>(
    () => createResource({ ...options, ...calls, isCurrent: () => key !== null }),
    JSON.stringify(key),
  );
  useEffect(() => {
    resource.setActive(active);
    // What failed offline is read again, and a lost channel joined, without anybody asking.
    if (active) return onComeback(() => resource.setActive(true));
  }, [resource, active]);

  const { refresh, whenRead, give, carryOut, repeat, dismiss, release, update } = resource;
  const isBusy = state.saving || state.command.held !== null;
  return {
    ...state,
    /** A command is on its way, being read back, or unknown: fields are disabled. */
    isBusy,
    /** Busy, or the value may be out of date: buttons that send are disabled, but fields are not. */
    isLocked: isBusy || state.status !== 'ready' || state.refreshing || state.error !== null,
    refresh,
    whenRead,
    give,
    carryOut,
    repeat,
    dismiss,
    release,
    update,
  };
}
