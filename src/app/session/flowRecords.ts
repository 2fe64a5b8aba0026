import type { SessionStorage } from '#backend/client.records.ts';
import { codeError } from '#core/data/errors.ts';
import { exact, nullable, oneOf, text } from '#core/data/exact.ts';
import type { CodeKind } from './session.records.ts';

const leaving = 'sign-out:';
const recoveryRecord = exact({ kind: oneOf('recovery', 'signup'), accountId: nullable(text()) });

/**
 * Two notes beside the session that survive a reload. The recovery record makes a session count as
 * a password recovery, or as a registration whose password is still to be chosen, and not as a
 * sign-in. The return mark stands while an outside sign-in is being completed or undone: a session
 * found beside it is nobody's yet. It names the account that signs out, so that this can be finished
 * after a reload.
 */
export function createFlowRecords(storage: SessionStorage, recoveryKey: string) {
  const returnKey = `${recoveryKey}-oauth-consumption`;
  return Object.freeze({
    async readRecoveryRecord(): Promise<{ kind: CodeKind; accountId: string | null } | null> {
      const stored = await storage.getItem(recoveryKey);
      if (stored === null) return null;
      const record: unknown = JSON.parse(stored);
      if (!recoveryRecord(record)) throw codeError('RECOVERY_ACCOUNT_CHANGED');
      return record;
    },
    async writeRecoveryRecord(kind: CodeKind, accountId: string | null) {
      await storage.setItem(recoveryKey, JSON.stringify({ kind, accountId }));
    },
    async removeRecoveryRecord() {
      await storage.removeItem(recoveryKey);
    },
    hasReturnMark: async () => (await storage.getItem(returnKey)) !== null,
    async readLeavingAccount(): Promise<string | null> {
      const mark = await storage.getItem(returnKey);
      return mark?.startsWith(leaving) ? mark.slice(leaving.length) : null;
    },
    async setReturnMark(leavingAccountId: string | null = null) {
      await storage.setItem(returnKey, leavingAccountId ? leaving + leavingAccountId : 'oauth');
    },
    async removeReturnMark() {
      await storage.removeItem(returnKey);
    },
  });
}

export type FlowRecords = ReturnType<typeof createFlowRecords>;
