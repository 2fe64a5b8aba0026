/*
 * Decides who may act on the activity of a context, and whether a page of posts belongs to the
 * list it was asked for. The page check builds its cursor rule from the list's own scope, so a
 * cursor of another account, context or preview setting does not fit.
 */
import { also, exact, oneOf, text, uuidString } from '#core/data/exact.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { FeedPage } from '#features/posts/adapter/post.records.ts';

export const ownPostsPageSize = 20;

export function canActOnOwnActivity(
  accountId: string | null | undefined,
  { isReady, context_type, context_id, role }: ActiveContext,
): boolean {
  // A company lets three roles through, any other context its `owner` alone: `admin` passes for a
  // company and fails for a worker.
  const roles = context_type === 'company' ? ['owner', 'admin', 'recruiter'] : ['owner'];
  return Boolean(accountId && isReady && context_type && context_id) && roles.includes(role ?? '');
}

export interface OwnPostsList {
  scope: PostScope;
  /** The posts come with what happened to them lately. */
  activityPreview: boolean;
}

const ownPostsCursor = ({ scope, activityPreview }: OwnPostsList) =>
  exact({
    scope: exact({
      account_id: oneOf(scope.accountId),
      author_context_type: oneOf(scope.contextType),
      author_context_id: oneOf(scope.contextId),
      viewer_context_type: oneOf(scope.contextType),
      viewer_context_id: oneOf(scope.contextId),
      ...(activityPreview && ({ activity_preview: oneOf(true) } as object)),
    }),
    created_date: also(text(1), (date) => !Number.isNaN(Date.parse(date))),
    id: uuidString,
  });

export const isOwnPostsCursor = (value: unknown, list: OwnPostsList) => ownPostsCursor(list)(value);

/** Nobody else's posts, and no cursor that would load the same page for ever. */
export function isOwnPostsPage(page: FeedPage, list: OwnPostsList, from: unknown): boolean {
  const { items, has_more, next_cursor: next } = page;
  const { contextType, contextId } = list.scope;
  const areOwn = items.every(
    (post) => post.author_context_type === contextType && post.author_context_id === contextId,
  );
  // A repeated id makes the set smaller than the list: two items with one id give 1 < 2, and the
  // page is refused.
  const ids = new Set(items.map(({ id }) => id));
  if (!areOwn || ids.size < items.length || ids.size > ownPostsPageSize) return false;
  if (!has_more) return next === null;
  const isCursor = ownPostsCursor(list);
  // The cursor must name the last post shown, so an empty page that claims to have more is refused
  // as well.
  if (!isCursor(next) || next.id !== items.at(-1)?.id) return false;
  // A first page starts from null, which is no cursor, so there is nothing to compare.
  return !isCursor(from) || from.id !== next.id || from.created_date !== next.created_date;
}
