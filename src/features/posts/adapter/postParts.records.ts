import {
  type Manner,
  type Operation,
  type Part,
  given,
  part,
  together,
} from '#backend/operation.records.ts';
import { integer, nullable, record } from '#core/data/exact.ts';
import { pickPostAlias, requirePostUuid, resolvePostContext } from './postCommands.records.ts';

const refusal = 'UNSUPPORTED_POST_FIELDS';

/** A command for a procedure. */
export const rpc = (name: string, parts: readonly Part[], manner?: Partial<Manner>): Operation => ({
  to: 'rpc',
  name,
  parts,
  refusal,
  ...manner,
});

/** A command for the server function that keeps the pictures. */
export const media = (parts: readonly Part[], manner?: Partial<Manner>): Operation => ({
  to: 'edge',
  name: 'post-media',
  parts,
  refusal,
  ...manner,
});

/** An id, which may also come under other names. */
export const id = (name: string, ...aliases: string[]) => {
  const names = [name, ...aliases];
  return part(names, (command) => ({ [name]: requirePostUuid(pickPostAlias(command, names)) }));
};
/** Null says the same as nothing. */
export const optionalId = (name: string) =>
  together(part([name], ({ [name]: it }) => (it === null ? {} : { [name]: requirePostUuid(it) })));

const contextUnder = (prefixes: readonly string[], sentAs = '') =>
  part(
    prefixes.flatMap((prefix) => [`${prefix}context_type`, `${prefix}context_id`]),
    (command) => {
      const { context_type, context_id } = resolvePostContext(command, prefixes);
      return { [`${sentAs}context_type`]: context_type, [`${sentAs}context_id`]: context_id };
    },
  );
export const context = contextUnder(['']);
/** Who acts, also under the name of their role. */
export const actor = (...roles: string[]) => contextUnder(['', 'actor_', ...roles]);
export const author = together(contextUnder(['author_'], 'author_'));
export const viewer = together(contextUnder(['viewer_'], 'viewer_'));
export const feedViewer = together(contextUnder(['', 'viewer_'], 'viewer_'));

/** Which page of a list; the codes are INVALID_…_LIMIT and INVALID_…_CURSOR. */
export const page = (list: string, max: number) => [
  given('limit', integer(1, max), `INVALID_${list}_LIMIT`),
  given('cursor', nullable(record), `INVALID_${list}_CURSOR`),
];
