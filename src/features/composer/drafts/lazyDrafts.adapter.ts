import { type LazyStore, lazyStore } from '#core/page/lazyStore.ts';
import type { PostDraftPhase, PostDraftStore } from './draftPhase.records.ts';

type LazyDrafts<S> = LazyStore<S> & PostDraftStore;

/**
 * The gate reports the session from the first render on, long before a draft is needed. A store that
 * is made later holds nothing yet, so the last report is all that it has to hear.
 */
export function lazyDrafts<M, S extends PostDraftStore>(
  fetchCode: () => Promise<M>,
  make: (module: M) => S,
): LazyDrafts<S> {
  let reported: PostDraftPhase | null = null;
  const lazy = lazyStore(fetchCode, (module) => {
    const store = make(module);
    if (reported) store.observe(reported);
    return store;
  });
  return Object.freeze({
    ...lazy,
    observe(phase: PostDraftPhase): void {
      reported = phase;
      lazy.peek()?.observe(phase);
    },
    clear(): void {
      reported = null;
      lazy.peek()?.clear();
    },
  });
}
