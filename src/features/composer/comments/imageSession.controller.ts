import { createSnapshot } from '#core/data/snapshot.ts';

export interface CommentImageState {
  readonly status: 'loading' | 'ready' | 'empty' | 'expired' | 'error';
  readonly url: string | null;
}

/** Counted from the request, since the backend may have signed at its very start. */
const lifeMs = 240_000;

/** The signed address of a comment's image, withdrawn before it expires. `refresh` asks for one. */
export function createCommentImageSession(resolve: () => Promise<string | null>) {
  const view = createSnapshot<CommentImageState>({ status: 'loading', url: null });
  const without = (status: CommentImageState['status']) => view.publish({ status, url: null });
  let generation = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function retire(): number {
    clearTimeout(timer);
    return ++generation;
  }

  async function refresh(): Promise<void> {
    const mine = retire();
    const end = Date.now() + lifeMs;
    without('loading');
    try {
      const url = await resolve();
      if (mine !== generation) return;
      if (Date.now() >= end) return without('expired');
      view.publish({ status: url ? 'ready' : 'empty', url });
      if (url) timer = setTimeout(() => without('expired'), end - Date.now());
    } catch {
      if (mine === generation) without('error');
    }
  }

  return Object.freeze({
    subscribe: view.subscribe,
    getSnapshot: view.getSnapshot,
    refresh,
    dispose(): void {
      retire();
      view.clear();
    },
  });
}

export type CommentImageSession = ReturnType<typeof createCommentImageSession>;
