import { changedPosts, type RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import { createLatest } from '#core/data/currency.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ModerationService } from './queue.adapter.ts';

interface LinkOptions {
  service: ModerationService;
  acting: Acting;
  onChange(): void;
  onTrouble(error: unknown): void;
  /** The link could not be made, and can be now. */
  onBack(): void;
}

/** What happens to posts that a hint names does not touch the queues, or they get a hint of their own. */
const concernsQueues = (hint: RealtimeHintEvent) =>
  hint.reason ||
  hint.domain === 'post_moderation' ||
  (hint.domain === 'post_activity' && !changedPosts(hint));

/** Hears that the queues may have changed. Unlike a feed, a moderator is told when that fails. */
export function createQueueLink({ service, acting, onChange, ...options }: LinkOptions) {
  const latest = createLatest();
  let isOpen = false;
  let leave: (() => void) | undefined;

  function close(): void {
    latest.retire();
    isOpen = false;
    leave?.();
    leave = undefined;
  }

  /** Does nothing while the link stands. */
  function open(): void {
    if (isOpen) return;
    close();
    isOpen = true;
    const isMine = latest.begin();
    const onError = (error: unknown) => {
      if (isMine()) options.onTrouble(error);
    };
    const onClose = (reason: unknown) => {
      if (isMine()) isOpen = false;
      onError(reason);
    };
    const subscription = service.subscribePostActivityEvents?.(
      (hint) => {
        if (isMine() && concernsQueues(hint)) onChange();
      },
      { ...acting, onError, onClose, onBack: () => isMine() && options.onBack() },
    );
    subscription?.ready?.catch(onError);
    leave = subscription;
  }

  return Object.freeze({ open, close });
}
