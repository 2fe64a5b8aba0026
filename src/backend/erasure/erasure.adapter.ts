import type { CallOptions } from '#core/data/currency.ts';
import { createBackendError } from '#core/data/errors.ts';
import { tokenClaims } from '#core/identity/tokenClaims.ts';
import { type CallableClient, createBackendCaller } from '../caller.ts';
import {
  type ErasureCommand,
  type ErasureRequest,
  type ErasureStage,
  erasureCommand,
  erasureProgress,
  erasureRequest,
} from './erasure.records.ts';

interface ErasureGateway {
  projectRef: string;
  /** The project's public key: it also opens the gateway to a device that is signed out. */
  gatewayAnonKey: string;
  forgetErasedSession(of: { expectedAccountId: string }): Promise<void>;
}

interface ErasureReceipt {
  ok: true;
  job_id: string;
  stage: ErasureStage;
}

/** Plans, confirms and follows the erasure of the person's own account. */
export function createAccountErasureAdapter(client: CallableClient, gateway: ErasureGateway) {
  const backend = createBackendCaller(client);

  /** The session, if there is one; that of another account must not touch this erasure. */
  async function readOwnSession(accountId: string) {
    const { data } = await client.auth.getSession().then(undefined, () => {
      throw createBackendError();
    });
    if (data.session && data.session.user.id !== accountId) {
      throw createBackendError(409, 'ACCOUNT_CHANGED');
    }
    return data.session;
  }

  return Object.freeze({
    async manageAccountErasure(command: ErasureCommand, { expectedAccountId }: CallOptions) {
      if (!expectedAccountId) throw createBackendError(400, 'ACCOUNT_REQUIRED');
      if (!erasureCommand(command)) throw createBackendError(400, 'INVALID_ERASURE_COMMAND');
      return backend.rpc('manage_account_erasure', command, { expectedAccountId });
    },

    async executeAccountErasure(
      request: ErasureRequest,
      { expectedAccountId, assertCurrent }: CallOptions,
    ): Promise<ErasureReceipt> {
      if (!expectedAccountId || !erasureRequest(request)) {
        throw createBackendError(400, 'INVALID_ERASURE_COMMAND');
      }
      assertCurrent?.();
      const claims = tokenClaims(gateway.gatewayAnonKey);
      if (claims?.role !== 'anon' || claims.ref !== gateway.projectRef) {
        throw createBackendError(503, 'ERASURE_PUBLIC_GATEWAY_CONFIG_REQUIRED');
      }
      const session = await readOwnSession(expectedAccountId);
      assertCurrent?.();
      const changes = request.action === 'continue' || request.mode === 'admin_reset';
      const reply = await client.functions
        .invoke('account-erasure', {
          body: {
            ...request,
            ...(changes && session && { access_token: session.access_token }),
          },
          headers: { Authorization: `Bearer ${gateway.gatewayAnonKey}` },
        })
        .then(undefined, () => {
          throw createBackendError();
        });
      await readOwnSession(expectedAccountId);
      if (reply.error) {
        const { context } = reply.error as { context?: { status?: number } };
        throw createBackendError(context?.status);
      }
      assertCurrent?.();
      const { data } = reply;
      if (
        !erasureProgress(data) ||
        data.job_id !== request.job_id ||
        data.stage === 'unconfirmed'
      ) {
        throw createBackendError();
      }
      return { ok: true, job_id: data.job_id, stage: data.stage };
    },

    forgetErasedSession: (of: { expectedAccountId: string }) => gateway.forgetErasedSession(of),
  });
}

export type AccountErasureAdapter = Pick<
  ReturnType<typeof createAccountErasureAdapter>,
  'manageAccountErasure' | 'executeAccountErasure' | 'forgetErasedSession'
>;

/** A platform administrator's reset of somebody's account goes through the same gateway. */
export function createAdminAccountResetAdapter(client: CallableClient, gateway: ErasureGateway) {
  const backend = createBackendCaller(client);
  const { executeAccountErasure } = createAccountErasureAdapter(client, gateway);
  return Object.freeze({
    async manageAdminReset(command: object, options: CallOptions) {
      if (!options.expectedAccountId) throw createBackendError(400, 'ACCOUNT_REQUIRED');
      return backend.rpc('manage_admin_account_reset', command, options);
    },
    executeAdminReset: (command: Omit<ErasureRequest, 'mode'>, options: CallOptions) =>
      executeAccountErasure({ ...command, mode: 'admin_reset' }, options),
  });
}
