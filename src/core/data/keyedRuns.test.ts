/*
 * Checks the two helpers for keyed work: numbers that stay with objects, and queues that run one
 * kind of work in order. The queue tests start their runs without awaiting them, so that later
 * ones really wait behind earlier ones in the shared `flights` map.
 */
import { describe, expect, it, vi } from 'vitest';
import { type Flights, objectKey, runSingleFlight } from './keyedRuns.ts';

describe('objectKey', () => {
  it('gives an object its own lasting number and nothing to an empty value', () => {
    const [first, second] = [{}, {}];
    // The counter is shared by the whole module, so only the distance is tested: if `first` gets
    // 1, `second` gets 2, and asking for `first` again gives 1.
    const number = objectKey(first)!;
    expect([objectKey(second), objectKey(first), objectKey(null)]).toEqual([
      number + 1,
      number,
      null,
    ]);
  });
});

describe('runSingleFlight', () => {
  it('lets runs of one kind follow each other, after a failure too, and kinds overlap', async () => {
    const holder: Flights = { flights: new Map() };
    const log: string[] = [];
    const run =
      (name: string, fails = false) =>
      async () => {
        log.push(`${name} starts`);
        // Gives other runs a turn between start and end, so that an overlap would show in the log.
        await Promise.resolve();
        log.push(`${name} ends`);
        if (fails) throw new Error(name);
        return name;
      };
    const start = (kind: string, name: string, fails?: boolean) =>
      runSingleFlight(holder, kind, () => {}, run(name, fails));
    // `a` fails on purpose: its own caller gets the rejection, while `b` starts after it all the
    // same.
    const results = await Promise.allSettled([
      start('news', 'a', true),
      start('news', 'b'),
      start('news', 'c'),
      start('people', 'p'),
    ]);
    expect(results.map((result) => result.status)).toEqual([
      'rejected',
      'fulfilled',
      'fulfilled',
      'fulfilled',
    ]);
    expect(log.filter((line) => !line.startsWith('p'))).toEqual(
      ['a', 'b', 'c'].flatMap((name) => [`${name} starts`, `${name} ends`]),
    );
    // `p` has nothing of its kind before it, so it need not wait for `a` to end.
    expect(log.indexOf('p starts')).toBeLessThan(log.indexOf('b starts'));
    // Each new run replaces its kind's entry, and only the last, here `c` and `p`, removes it.
    expect(holder.flights.size).toBe(0);
  });

  it('never starts a run whose binding ended while it waited', async () => {
    const holder: Flights = { flights: new Map() };
    let live = true;
    const assertCurrent = () => {
      if (!live) throw new Error('RETIRED');
    };
    // `first` passes the check and then ends the binding while `second` is already queued.
    // `second` is checked only when its turn comes, so it rejects without calling `run`.
    const first = runSingleFlight(holder, 'news', assertCurrent, async () => {
      live = false;
    });
    const run = vi.fn();
    const second = runSingleFlight(holder, 'news', assertCurrent, run);
    await first;
    await expect(second).rejects.toThrow('RETIRED');
    expect(run).not.toHaveBeenCalled();
  });
});
