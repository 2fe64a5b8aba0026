import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import type { Acting } from '#core/identity/actingScope.ts';

const debounceMs = 180;

/**
 * The hints of one inbox, for its resource: a burst of them becomes one, a moment after the first.
 * `onLive` hears when the channel is lost and when it is back.
 */
export const reconcileNotifications =
  (service: NotificationEvents, acting: Acting, onLive: (isLive: boolean) => void): Hints =>
  (onHint, watch) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const leave = service.subscribeNotificationEvents(
      ({ context_id, reason }) => {
        if (context_id !== acting.context_id) return;
        // The network's return says nothing about the channel.
        if (reason !== 'online') onLive(true);
        timer ??= setTimeout(() => {
          timer = undefined;
          onHint();
        }, debounceMs);
      },
      {
        ...acting,
        onError: () => onLive(false),
        onClose(reason) {
          clearTimeout(timer);
          onLive(false);
          watch.onClose(reason);
        },
        onBack: watch.onBack,
      },
    );
    leave.ready.then(
      () => onLive(true),
      () => {},
    );
    return leave;
  };
