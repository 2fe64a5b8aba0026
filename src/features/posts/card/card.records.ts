import type { PostScope } from '#core/identity/actingScope.ts';
import { formatDate, formatDayOfYear, parseInstant } from '#core/display/format.ts';
import type { PostAuthor, PostRecord } from '../adapter/post.records.ts';

export const isRepost = ({ is_repost, type }: PostRecord) =>
  is_repost === true || type === 'repost';

/**
 * What somebody means who saves, shares or reports a post: a repost without words only shows its original,
 * which stays when the repost is taken back.
 */
export const subjectOf = (post: PostRecord): PostRecord =>
  (isRepost(post) && !post.content && !post.repost_text && post.original_post) || post;

/** 5 mar · 14:05, with the year once it is over. */
export function postDateLabel({ created_date }: Pick<PostRecord, 'created_date'>): string {
  const date = parseInstant(created_date);
  return date ? `${formatDayOfYear(date)} · ${formatDate(date, 'time')}` : '';
}

/** Whom a post is labelled with, also when it came without its author's card. */
export function postAuthorOf(post: PostRecord): PostAuthor {
  const { _author: card } = post;
  const context_type = card?.context_type ?? post.author_context_type ?? 'worker';
  const usual = context_type === 'company' ? 'Azienda' : 'Professionista';
  return {
    ...card,
    context_type,
    context_id: card?.context_id ?? post.author_context_id,
    name: card?.name || post.creator_full_name || usual,
  };
}

export const roleOf = ({ context_type }: Pick<PostAuthor, 'context_type'>) =>
  context_type === 'company' ? 'Azienda' : 'Lavoratore';

/** What the place that shows the card can do with posts. */
interface CardOffers {
  edit: boolean;
  delete: boolean;
  hide: boolean;
  report: boolean;
}

/**
 * What the person may do with a post, of what the place offers. The backend says who may manage it;
 * a company's post is not its owner's as a worker, so authors are compared as contexts.
 */
export function commandsFor(
  post: PostRecord,
  scope: PostScope | null,
  offers: CardOffers,
): CardOffers {
  const { author_context_type: type, author_context_id: id } = post;
  const isOwner = (one: PostRecord) =>
    scope?.contextType === one.author_context_type && scope?.contextId === one.author_context_id;
  const isOwn = isOwner(post) || isOwner(subjectOf(post));
  const isKnown = scope !== null && !post._optimistic;
  const canManage = isKnown && post.can_edit === true;
  return {
    edit: canManage && offers.edit,
    delete: canManage && offers.delete,
    hide: isKnown && offers.hide,
    report: isKnown && !isOwn && Boolean(type && id) && offers.report,
  };
}
