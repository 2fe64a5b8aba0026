import { checkReply, type Checked, type Rule } from '#core/data/exact.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { OperationChoice } from './operation.records.ts';

/** A request together with its reply: takes a `Command`, gives a checked `Value`. */
export interface Call<Command, Value> {
  readonly request: OperationChoice;
  /** Members that go with every command and override its own, such as the action. */
  readonly fixed: object;
  /** The value of a reply, or the error of one that cannot be trusted. */
  read(data: unknown, command: Command): Value;
  /** What must hold between reply and command: that it is about the post that was asked for. */
  where(test: (reply: Value, command: Command) => boolean, code?: string): Call<Command, Value>;
  /** What callers get in place of the reply. */
  gives<Next>(make: (reply: Value, command: Command) => Next): Call<Command, Next>;
}

/** A call whose value has the type that belongs to the command's action. */
interface ActionCall<Command, Values> extends Call<Command, Values[keyof Values]> {
  readonly actions: readonly (keyof Values)[];
}

type ActionOf<Command> = Command extends { action: infer Action extends string } ? Action : never;

/**
 * Gives a request the type of its command and the rule of its reply. A reply that breaks the rule
 * fails with 503 and `code`.
 */
export function call<Command extends object>(request: OperationChoice, fixed: object = {}) {
  function reading<Value>(read: Call<Command, Value>['read'], usual: string): Call<Command, Value> {
    return {
      request,
      fixed,
      read,
      where: (test, code = usual) =>
        reading((data, command) => {
          const reply = read(data, command);
          if (!test(reply, command)) throw createBackendError(503, code);
          return reply;
        }, usual),
      gives: (make) => reading((data, command) => make(read(data, command), command), usual),
    };
  }
  const repliesTo = <Value>(ruleOf: (command: Command) => Rule<Value>, code: string) =>
    reading((data, command) => checkReply(ruleOf(command), data, code), code);

  return {
    replies: <Value>(rule: Rule<Value>, code: string) => repliesTo(() => rule, code),
    /** For a rule that is made of the command: `({ limit }) => list(item, limit)`. */
    repliesTo,
    /** One rule for each action. */
    repliesByAction<Rules extends Record<ActionOf<Command>, Rule<unknown>>>(
      rules: Rules,
      code: string,
    ) {
      const ruleOf = (command: Command) => rules[(command as { action: ActionOf<Command> }).action];
      return { ...repliesTo(ruleOf, code), actions: Object.keys(rules) } as unknown as ActionCall<
        Command,
        { [Action in keyof Rules]: Checked<Rules[Action]> }
      >;
    },
    /** For a reply that a function of its own checks, which throws its own errors. */
    readsWith: <Value>(read: (data: unknown, command: Command) => Value) =>
      reading(read, 'INVALID_REPLY'),
    /** One such function for each action. */
    readsByAction<
      Readers extends {
        [Action in ActionOf<Command>]: (
          data: unknown,
          command: Command & { action: Action },
        ) => unknown;
      },
    >(readers: Readers) {
      const byAction = readers as Record<string, Call<Command, unknown>['read']>;
      const read = (data: unknown, command: Command) =>
        byAction[(command as { action: string }).action]!(data, command);
      return {
        ...reading(read, 'INVALID_REPLY'),
        actions: Object.keys(readers),
      } as unknown as ActionCall<
        Command,
        { [Action in ActionOf<Command>]: ReturnType<Readers[Action]> }
      >;
    },
  };
}

/** For `where`: the reply repeats these members of the command. */
export const echoes =
  <const Name extends string>(...names: readonly Name[]) =>
  (reply: { [N in Name]?: unknown }, command: { [N in Name]?: unknown }) =>
    names.every((name) => reply[name] === command[name]);

/** What a caller can add to a command. */
export interface CallGuard {
  /** Ends the call, by throwing, when whoever asked is gone. */
  assertCurrent?: (() => void) | undefined;
  /** For a command that does not name `expected_account_id` itself. */
  expectedAccountId?: string | undefined;
  /** Only server functions can be aborted. */
  signal?: AbortSignal | undefined;
}

/** A row of a table. A request without a reply gives `{ data: unknown }`, for adapters only. */
export type Row = Pick<Call<never, unknown>, 'request' | 'fixed' | 'read'> | OperationChoice;

type Pinned<Command> = Command & { expected_account_id?: string };

type FunctionOf<R> =
  R extends ActionCall<infer Command, infer Values>
    ? <Action extends keyof Values>(
        command: Pinned<Command> & { action: Action },
        guard?: CallGuard,
      ) => Promise<Values[Action]>
    : R extends Call<infer Command, infer Value>
      ? (command: Pinned<Command>, guard?: CallGuard) => Promise<Value>
      : (command: object, guard?: CallGuard) => Promise<{ data: unknown }>;

/** The functions that a table of rows becomes: the type of a service. */
export type Operations<Table> = { readonly [Name in keyof Table]: FunctionOf<Table[Name]> };
