import { createBackendCaller } from '#backend/caller.ts';
import type { SessionClient } from '#backend/client.records.ts';
import { findSession, type Session } from '#backend/session.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, exact, type Rule, uuid } from '#core/data/exact.ts';
import type { LinkCommand } from './session.records.ts';

interface ReceiptSource<Receipt extends LinkCommand> {
  procedure: string;
  receipt: Rule<Receipt>;
  invalidCommand: string;
  invalidReceipt: string;
  /** Throws when the adapter takes no commands any more. */
  assertUsable(): void;
  isBusy?(): boolean;
  /** Names everything that must stay the same while a command runs; null when it already ended. */
  epoch(): string | null;
}

const linkCommand = exact({ operation_id: uuid });

/**
 * Reads or cancels the receipt of a link that older versions offered. An answer counts only when
 * the account, its access token and the caller's view are the same before and after.
 */
export function createReceiptCommands<Receipt extends LinkCommand>(
  client: SessionClient,
  source: ReceiptSource<Receipt>,
) {
  const caller = createBackendCaller(client);
  let running = false;

  async function run(action: 'status' | 'cancel', command: LinkCommand): Promise<Receipt> {
    source.assertUsable();
    if (!linkCommand(command)) throw createBackendError(400, source.invalidCommand);
    if (running || source.isBusy?.()) throw createBackendError(409, 'AUTH_COMMAND_PENDING');
    running = true;
    try {
      const began = source.epoch();
      if (began === null) throw changed();
      const session = await readSession(client);
      const assertSame = async () => {
        const now = await readSession(client).catch(() => null);
        const same = now?.user.id === session.user.id && now.access_token === session.access_token;
        if (!same || source.epoch() !== began) throw changed();
      };
      await assertSame();
      const { data } = await caller.rpc(
        source.procedure,
        { action, operation_id: command.operation_id },
        { expectedAccountId: session.user.id, expectedAccessToken: session.access_token },
      );
      await assertSame();
      const receipt = checkReply(source.receipt, data, source.invalidReceipt);
      if (receipt.operation_id !== command.operation_id) {
        throw createBackendError(503, source.invalidReceipt);
      }
      return structuredClone(receipt);
    } finally {
      running = false;
    }
  }

  return {
    status: (command: LinkCommand) => run('status', command),
    cancel: (command: LinkCommand) => run('cancel', command),
  };
}

/** The stored session, or the error of a client that cannot read it or holds none. */
export async function readSession(client: SessionClient): Promise<Session> {
  const session = await findSession(client.auth).catch(() => {
    throw createBackendError(503, 'AUTH_SESSION_UNAVAILABLE');
  });
  if (!session?.user?.id || !session.access_token)
    throw createBackendError(401, 'SESSION_REQUIRED');
  return session;
}

const changed = () => createBackendError(409, 'ACCOUNT_CHANGED');
