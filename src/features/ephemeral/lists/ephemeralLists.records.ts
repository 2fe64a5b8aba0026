import type { QueryKey } from '@tanstack/react-query';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ScopeBinding, ScopeRef } from '#core/identity/scope.ts';

/** What lists of stories and Reels depend on. */
export interface EphemeralListOwner {
  binding: ScopeBinding<ScopeRef>;
  /** Another text for every new runtime: its lists are read anew. */
  lifetimeKey: string;
  /** The role publishes, reacts and writes; members and viewers of a company only read. */
  canCreate: boolean;
}

export const ephemeralListLimits = { story: 40, reel: 12 } as const;

/** Where the cache keeps the visible stories or Reels of everybody, or of one author. */
export function ephemeralListKey(
  { binding: { scope }, lifetimeKey }: EphemeralListOwner,
  kind: 'story' | 'reel',
  target: ProfileTarget | null = null,
): QueryKey {
  const viewer = [scope.context_type, scope.context_id];
  const author = [target?.context_type ?? null, target?.context_id ?? null];
  return kind === 'story'
    ? ['stories-home', lifetimeKey, ...viewer, ...author]
    : ['flash-reels', ...viewer, 'home', ...author, lifetimeKey];
}

/** Where the cache keeps the highlights of one author. */
export function highlightsKey(
  { binding: { scope }, lifetimeKey }: EphemeralListOwner,
  { context_type, context_id }: ProfileTarget,
): QueryKey {
  const viewer = [scope.context_type, scope.context_id];
  return ['highlights', context_id, context_type, ...viewer, lifetimeKey];
}
