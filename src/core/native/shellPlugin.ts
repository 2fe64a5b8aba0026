import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from './platform.ts';

type Operation = (...args: unknown[]) => unknown;

/**
 * The named operations of one plugin of the native shell. The bridge's code is fetched at the
 * first call, and only inside the shell: a browser downloads none of it and is refused instead.
 */
export function shellPlugin<P extends object>(
  name: string,
  operations: Readonly<Record<keyof P, true>>,
): Readonly<P> {
  // The bridge answers every property name, `then` too: its plugin must never be awaited itself.
  let plugin: Record<string, Operation> | undefined;
  const calls = Object.keys(operations).map((operation) => [
    operation,
    async (...args: unknown[]) => {
      if (!isNativePlatform()) throw codeError('NATIVE_SHELL_REQUIRED');
      const { registerPlugin } = await import('@capacitor/core');
      plugin ??= registerPlugin<Record<string, Operation>>(name);
      return plugin[operation]!(...args);
    },
  ]);
  return Object.freeze(Object.fromEntries(calls) as P);
}
