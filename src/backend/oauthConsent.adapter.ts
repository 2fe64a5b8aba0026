import type { CallOptions } from '#core/data/currency.ts';
import { createBackendError } from '#core/data/errors.ts';
import { type CallableClient, createBackendCaller } from './caller.ts';

interface ForAccount {
  expectedAccountId: string;
}

/** Sent again unchanged until its answer is known; the fingerprint is that of the request shown. */
export interface ConsentDecision extends ForAccount {
  authorizationId: string;
  decision: 'approve' | 'deny';
  requestFingerprint: string;
}

type Options = Pick<CallOptions, 'assertCurrent'>;

/** Other applications that ask to sign people in with their Quillorant account. */
export function createOAuthConsentAdapter(client: CallableClient) {
  const backend = createBackendCaller(client);
  const send =
    <C extends ForAccount>(action: string) =>
    async ({ expectedAccountId, ...command }: C, { assertCurrent }: Options = {}) => {
      if (!expectedAccountId) throw createBackendError(400, 'OAUTH_ACCOUNT_REQUIRED');
      const { data } = await backend.edge(
        'oauth-consent',
        { action, expectedAccountId, ...command },
        { expectedAccountId, assertCurrent },
      );
      return data;
    };
  return Object.freeze({
    getRequest: send<ForAccount & { authorizationId: string }>('get'),
    decide: send<ConsentDecision>('decide'),
    listGrants: send<ForAccount>('grants'),
    revokeGrant: send<ForAccount & { clientId: string }>('revoke'),
  });
}

export type OAuthConsentService = ReturnType<typeof createOAuthConsentAdapter>;
