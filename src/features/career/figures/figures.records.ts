/*
 * Holds what the figures have in common: rules for checking replies, small sums, and the decision
 * whether somebody may ask at all.
 */
import { also, exact, list, oneOf, type Rule, text } from '#core/data/exact.ts';
import { actingOf, type Acting } from '#core/identity/actingScope.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';

export const profileCompletenessItems = [
  'identity',
  'avatar',
  'cover',
  'bio',
  'categories',
  'location',
  'skills',
  'experience',
  'portfolio',
  'availability',
] as const;
export type CompletenessKey = (typeof profileCompletenessItems)[number];

/**
 * Nothing to divide by gives null, which keeps "no share" apart from a true 0. For example, 2 of 3
 * gives 67.
 */
export const percentOf = (part: number, whole: number) =>
  whole === 0 ? null : Math.round((100 * part) / whole);

/**
 * An empty list sums to 0.
 */
export const sumCounts = (entries: readonly { count: number }[]) =>
  entries.reduce((sum, { count }) => sum + count, 0);

export const yes = oneOf(true);
export const no = oneOf(false);
export const none = oneOf(null);
export const emptyList = list(none, 0);
export const namedProfile = exact({ id: text(1), name: text(0, 160) });

/** One item for each key, in their order. */
export const inOrder = <T extends { key: string }>(item: Rule<T>, keys: readonly string[]) =>
  also(list(item, keys.length, keys.length), (items) =>
    items.every(({ key }, index) => key === keys[index]),
  );

/** Every item of the checklist weighs the same. */
export const isScoredEvenly = (checklist: {
  /**
   * Each complete item is worth ten points: 7 complete items must come with a count of 7 and a
   * score of 70. A full score of 100 therefore needs ten items, as many as
   * profileCompletenessItems has.
   */
  score: number;
  completed_count: number;
  items: readonly { complete: boolean }[];
}) =>
  checklist.completed_count === checklist.items.filter((item) => item.complete).length &&
  checklist.score === checklist.completed_count * 10;

/** Who asks for their own figures; null for anybody but the owner of a worker's profile. */
export function ownerOf({ accountId, scope }: ScopeBinding): Acting | null {
  // Every condition must hold. A scope that is not ready yet gives null as well, just as for
  // somebody who is not the owner.
  const { isReady, context_type, context_id, role } = scope;
  return accountId && isReady && context_type === 'worker' && role === 'owner' && context_id
    ? actingOf({ accountId, scope })
    : null;
}
