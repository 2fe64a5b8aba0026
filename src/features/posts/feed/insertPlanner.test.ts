/*
 * Checks the planner that puts modules of news, reels and people between posts. Each call takes
 * the last plan and the current posts, and returns a new plan, which the tests flatten with
 * `placed` into strings of key, anchor post and item ids. The first three tests cover growth,
 * repetition and a saved copy of the page; the last covers what an entry shows when its pool has
 * shrunk or holds the viewer.
 */
import { describe, expect, it } from 'vitest';
import {
  emptyInsertPlan,
  hasDeferredInserts,
  planFeedInserts,
  resolveInsertRows,
  toPeopleInsertItems,
} from './insertPlanner.records.ts';

const items = (prefix: string, count: number, from = 1) =>
  Array.from({ length: count }, (_, n) => ({ id: `${prefix}${n + from}` }));
const pools = { news: items('n', 2), reels: items('r', 5), people: items('w', 5) };
const placed = ({ entries }: typeof emptyInsertPlan) =>
  entries.map(({ key, afterPostId, ids }) => `${key} ${afterPostId} ${ids.join()}`);

describe('modules between posts', () => {
  it('follow every sixth post in turn, and show nothing twice', () => {
    expect(placed(planFeedInserts(emptyInsertPlan, items('p', 5), pools))).toEqual([]);
    const plan = planFeedInserts(emptyInsertPlan, items('p', 42), pools);
    expect(placed(plan)).toEqual([
      'news:6 p6 n1',
      'reels:12 p12 r1,r2,r3,r4',
      'people:18 p18 w1,w2,w3',
      'news:24 p24 n2',
      'reels:30 p30 r5',
      'people:36 p36 w4,w5',
    ]);
    // The seventh slot, after p42, would be news again, but n1 and n2 are used up. So news waits,
    // and only a pool with an unused n3 makes the answer true.
    expect([...plan.deferred]).toEqual(['news']);
    expect(hasDeferredInserts(plan, pools)).toBe(false);
    expect(hasDeferredInserts(plan, { news: items('n', 3) })).toBe(true);
  });

  it('stay where they are while the list grows and renders are repeated', () => {
    const first = planFeedInserts(emptyInsertPlan, items('p', 6), pools);
    const again = () => planFeedInserts(first, [...items('new', 1), ...items('p', 12)], pools);
    expect(again()).toEqual(again());
    // With new1 in front, the twelfth post is p11, so reels land there, while news keeps its
    // anchor p6 although that is now seventh.
    expect(placed(again())).toEqual(['news:6 p6 n1', 'reels:12 p11 r1,r2,r3,r4']);
    expect(placed(first)).toEqual(['news:6 p6 n1']);
  });

  it('leave alone what a saved copy of the page has shown', () => {
    const held = planFeedInserts(emptyInsertPlan, items('p', 12), pools, {
      preserveInitialPacket: true,
    });
    expect([placed(held), [...held.deferred]]).toEqual([[], ['news', 'reels']]);
    expect(placed(planFeedInserts(held, items('p', 18), pools))).toEqual([
      'people:18 p18 w1,w2,w3',
    ]);
    // p10 was on screen, so the slot after p6 above it stays empty. The slot at p12 still gets
    // reels, the kind of its position.
    const presented = { previouslyPresentedIds: ['p10'] };
    const plan = planFeedInserts(emptyInsertPlan, items('p', 12), pools, presented);
    expect(placed(plan)).toEqual(['reels:12 p12 r1,r2,r3,r4']);
  });
});

it('shows what is left of a module, and never the viewer', () => {
  const entry = { key: 'people:18', kind: 'people', afterPostId: 'p', ids: ['w2', 'w1'] } as const;
  expect(resolveInsertRows(entry, items('w', 1))).toEqual([{ id: 'w1' }]);
  const worker = { context_type: 'worker', context_id: 'a', id: 'a' } as const;
  const company = { context_type: 'company', context_id: 'a', id: 'a' } as const;
  // Only the worker is the viewer: the company shares the id `a` but differs in type, so it stays.
  const found = toPeopleInsertItems({ workers: [worker], companies: [company] }, [worker]);
  expect(found).toEqual([{ id: 'company:a', row: company }]);
});
