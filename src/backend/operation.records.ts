import { createBackendError } from '#core/data/errors.ts';
import type { Rule } from '#core/data/exact.ts';
import { isPlainDataObject, isRecord, type PlainRecord } from '#core/data/guards.ts';

/** One thing that a command says: the members that may carry it, and what is sent of them. */
export interface Part {
  readonly members: readonly string[];
  /** Refuses the command by throwing. `sent` is what the parts before this one gave. */
  read(command: PlainRecord, sent: PlainRecord): object;
  /** May be missing even where a command must be complete. */
  readonly optional?: boolean;
}

export interface Manner {
  /** The code for a command with members that no part knows, and for one that is no record. */
  refusal: string;
  noRecord?: string;
  /** Read before unknown members are refused, where another error must come first. */
  first?: readonly Part[];
  /** `all`: none may be missing. `any`: unknown ones are ignored. */
  members?: 'all' | 'any';
  /** Lets a procedure's reply that carries an `error` member count as data. */
  acceptDataError?: (data: unknown) => boolean;
  /** What a file is called on its way: never as on the device, which may say whose it is. */
  fileName?: string;
}

/**
 * An operation as data. Its parts are read in their order, so the first fault decides the error;
 * together they also say which members a command may have.
 */
export interface Operation extends Manner {
  readonly to: 'rpc' | 'edge' | 'publicRpc';
  readonly name: string;
  readonly parts: readonly Part[];
}

const operationOn =
  (to: Operation['to']) =>
  (name: string, refusal: string, parts: readonly Part[], manner?: Partial<Manner>): Operation => ({
    to,
    name,
    refusal,
    parts,
    ...manner,
  });
/** A procedure of the database. */
export const rpc = operationOn('rpc');
/** A server function. */
export const edge = operationOn('edge');
/** For somebody who need not be signed in. */
export const publicRpc = operationOn('publicRpc');

/** Which operation a command means, by what it says. */
type Choose = (command: PlainRecord) => Operation;
export type OperationChoice = Operation | Choose;

export const chooseOperation = (choice: OperationChoice, command: unknown): Operation =>
  typeof choice === 'function' ? choice(isRecord(command) ? command : {}) : choice;

interface ActionNaming {
  /** Meant when a command names no action. */
  usual?: string;
  /** The member that names it. */
  member?: string;
  status?: number;
}

/** One operation for each action that a command can name; any other is refused. */
export function byAction(
  actions: Readonly<Record<string, Operation>>,
  refusal: string,
  { usual, member = 'action', status = 400 }: ActionNaming = {},
): Choose {
  return ({ [member]: action = usual }) => {
    if (typeof action !== 'string' || !Object.hasOwn(actions, action)) {
      throw createBackendError(status, refusal);
    }
    const operation = actions[action]!;
    return { ...operation, parts: [part([member], () => ({ action })), ...operation.parts] };
  };
}

/** Operations that the backend does not have yet: they fail, whatever they are given. */
export const notMigrated = <const N extends string>(names: readonly N[], code: (of: N) => string) =>
  Object.fromEntries(
    names.map((name): [string, OperationChoice] => [
      name,
      () => {
        throw createBackendError(501, code(name));
      },
    ]),
  ) as Readonly<Record<N, OperationChoice>>;

/** What is sent of a command, or the error that refuses it. */
export function payloadOf(operation: Operation, command: unknown): PlainRecord {
  const { first = [], parts, refusal, noRecord = refusal } = operation;
  if (!isPlainDataObject(command)) throw createBackendError(400, noRecord);
  const sent: PlainRecord = {};
  const read = (some: readonly Part[]) => {
    for (const part of some) Object.assign(sent, part.read(command, sent));
  };
  read(first);
  if (!hasFittingMembers(operation, command)) throw createBackendError(400, refusal);
  read(parts);
  return sent;
}

function hasFittingMembers({ first = [], parts, members }: Operation, command: PlainRecord) {
  const all = [...first, ...parts];
  const known = new Set(['expected_account_id', ...all.flatMap((part) => part.members)]);
  const needed = all.flatMap((part) => (part.optional ? [] : part.members));
  return (
    (members === 'any' || Object.keys(command).every((name) => known.has(name))) &&
    (members !== 'all' || needed.every((name) => Object.hasOwn(command, name)))
  );
}

export const part = (members: readonly string[], read: Part['read']): Part => ({ members, read });

/** Goes out with every command. */
export const always = (sent: object) => part([], () => sent);

/** Looked at, but of no use to the backend. */
export const unsent = (inner: Part): Part => ({
  ...inner,
  read(command, sent) {
    inner.read(command, sent);
    return {};
  },
});

/** Parts that a command may leave out, but only together. */
export const together = (...parts: readonly Part[]): Part => {
  const members = parts.flatMap((inner) => inner.members);
  return {
    members,
    optional: true,
    read: (command, sent) =>
      members.some((name) => command[name] !== undefined)
        ? Object.assign({}, ...parts.map((inner) => inner.read(command, sent)))
        : {},
  };
};

/** What must hold between members. */
export const check = (test: (sent: PlainRecord, command: PlainRecord) => boolean, code: string) =>
  part([], (command, sent) => {
    if (!test(sent, command)) throw createBackendError(400, code);
    return {};
  });

export const refused = (members: readonly string[], code: string, status = 400) =>
  together(
    part(members, () => {
      throw createBackendError(status, code);
    }),
  );

/** A member that must fit its rule. */
export const needed = (name: string, rule: Rule<unknown>, code: string, status = 400) =>
  part([name], ({ [name]: value }) => {
    if (!rule(value)) throw createBackendError(status, code);
    return { [name]: value };
  });
export const given = (...rule: Parameters<typeof needed>) => together(needed(...rule));
