import { createHintSubscription, type HintWatch } from '#core/data/hintSubscription.ts';
import type { ChatSnapshot } from './chat.records.ts';
import { isChatDenied } from './services.records.ts';

export interface RefreshRequest {
  /** Remembered for all later reads; null closes. */
  open_conversation_id?: string | null;
  reason?: 'initial' | 'event' | 'open' | 'close' | 'resume' | 'manual' | 'mutation';
}

export interface SnapshotNotes {
  /** Nothing has changed since the last snapshot but which conversation is open. */
  preserveUnopened: boolean;
  /** The conversation that this read asked for. */
  askedId: string | null;
}

interface ReconciliationOptions {
  subscribe(
    onHint: () => void,
    watch: HintWatch & { onError(error: unknown): void },
  ): (() => void) & { ready: Promise<unknown> };
  sync(openId: string | null): Promise<ChatSnapshot>;
  openId?: string | null | undefined;
  /** What it throws counts as the failure of the read. */
  onSnapshot(snapshot: ChatSnapshot, notes: SnapshotNotes): void;
  onError(error: unknown): void;
  onStop(reason?: unknown): void;
}

export const isNavigation = (reason: RefreshRequest['reason']) =>
  reason === 'open' || reason === 'close';

/**
 * Reads the chat again at every hint, one read at a time. Whatever is asked for meanwhile costs one
 * more, and only its result counts. Only a refusal ends it, not a failed read or a lost channel.
 */
export function createChatReconciliation(options: ReconciliationOptions) {
  const { subscribe, sync, onSnapshot, onError, onStop } = options;
  let openId = options.openId ?? null;
  let isAlive = true;
  let isRunning = false;
  let isPending = false;
  let generation = 0;
  let hasChanged = true;

  function report(error: unknown): void {
    hasChanged = true;
    if (isAlive) onError(error);
  }

  async function read(): Promise<void> {
    const [mine, askedId] = [generation, openId];
    const isLatest = () => isAlive && mine === generation;
    try {
      const snapshot = await sync(askedId);
      if (!isLatest()) return;
      const preserveUnopened = !hasChanged;
      hasChanged = false;
      onSnapshot(snapshot, { preserveUnopened, askedId });
    } catch (error) {
      if (isLatest()) report(error);
    }
  }

  async function drain(): Promise<void> {
    isPending = true;
    if (isRunning) return;
    isRunning = true;
    while (isPending) {
      isPending = false;
      if (isAlive) await read();
    }
    isRunning = false;
  }

  function refresh(request: RefreshRequest = {}): void {
    if (request.open_conversation_id !== undefined) openId = request.open_conversation_id;
    hasChanged ||= !isNavigation(request.reason);
    generation += 1;
    void drain();
  }

  const channel = createHintSubscription(
    (_onHint, watch) =>
      subscribe(() => refresh(), {
        ...watch,
        onError(error) {
          // Of a channel that ends by this, the end is told next, and it comes back without anybody's doing.
          queueMicrotask(() => channel.isLost() || report(error));
        },
        onClose(reason) {
          watch.onClose(reason);
          if (!reason || isChatDenied(reason)) stop(reason);
        },
      }),
    // What changed before the join is found by one more read, which does not overtake the first.
    () => {
      hasChanged = true;
      void drain();
    },
  );

  function stop(reason?: unknown): void {
    if (!isAlive) return;
    isAlive = false;
    channel.leave();
    onStop(reason);
  }

  channel.join();
  // The first read does not wait for the channel.
  void drain();

  return Object.freeze({ refresh, stop, join: channel.join, isCutOff: channel.isLost });
}
