import type { CallOptions } from '#core/data/currency.ts';
import { readingReplyOf } from '#core/data/refusedReply.ts';
import { isPlainDataObject, type PlainRecord } from '#core/data/guards.ts';
import type { CallGuard, Operations, Row } from './call.records.ts';
import {
  type BackendCaller,
  type CallableClient,
  type CallResult,
  createBackendCaller,
} from './caller.ts';
import { chooseOperation, type OperationChoice, payloadOf } from './operation.records.ts';

type Send = (choice: OperationChoice, command: object, guard?: CallGuard) => Promise<CallResult>;

/** A table of calls as functions: all that most adapters are. */
export const createOperations = <T extends Readonly<Record<string, Row>>>(
  client: CallableClient,
  table: T,
) => bindOperations(createOperationSender(createBackendCaller(client)), table);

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
  return async (choice, command, guard = {}) => {
    const operation = chooseOperation(choice, command);
    const payload = payloadOf(operation, command);
    const { expected_account_id: expectedAccountId = guard.expectedAccountId } = command as {
      expected_account_id?: string;
    };
    const { assertCurrent, signal } = guard;
    const { to, name, acceptDataError, fileName } = operation;
    const options = { expectedAccountId, assertCurrent };
    const body = () => bodyOf(payload, fileName);
    const request = () =>
      to === 'rpc' || to === 'edge'
        ? caller[to](name, body(), { ...options, signal, acceptDataError })
        : caller[to](name, body());
    return around(payload, request, options);
  };
}

/** The same as `createOperations`, with a sender of one's own. */
export function bindOperations<T extends Readonly<Record<string, Row>>>(send: Send, table: T) {
  const bind = (row: Row) => async (command: object, guard?: CallGuard) => {
    if (!('read' in row)) return send(row, command, guard);
    // What is no record must reach the request as it is, to be refused there.
    const whole = isPlainDataObject(command) ? { ...command, ...row.fixed } : command;
    const { data } = await send(row.request, whole, guard);
    const sent = withAction(row.request, whole);
    return readingReplyOf(nameOf(row.request, sent), () => row.read(data, sent as never));
  };
  const bound = Object.entries(table).map(([name, row]) => [name, bind(row)]);
  return Object.freeze(Object.fromEntries(bound)) as Operations<T>;
}

/** A command may leave its action to the request, but what the reply must say hangs on it. */
function withAction(request: OperationChoice, command: object): object {
  if ((command as { action?: unknown }).action !== undefined) return command;
  const operation = chooseOperation(request, command);
  const parts = [...(operation.first ?? []), ...operation.parts];
  // Where no command may name it, a command that did would be refused when its reply is compared.
  if (!parts.some(({ members }) => members.includes('action'))) return command;
  const { action } = payloadOf(operation, command);
  return action === undefined ? command : { ...command, action };
}

/** Such as "manage_post create". */
function nameOf(request: OperationChoice, command: object): string {
  const { action } = command as { action?: unknown };
  const { name } = chooseOperation(request, command);
  return typeof action === 'string' ? `${name} ${action}` : name;
}

/** A file travels in a form, after everything that says what it is. */
function bodyOf({ file, ...members }: PlainRecord, fileName = 'image'): object | FormData {
  if (!(file instanceof Blob)) return members;
  const form = new FormData();
  for (const [name, value] of Object.entries(members)) form.append(name, String(value));
  form.append('file', file, fileName);
  return form;
}
