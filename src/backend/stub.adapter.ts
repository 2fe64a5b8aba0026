import { unbuiltAdapter } from './unbuilt.ts';

export const createAccountErasureAdapter = unbuiltAdapter(
  'ACCOUNT_ERASURE',
  'privacy.account_erasure',
);
export const createAdminAccountResetAdapter = unbuiltAdapter(
  'ADMIN_ACCOUNT_RESET',
  'admin.account_reset',
);
export const createOAuthConsentAdapter = unbuiltAdapter('OAUTH_CONSENT', 'auth.oauth_consent');
