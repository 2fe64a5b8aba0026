import type { CommandState } from '#core/data/heldCommand.ts';
import { hasStatus, refusedWrite } from '#core/data/refusals.ts';
import type { ProfilePost } from './profilePost.records.ts';
import type { ProfilePostStream } from './stream.controller.ts';
import type { VisitorPosts } from './visitorPosts.adapter.ts';

/** What the controllers of one post share. They end when its grant or its poll changes. */
export interface PostBinding {
  posts: VisitorPosts;
  stream: ProfilePostStream;
  /** As it was when they were made; the stream has it as it is now. */
  post: ProfilePost;
  /** Null for a visitor who only reads. */
  grantEpoch: string | null;
  /** False while the page is away or being read again: no command is sent then. */
  canAct(): boolean;
}

export type CommandStatus =
  'idle' | 'pending' | 'uncertain' | 'conflict' | 'rejected' | 'forbidden';

export const isRefusal = refusedWrite({ except: [422] });
export const isForbidden = hasStatus(401, 403, 404);

export function statusOf({ status, error }: CommandState<unknown>): CommandStatus {
  if (status === 'sending') return 'pending';
  if (status === 'unknown') return 'uncertain';
  if (status === 'idle') return 'idle';
  return isForbidden(error) ? 'forbidden' : hasStatus(409, 410)(error) ? 'conflict' : 'rejected';
}

export const isUnsettled = (status: CommandStatus) =>
  status === 'pending' || status === 'uncertain' || status === 'conflict';

interface Store<T> {
  subscribe(listener: () => void): () => void;
  getSnapshot(): T;
}

/** One snapshot of several stores, the same object until one of them changes. */
export function derivedFrom<T>(sources: readonly Store<unknown>[], compute: () => T): Store<T> {
  let last: { from: unknown[]; value: T } | undefined;
  return {
    subscribe(listener) {
      const stops = sources.map((source) => source.subscribe(listener));
      return () => stops.forEach((stop) => stop());
    },
    getSnapshot() {
      const from = sources.map((source) => source.getSnapshot());
      if (!last || last.from.some((held, index) => held !== from[index])) {
        last = { from, value: compute() };
      }
      return last.value;
    },
  };
}
