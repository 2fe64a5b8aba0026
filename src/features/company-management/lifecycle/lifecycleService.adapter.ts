import { sendWindowEvent } from '#core/page/windowEvents.ts';
import {
  isFinalLifecycleFailure,
  type LifecycleCommand,
  lifecycleReadActions,
  type LifecycleReceipt,
} from './lifecycle.records.ts';

interface LifecycleAdapter {
  manageLifecycle(
    command: LifecycleCommand,
    options: { expectedAccountId: string },
  ): Promise<LifecycleReceipt>;
}

interface Operation {
  body: LifecycleCommand;
  /** While it is being sent, and for good once it was confirmed. */
  reply: Promise<LifecycleReceipt> | null;
  isConfirmed: boolean;
}

/** The person leaves a company of their own will: nobody tells them that others did it. Null takes it back. */
export const giveUp = (company_id: string | null) =>
  sendWindowEvent('vesk:company-given-up', { company_id });

const refusal = (status: number, code: string) => Object.assign(new Error(code), { status, code });

/**
 * Holds an account's one unacknowledged command. It lives as long as the page, because closing a
 * company takes away the very screen that sent it.
 */
export function createCompanyLifecycleService(adapter: LifecycleAdapter) {
  let bound: string | null = null;
  let pending: Operation | null = null;

  async function send(operation: Operation, expectedAccountId: string) {
    const { body } = operation;
    // Before it is sent: the company's hints may end sooner than the reply arrives, if one does.
    if (body.action === 'close') giveUp(body.company_id);
    try {
      const reply = await Promise.resolve().then(() =>
        adapter.manageLifecycle(body, { expectedAccountId }),
      );
      operation.isConfirmed = true;
      return reply;
    } catch (failure) {
      operation.reply = null;
      if (isFinalLifecycleFailure(failure)) {
        if (pending === operation) pending = null;
        giveUp(null);
      }
      throw failure;
    }
  }

  return Object.freeze({
    async manageLifecycle(command: LifecycleCommand, options: { expectedAccountId: string }) {
      const { expectedAccountId } = options;
      if (!expectedAccountId) throw refusal(400, 'ACCOUNT_REQUIRED');
      bound ??= expectedAccountId;
      if (lifecycleReadActions.has(command.action)) {
        return adapter.manageLifecycle(command, { expectedAccountId });
      }
      if (bound !== expectedAccountId) throw refusal(409, 'ACCOUNT_CHANGED');
      if (pending && JSON.stringify(pending.body) !== JSON.stringify(command)) {
        throw refusal(409, 'OPERATION_RECONCILIATION_REQUIRED');
      }
      pending ??= { body: Object.freeze({ ...command }), reply: null, isConfirmed: false };
      return (pending.reply ??= send(pending, expectedAccountId));
    },
    bindAccount(accountId: string | null): void {
      if (accountId !== bound) pending = null;
      bound = accountId;
    },
    pendingOperation: (accountId: string) => (accountId === bound && pending?.body) || null,
    /** Of the pending command, while it is on its way. Sent again, that gets this very answer. */
    comingReply: () => pending?.reply ?? null,
    acknowledgeOperation(operationId: string | undefined, accountId: string): void {
      const isDone = pending?.isConfirmed && pending.body.operation_id === operationId;
      if (isDone && accountId === bound) pending = null;
    },
  });
}

export type CompanyLifecycleService = ReturnType<typeof createCompanyLifecycleService>;
