/*
 * Cleans the typed query and describes the reply that the connection search accepts. The rule for
 * a page is built from the question itself, so a reply for another context or query fails the
 * check.
 */
import {
  also,
  type Checked,
  contextType,
  flag,
  having,
  maybe,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isContextId } from '#core/data/guards.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';

export const connectionPageSize = 50;
/**
 * The second trim removes a space left at the end by the cut: 79 letters, a space and more text
 * become just the 79 letters.
 */
export const connectionQuery = (typed: string) => typed.trim().slice(0, 80).trim();

const words = maybe(text());

/**
 * The other party comes twice, nested and as flat fields, and a row passes only if the two agree.
 */
const connectionRow = also(
  having({
    id: text(1),
    status: oneOf('accepted'),
    conversation_id: nullable(also(text(), isContextId)),
    other: having({
      context_type: contextType,
      context_id: text(1),
      name: words,
      alias: words,
      label: words,
      avatar: words,
      avatar_asset_id: words,
      is_verified: maybe(flag),
      is_online: maybe(flag),
    }),
    other_context_type: contextType,
    other_context_id: text(1),
  }),
  ({ other, other_context_type, other_context_id }) =>
    other.context_type === other_context_type && other.context_id === other_context_id,
);
export type ConnectionRow = Checked<typeof connectionRow>;

/** The page that was asked for, and one that leads on. */
export const connectionPage = (scope: ProfileTarget, query: string, cursor: string | undefined) =>
  having({
    success: oneOf(true),
    context: having({ type: oneOf(scope.context_type), id: oneOf(scope.context_id) }),
    view: oneOf('accepted'),
    search: having({ query: oneOf(query) }),
    items: wholeList(
      also(connectionRow, ({ other }) => !isSameContext(other, scope)),
      connectionPageSize,
    ),
    pagination: also(
      having({ has_more: flag, next_cursor: words }),
      ({ has_more, next_cursor }) => !has_more || (Boolean(next_cursor) && next_cursor !== cursor),
    ),
  });
