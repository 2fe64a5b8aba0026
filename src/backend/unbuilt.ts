import { createBackendError } from '#core/data/errors.ts';
import { type CapabilityName, capabilityManifest, type OperationOf } from './manifest.ts';

/** Operations of a feature that is not built yet: every one fails, and no subscription hears. */
export type Unbuilt<K extends string> = {
  readonly [N in K]: N extends `subscribe${string}`
    ? (...args: object[]) => () => void
    : (...args: object[]) => Promise<never>;
};

/** Stands in for a feature's adapter factory under its final name, until the feature has its own. */
export function unbuiltAdapter<C extends CapabilityName>(
  feature: string,
  ...capabilities: C[]
): (...wiring: unknown[]) => Unbuilt<OperationOf<C>> {
  const refuse = async () => {
    throw createBackendError(501, `${feature}_NOT_MIGRATED`);
  };
  const names = capabilities.flatMap(
    (name): readonly string[] => capabilityManifest[name].operations,
  );
  const operations = names.map((name) => [
    name,
    name.startsWith('subscribe') ? () => () => {} : refuse,
  ]);
  const adapter = Object.freeze(Object.fromEntries(operations)) as Unbuilt<OperationOf<C>>;
  return () => adapter;
}

/** Stands in for a service that its feature makes itself: the member is null, as when closed. */
export const unbuiltService = <S = never>(): S | null => null;
