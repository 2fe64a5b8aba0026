import type { QueryKey } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { FeedTab } from './feedQueries.adapter.ts';
import {
  emptyInsertPlan,
  hasDeferredInserts,
  type HomeInsertEntry,
  type HomeInsertPools,
  planFeedInserts,
} from './insertPlanner.records.ts';

/** Where the modules between posts get what they show. */
export interface FeedInsertSources {
  /** Another key means other sources: everything is placed anew. */
  key: string;
  pools: HomeInsertPools;
  /** The posts that the saved copy of the tab showed, once it was read. */
  handoff: { pending: boolean; postIds: readonly string[] };
  needsRetry: boolean;
  canAct(): boolean;
  /** Reads again what could not be read. */
  retry(): Promise<unknown>;
  refreshSources(): Promise<unknown>;
  /** The lists at the top of Home, which a pull on the page reads again too. */
  metadataKeys: readonly QueryKey[];
  render(entry: HomeInsertEntry): ReactNode;
}

const nothing: HomeInsertPools = {};

/** Which module follows which post, and whether there are proposals that have no place yet. */
export function useFeedInserts(
  sources: FeedInsertSources | null,
  posts: readonly PostRecord[],
  tab: FeedTab,
) {
  const [asked, setAsked] = useState({ key: sources?.key, times: 0 });
  const times = asked.key === sources?.key ? asked.times : 0;
  const { pools = nothing, handoff } = sources ?? {};
  const planKey = JSON.stringify([sources?.key, tab, times]);
  const { plan } = useForParts(
    [planKey, posts, pools, handoff?.pending, handoff?.postIds],
    (last?: { planKey: string; plan: typeof emptyInsertPlan }) => {
      const before = last?.planKey === planKey ? last.plan : emptyInsertPlan;
      // Who asks for proposals wants them among the first posts too.
      const options = times
        ? {}
        : { preserveInitialPacket: handoff?.pending, previouslyPresentedIds: handoff?.postIds };
      return { planKey, plan: planFeedInserts(before, posts, pools, options) };
    },
  );
  return {
    insertAfter: (postId: string) => {
      const entry = plan.entries.find(({ afterPostId }) => afterPostId === postId);
      return entry && sources?.render(entry);
    },
    canPropose: sources !== null && (sources.needsRetry || hasDeferredInserts(plan, pools)),
    async propose() {
      if (!sources?.canAct()) return;
      await sources.retry();
      // Whoever asked is led to them.
      flushSync(() => setAsked({ key: sources.key, times: times + 1 }));
    },
  };
}
