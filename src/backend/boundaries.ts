import { missingOperation } from './lazyAdapter.ts';
import { type CapabilityName, capabilityManifest, type OperationOf } from './manifest.ts';

/** The members under these names that a record's type has. */
export type Offered<T, K extends string> = Pick<T, Extract<keyof T, K>>;

function boundaryError(code: string, boundary: string, operation?: string): Error {
  const place = operation === undefined ? boundary : `${boundary}.${operation}`;
  const error = new Error(`${code}:${place}`);
  return Object.assign(error, { code, boundary, ...(operation !== undefined && { operation }) });
}

/** Stops the start-up when an adapter is missing or lacks an operation, not a screen later. */
function assertServiceBoundary<T extends object>(
  boundary: string,
  implementation: T | null | undefined,
  operations: readonly string[],
): T {
  if (typeof implementation !== 'object' || implementation === null) {
    throw boundaryError('SERVICE_BOUNDARY_MISSING', boundary);
  }
  const missing = missingOperation(implementation, operations);
  if (missing !== undefined) {
    throw boundaryError('SERVICE_BOUNDARY_CONTRACT_MISMATCH', boundary, missing);
  }
  return implementation;
}

/** Looks the operation up at each call, on the implementation itself. */
function forwardOperation<T extends object, K extends keyof T>(
  implementation: T,
  operation: K,
): T[K] {
  const members = implementation as Record<K, (...args: unknown[]) => unknown>;
  return ((...args: unknown[]) => members[operation](...args)) as T[K];
}

/** The named operations of an implementation, proven to be there, under their own names. */
export function expose<T extends object, const K extends string>(
  boundary: string,
  implementation: T,
  operations: readonly K[],
): Readonly<Offered<T, K>> {
  assertServiceBoundary(boundary, implementation, operations);
  const members = implementation as Record<string, unknown>;
  const entries = operations.map((name) => [name, forwardOperation(members, name)]);
  return Object.freeze(Object.fromEntries(entries)) as Offered<T, K>;
}

/** All operations of these capabilities, proven in this order. */
export function exposeCapabilities<T extends object, C extends CapabilityName>(
  implementation: T,
  ...capabilities: C[]
): Readonly<Offered<T, OperationOf<C>>> {
  const parts = capabilities.map((name) =>
    expose(name, implementation, capabilityManifest[name].operations),
  );
  return Object.freeze(Object.assign({}, ...parts)) as Offered<T, OperationOf<C>>;
}
