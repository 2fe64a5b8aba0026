/*
 * Builds the notification inbox and the digest from one module. notificationService joins inbox,
 * push and the live subscription into one frozen object; `live` is already there, so subscribing
 * does not wait for the inbox adapter. Neither service has a switch.
 */
import { createDigestFacade } from '../facades/actions.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/notifications/notifications.adapter.ts');

/** The inbox and the personal digest. */
export function notificationServices({ client, live }: Wiring) {
  const inbox = lazy(adapters, (m) => m.createNotificationAdapter(client));
  const { resolve } = planCapabilities({
    'decision_support.digest': lazy(adapters, (m) => m.createDigestAdapter(client)),
    'notification.inbox': inbox,
    'notification.push': inbox,
    'notification.realtime': live,
  });
  return {
    digestService: createDigestFacade(resolve('decision_support.digest')),
    notificationService: Object.freeze({
      ...resolve('notification.inbox'),
      ...resolve('notification.realtime'),
      ...resolve('notification.push'),
    }),
  };
}
