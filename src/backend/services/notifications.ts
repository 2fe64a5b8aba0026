import { createDigestFacade } from '../facades/actions.ts';
import { createPrivacyFacade } from '../facades/privacy.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/notifications/notifications.adapter.ts');

/** The inbox, and what the settings and the plans need. */
export function notificationServices({ client, options, live }: Wiring) {
  const inbox = lazy(adapters, (m) => m.createNotificationAdapter(client));
  const { resolve, given } = planCapabilities(
    {
      'decision_support.digest': lazy(adapters, (m) => m.createDigestAdapter(client)),
      'notification.inbox': inbox,
      'notification.push': inbox,
      'notification.realtime': live,
      'premium.context': lazy(adapters, (m) => m.createPremiumAdapter(client)),
      'privacy.requests': lazy(adapters, (m) => m.createPrivacyRequestsAdapter(client)),
    },
    { 'premium.context': options.premiumEnabled },
  );
  return {
    digestService: createDigestFacade(resolve('decision_support.digest')),
    notificationService: Object.freeze({
      ...resolve('notification.inbox'),
      ...resolve('notification.realtime'),
      ...resolve('notification.push'),
    }),
    premiumService: given('premium.context'),
    privacyService: createPrivacyFacade(resolve('privacy.requests')),
  };
}
