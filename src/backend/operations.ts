import type { CallOptions } from '#core/data/currency.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { BackendCaller, CallResult } from './caller.ts';
import { chooseOperation, type OperationChoice, payloadOf } from './operation.records.ts';

type Guard = Pick<CallOptions, 'assertCurrent'>;
type Send = (choice: OperationChoice, command: object, guard?: Guard) => Promise<CallResult>;

/**
 * Sends what an operation makes of a command; a refused one never leaves. `around` can put a request
 * into a wider one.
 */
export function createOperationSender(
  caller: BackendCaller,
  around: (
    payload: PlainRecord,
    request: () => Promise<CallResult>,
    options: CallOptions,
  ) => Promise<CallResult> = (_payload, request) => request(),
): Send {
  return async (choice, command, { assertCurrent } = {}) => {
    const operation = chooseOperation(choice, command);
    const payload = payloadOf(operation, command);
    const { expected_account_id: expectedAccountId } = command as { expected_account_id?: string };
    const options = { expectedAccountId, assertCurrent };
    const request = () => caller[operation.to](operation.name, bodyOf(payload), options);
    return around(payload, request, options);
  };
}

/** A table of operations as functions. */
export function bindOperations<T extends Readonly<Record<string, OperationChoice>>>(
  send: Send,
  table: T,
) {
  const bound = Object.entries(table).map(([name, operation]) => [
    name,
    (command: object, guard?: Guard) => send(operation, command, guard),
  ]);
  return Object.fromEntries(bound) as {
    readonly [Name in keyof T]: (command: object, guard?: Guard) => Promise<CallResult>;
  };
}

/** A file travels in a form, after everything that says what it is. */
function bodyOf({ file, ...members }: PlainRecord): object | FormData {
  if (!(file instanceof Blob)) return members;
  const form = new FormData();
  for (const [name, value] of Object.entries(members)) form.append(name, String(value));
  form.append('file', file, 'image');
  return form;
}
