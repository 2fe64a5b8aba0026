import type { BackendError } from '#core/data/errors.ts';
import type { Call, CallGuard } from './call.records.ts';
import { chooseOperation, type OperationChoice, payloadOf } from './operation.records.ts';

/** What an operation makes of a command: the request, or "400 CODE". */
export function outcomeOf(choice: OperationChoice, command: unknown) {
  try {
    const operation = chooseOperation(choice, command);
    return { [operation.name]: payloadOf(operation, command) };
  } catch (error) {
    const { status, code } = error as BackendError;
    return `${status} ${code}`;
  }
}

/** An operation whose backend is a function: what it answers passes the rule of the row. */
export const replying =
  <Command, Value>(
    row: Call<Command, Value>,
    backend: (command: never, guard?: CallGuard) => Promise<{ data: unknown }>,
  ) =>
  async (command: Command, guard?: CallGuard) =>
    row.read((await backend(command as never, guard)).data, { ...command, ...row.fixed });

/** Who acts. */
export const asWorker = { context_type: 'worker', context_id: 'w1', expected_account_id: 'a1' };
export const asCompany = { ...asWorker, context_type: 'company', context_id: 'c1' };
export const version = 'a'.repeat(64);
