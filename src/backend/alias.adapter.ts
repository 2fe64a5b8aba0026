/*
 * Turns three alias questions into backend calls through one shared caller. Resolving a name goes
 * out as a public call, while the other two pass on the account they expect. The replies come back
 * as `unknown`, so callers have to check their shape.
 */
import { takenAlias } from '#core/identity/aliasRules.ts';
import { type CallableClient, createBackendCaller } from './caller.ts';

interface ForAccount {
  expected_account_id?: string;
}

interface AliasStatusRequest extends ForAccount {
  context_id?: string;
  worker_profile_id?: string;
  workerId?: string;
  profile_id?: string;
}

interface AliasCheckRequest extends ForAccount {
  alias: string;
  /** Whose own alias does not count as taken. */
  exclude?: {
    workerProfileId?: string;
    worker_profile_id?: string;
    companyId?: string;
    company_id?: string;
  };
}

/** The public alias of workers and companies: whom it names, and whether it is free. */
export function createAliasAdapter(client: CallableClient) {
  const backend = createBackendCaller(client);
  return Object.freeze({
    async resolvePublic({ alias }: { alias: string }): Promise<unknown> {
      const name = alias.trim().replace(/^@/, '').toLowerCase();
      const { data } = await backend.publicRpc('resolve_public_alias', { alias: name });
      return data;
    },
    async getWorkerStatus(request: AliasStatusRequest): Promise<unknown> {
      const { context_id, worker_profile_id, workerId, profile_id } = request;
      // `??` skips only null and undefined, so an empty `context_id` would still win over the ids
      // after it.
      const { data } = await backend.rpc(
        'get_worker_alias_status',
        { context_id: context_id ?? worker_profile_id ?? workerId ?? profile_id },
        { expectedAccountId: request.expected_account_id },
      );
      return data;
    },
    async checkAvailability({ alias, exclude, ...request }: AliasCheckRequest): Promise<unknown> {
      const { data } = await backend.rpc(
        'check_alias_availability',
        {
          alias,
          exclude: {
            workerProfileId: exclude?.workerProfileId ?? exclude?.worker_profile_id,
            companyId: exclude?.companyId ?? exclude?.company_id,
          },
        },
        {
          expectedAccountId: request.expected_account_id,
          // The reply must repeat the alias exactly as sent, and here it is sent without trimming
          // or lowercasing.
          acceptDataError: (reply) => takenAlias(reply) && reply.alias === alias,
        },
      );
      return data;
    },
  });
}
