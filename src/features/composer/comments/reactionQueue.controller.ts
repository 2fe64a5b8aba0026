import type { CommentReaction } from '#features/posts/adapter/replies.records.ts';

interface ReactionCommand {
  commentId: string;
  /** Null takes the reaction back. */
  reaction: CommentReaction | null;
}

interface ReactionQueueOptions {
  send(command: ReactionCommand): Promise<unknown>;
  onError(): void;
  /** Nothing waits any more, so a re-read can no longer undo a press. */
  reconcile(): void;
  delay?: number;
}

interface Entry {
  pending: ReactionCommand | null;
  isRunning: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

/** Sends only the last of quick presses, and for one comment never two requests at a time. */
export function createReactionQueue({ delay = 900, ...options }: ReactionQueueOptions) {
  const entries = new Map<string, Entry>();

  async function run(commentId: string): Promise<void> {
    const entry = entries.get(commentId);
    if (!entry || entry.isRunning) return;
    entry.isRunning = true;
    while (entry.pending) {
      const command = entry.pending;
      entry.pending = null;
      clearTimeout(entry.timer);
      await options.send(command).catch(options.onError);
    }
    entries.delete(commentId);
    if (entries.size === 0) options.reconcile();
  }

  return Object.freeze({
    enqueue(command: ReactionCommand): void {
      const entry = entries.get(command.commentId) ?? { pending: null, isRunning: false };
      entries.set(command.commentId, entry);
      clearTimeout(entry.timer);
      entry.pending = command;
      entry.timer = setTimeout(() => void run(command.commentId), delay);
    },
    flush(): void {
      for (const commentId of entries.keys()) void run(commentId);
    },
  });
}
