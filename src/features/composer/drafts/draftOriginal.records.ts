/*
 * Turns a published post into the frozen starting point of an edit draft, or throws when the
 * acting context may not edit it. Ownership, completeness and the backend's own marks are checked
 * first, then the ids of the pictures, and only then is anything copied. An edit of the audience
 * alone yields a reduced record.
 */
import { codeError } from '#core/data/errors.ts';
import { having, integer, oneOf, uuidString } from '#core/data/exact.ts';
import { isUuidString } from '#core/data/guards.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { mentionsFromPost, type PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostPollQuestion, PostRecord } from '#features/posts/adapter/post.records.ts';
import { type Audience, isAudience } from '../workflow/postWorkflow.records.ts';
import { freezeDraftValue } from './draftValues.records.ts';

/** The published post that an edit draft changes, as it was when the draft began. */
export interface PostDraftOriginal {
  readonly id: string;
  /**
   * An update is acknowledged only if it returns this number plus one: from 4 it must come back as
   * 5.
   */
  readonly revision: number;
  readonly privacy: Audience;
  readonly content: string;
  readonly poll: PostPollQuestion | null;
  readonly media: readonly { id: string; order: number }[];
  readonly mentions?: readonly PostMention[];
  readonly poll_key?: string | null;
  readonly original_post_id?: string;
}

const editable = having({
  id: uuidString,
  revision: integer(1),
  can_edit: oneOf(true),
  status: oneOf('approved'),
  privacy: isAudience,
});

/** Fails for a post that this context may not edit. Of a repost only the audience can change. */
export function toPostDraftOriginal(
  post: PostRecord,
  scope: ScopeRef,
  audienceOnly = false,
): PostDraftOriginal {
  const { original_post_id: reposted, poll } = post;
  // Widened to `object` so that `id`, `revision` and `privacy` can be read below only because
  // `editable` has checked them.
  const rights: object = post;
  const isOwn =
    post.author_context_type === scope.context_type && post.author_context_id === scope.context_id;
  const mayChange = !reposted || (audienceOnly && isUuidString(reposted));
  // An incomplete post will do for an audience edit, which takes over none of its content.
  const isWhole = audienceOnly || !post._incomplete;
  if (!isOwn || !mayChange || !isWhole || !editable(rights))
    throw codeError('POST_DRAFT_ORIGINAL_REQUIRED');
  // A picture without a numeric `order` gets its place in the list, so the third one gets 2.
  const media = (post.media ?? []).map((image, position) => ({
    id: image.id,
    order: 'order' in image && typeof image.order === 'number' ? image.order : position,
  }));
  // Runs ahead of the audience branch, so a malformed picture id refuses that edit too.
  if (!media.every(({ id }) => isUuidString(id))) {
    throw codeError('POST_DRAFT_ORIGINAL_MEDIA_INVALID');
  }
  const { id, revision, privacy } = rights;
  // The empty content, media and poll mean that they were not taken over, not that the post has
  // none.
  const bare = { id, revision, privacy, content: '', media: [], poll: null };
  if (audienceOnly) {
    return freezeDraftValue(reposted ? { ...bare, original_post_id: reposted } : bare);
  }
  return freezeDraftValue({
    ...bare,
    content: post.content ?? '',
    mentions: mentionsFromPost(post),
    poll_key: post.poll_key ?? null,
    poll: poll ? { question: poll.question, options: poll.options } : null,
    media,
  });
}
