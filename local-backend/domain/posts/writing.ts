import {
  also,
  type Checked,
  contextType,
  exact,
  list,
  maybe,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import { isBlank } from '#core/data/visible.ts';
import { maxPostLength, normalizePostPatch } from '#features/posts/adapter/commands.records.ts';
import { isPollDefinition } from '#features/profile/posts/profilePost.records.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import type { Context } from '../contexts.ts';
import { visibleText } from '../texts.ts';
import type { PostRow } from './access.ts';
import { keeperOf, requireImages } from './images.ts';
import { resolveMentions, type StoredMention } from './mentions.ts';
import { tellOfPost } from './notices.ts';

export const postPatch = exact({
  content: optional(text(0, maxPostLength)),
  privacy: optional(oneOf('public', 'followers', 'private')),
  location: maybe(visibleText(0, 300)),
  external_link: maybe(text(0, 2048)),
  media_ids: optional(list(uuid, 8)),
  // One poll that breaks its rule would refuse all the posts of its author's profile.
  poll: maybe(
    also(isPollDefinition, ({ question, options }) => ![question, ...options].some(isBlank)),
  ),
  mentions: optional(
    list(exact({ context_type: contextType, context_id: text(1, 120), alias: text(1) }), 20),
  ),
});
type PostPatch = Checked<typeof postPatch>;
type Call = Tools & { account: Account; context: Context };

/** What the author decides about a post. */
type Written = Pick<
  PostRow,
  | 'content'
  | 'privacy'
  | 'location'
  | 'external_link'
  | 'media'
  | 'mentions'
  | 'poll'
  | 'poll_key'
  | 'original_id'
>;
export const blankPost: Written = {
  content: '',
  privacy: 'private',
  location: null,
  external_link: null,
  media: '[]',
  mentions: '[]',
  poll: null,
  poll_key: null,
  original_id: null,
};

/** The client's own rules, asked again: its word is no proof. */
function checked(patch: PostPatch): PostPatch {
  try {
    return normalizePostPatch(patch);
  } catch {
    return refuse(400, 'invalid_post');
  }
}

/** The post as the patch makes it: members that it does not name stay. */
export function patchPost(call: Call, before: Written, given: PostPatch): Written {
  const patch = checked(given);
  const now = <T>(value: T | undefined, held: T) => (value === undefined ? held : value || null);
  const asJson = (value: object | null | undefined) => value && JSON.stringify(value);

  if (patch.media_ids) requireImages(call, patch.media_ids, JSON.parse(before.media));
  const mentions =
    patch.mentions &&
    resolveMentions(call.db, call.context, patch.mentions, JSON.parse(before.mentions));
  const after = {
    ...before,
    content: patch.content ?? before.content,
    privacy: patch.privacy ?? before.privacy,
    location: now(patch.location, before.location),
    external_link: now(patch.external_link, before.external_link),
    media: asJson(patch.media_ids) ?? before.media,
    mentions: asJson(mentions) ?? before.mentions,
    poll: now(asJson(patch.poll), before.poll),
  };
  if (after.poll !== before.poll) after.poll_key = after.poll && newId();

  // Nobody sees words there, so it goes on standing for its original.
  if (after.original_id && isBlank(after.content)) after.content = '';
  const hasMore = after.media !== '[]' || after.poll !== null;
  if (after.original_id && hasMore) refuse(400, 'repost_takes_text_only');
  if (!after.original_id && !hasMore && isBlank(after.content)) refuse(400, 'post_empty');
  return after;
}

/**
 * What follows once the row is written: the post keeps its images and tells whom it names. Those who could
 * not read it until now hear of it as soon as they can.
 */
export function settlePost(call: Call, id: string, { media, mentions }: Written): void {
  call.media.keep(keeperOf('post', id, call.context.id), JSON.parse(media));
  for (const { context_type: type, context_id } of JSON.parse(mentions) as StoredMention[]) {
    const to = { type, id: context_id };
    tellOfPost(call, 'post_mention', { to, by: call.context, postId: id, once: true });
  }
}
