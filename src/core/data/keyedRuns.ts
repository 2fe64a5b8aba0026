const numbers = new WeakMap<object, number>();
let latest = 0;

/** A number that stays with an object, so that text keys change when a service is replaced. */
export function objectKey(value: object | null | undefined): number | null {
  if (!value) return null;
  const known = numbers.get(value);
  if (known !== undefined) return known;
  latest += 1;
  numbers.set(value, latest);
  return latest;
}

/** Owned by whoever runs: one holder per binding, one queue per kind of run. */
export interface Flights {
  flights: Map<string, Promise<unknown>>;
}

const ignore = () => {};

/**
 * Runs of one kind wait for each other, also when there are three or more. `assertCurrent` throws
 * when the binding ended during the wait; the run then never starts.
 */
export async function runSingleFlight<T>(
  { flights }: Flights,
  kind: string,
  assertCurrent: () => void,
  run: () => T | Promise<T>,
): Promise<T> {
  const before = flights.get(kind) ?? Promise.resolve();
  const mine = before.then(ignore, ignore).then(() => {
    assertCurrent();
    return run();
  });
  flights.set(kind, mine);
  try {
    return await mine;
  } finally {
    if (flights.get(kind) === mine) flights.delete(kind);
  }
}
