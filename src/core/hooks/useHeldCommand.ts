import {
  type CommandState,
  createHeldCommand,
  type HeldCommand,
  type HeldCommandOptions,
} from '#core/data/heldCommand.ts';
import { useController } from './useController.ts';
import { useStable } from './useStable.ts';

interface Options<C, R> extends Omit<HeldCommandOptions<C, R>, 'isCurrent'> {
  /** Whose command it is. Another key starts afresh, and late answers for the old one are dropped. */
  key?: string;
}

/** One command at a time, with its state for the screen. `send` and `onSettled` may be inline. */
export function useHeldCommand<C extends object, R>({ key = '', ...options }: Options<C, R>) {
  const calls = useStable({ send: options.send, onSettled: options.onSettled ?? (() => {}) });
  const [state, { give, carryOut, repeat, dismiss, release }] = useController<
    CommandState<C>,
    HeldCommand<C, R>
  >(() => createHeldCommand({ ...options, ...calls }), key);
  return {
    ...state,
    /** A command is on its way or may have arrived: no other can be given. */
    isLocked: state.held !== null,
    give,
    carryOut,
    repeat,
    dismiss,
    release,
  };
}
