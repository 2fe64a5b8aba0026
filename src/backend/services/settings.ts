import { createPrivacyFacade } from '../facades/privacy.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/settings/settings.adapter.ts');

/** The plans, and what people ask about their own data. */
export function settingsServices({ client, options }: Wiring) {
  const { resolve, given } = planCapabilities(
    {
      'premium.context': lazy(adapters, (m) => m.createPremiumAdapter(client)),
      'privacy.requests': lazy(adapters, (m) => m.createPrivacyRequestsAdapter(client)),
    },
    { 'premium.context': options.premiumEnabled },
  );
  return {
    premiumService: given('premium.context'),
    privacyService: createPrivacyFacade(resolve('privacy.requests')),
  };
}
