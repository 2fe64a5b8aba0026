import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createDigestAdapter = unbuiltAdapter('DIGEST', 'decision_support.digest');
export const createPremiumAdapter = unbuiltAdapter('PREMIUM', 'premium.context');
export const createNotificationAdapter = unbuiltAdapter(
  'NOTIFICATION',
  'notification.inbox',
  'notification.push',
);
export const createPrivacyAdapter = unbuiltAdapter('PRIVACY', 'privacy.requests');
