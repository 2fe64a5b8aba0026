import type { createAdminAccountResetAdapter } from '#backend/erasure/erasure.adapter.ts';
import type { CallOptions } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import {
  type AdminAccountResetService,
  checkAdminResetReply,
  resetJobRequest,
  type ResetJobRequest,
  resetManageRequest,
  type ResetManageRequest,
} from './reset.records.ts';

const invalidRequest = () => codeError('RESET_REQUEST_INVALID', { status: 400 });

/** Plans and confirmations go to a procedure; the erasure itself to the server function. */
export function createAdminAccountResetService(
  adapter: ReturnType<typeof createAdminAccountResetAdapter>,
): AdminAccountResetService {
  const manage = (action: string) => async (request: ResetManageRequest, options: CallOptions) => {
    if (!resetManageRequest(request)) throw invalidRequest();
    const { data } = await adapter.manageAdminReset({ action, ...request }, options);
    return checkAdminResetReply(data);
  };
  const execute =
    (action: 'continue' | 'status') => async (request: ResetJobRequest, options: CallOptions) => {
      if (!resetJobRequest(request)) throw invalidRequest();
      const command = { action, job_id: request.job_id, capability: request.token };
      return checkAdminResetReply(await adapter.executeAdminReset(command, options));
    };
  return Object.freeze({
    prepare: manage('prepare'),
    confirm: manage('confirm'),
    recover: manage('recover'),
    resume: execute('continue'),
    status: execute('status'),
  });
}
