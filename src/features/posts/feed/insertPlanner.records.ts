import type { ProfileTarget } from '#core/routing/paths.ts';

/** A module may follow every sixth post. */
const homeInsertInterval = 6;
/** Whose turn it is, over and over. */
const homeInsertKinds = ['news', 'reels', 'people'] as const;
type HomeInsertKind = (typeof homeInsertKinds)[number];
const itemLimits: Readonly<Record<HomeInsertKind, number>> = { news: 1, reels: 4, people: 3 };
/** The Reels at the top of Home, which no module shows again. */
export const homeReelHeaderLimit = 4;

interface Item {
  id: string;
}
/** What may be shown, the best first. */
export type HomeInsertPools = { readonly [K in HomeInsertKind]?: readonly Item[] };

export interface HomeInsertEntry {
  readonly key: string;
  readonly kind: HomeInsertKind;
  readonly afterPostId: string;
  readonly ids: readonly string[];
}

interface FeedInsertPlan {
  /** The posts counted so far, however often they moved or were read again. */
  readonly seen: ReadonlySet<string>;
  readonly entries: readonly HomeInsertEntry[];
  /** Kinds that had a turn and showed nothing. */
  readonly deferred: ReadonlySet<HomeInsertKind>;
}

export const emptyInsertPlan: FeedInsertPlan = {
  seen: new Set(),
  entries: [],
  deferred: new Set(),
};

interface PlanOptions {
  /** The first posts are on screen already, from a saved copy that is still being read. */
  preserveInitialPacket?: boolean;
  /** The posts that the saved copy showed: nothing may push them apart. */
  previouslyPresentedIds?: readonly string[];
}

/**
 * The plan for a list that may have grown. The earlier plan stays as it was, so a render that is
 * repeated or given up places nothing twice.
 */
export function planFeedInserts(
  plan: FeedInsertPlan,
  posts: readonly Item[],
  pools: HomeInsertPools,
  { preserveInitialPacket = false, previouslyPresentedIds = [] }: PlanOptions = {},
): FeedInsertPlan {
  const seen = new Set(plan.seen);
  const entries = [...plan.entries];
  const deferred = new Set(plan.deferred);
  const holdsAll = preserveInitialPacket && seen.size === 0;
  const presented = new Set(previouslyPresentedIds);
  const lastPresented = posts.findLastIndex(({ id }) => presented.has(id));

  for (const [index, { id }] of posts.entries()) {
    if (seen.has(id)) continue;
    seen.add(id);
    if (seen.size % homeInsertInterval) continue;
    const turn = seen.size / homeInsertInterval - 1;
    const kind = homeInsertKinds[turn % homeInsertKinds.length]!;
    const ids = unusedItems(kind, entries, pools).slice(0, itemLimits[kind]);
    if (holdsAll || index <= lastPresented || !ids.length) deferred.add(kind);
    else entries.push({ key: `${kind}:${seen.size}`, kind, afterPostId: id, ids });
  }
  return { seen, entries, deferred };
}

function unusedItems(
  kind: HomeInsertKind,
  entries: readonly HomeInsertEntry[],
  pools: HomeInsertPools,
): string[] {
  const used = new Set(entries.flatMap((entry) => (entry.kind === kind ? entry.ids : [])));
  return (pools[kind] ?? []).map(({ id }) => id).filter((id) => !used.has(id));
}

/** Whether a kind that had nothing to show at its turn has something by now. */
export function hasDeferredInserts(
  { deferred, entries }: FeedInsertPlan,
  pools: HomeInsertPools,
): boolean {
  return [...deferred].some((kind) => unusedItems(kind, entries, pools).length > 0);
}

/** The entry with its items; those that have left the pool meanwhile are missing. */
export function resolveInsertRows<T extends Item>(
  { ids }: HomeInsertEntry,
  pool: readonly T[] = [],
): T[] {
  return ids.flatMap((id) => pool.find((item) => item.id === id) ?? []);
}

/** Workers and companies as items of a pool, without the identities of whoever looks. */
export function toPeopleInsertItems<W extends ProfileTarget & Item, C extends ProfileTarget & Item>(
  { workers, companies }: { workers: readonly W[]; companies: readonly C[] },
  selfIdentities: readonly ProfileTarget[],
) {
  const key = ({ context_type, context_id }: ProfileTarget) => `${context_type}:${context_id}`;
  const own = new Set(selfIdentities.map(key));
  return [...workers, ...companies]
    .filter((row) => !own.has(key(row)))
    .map((row) => ({ id: `${row.context_type}:${row.id}`, row }));
}
