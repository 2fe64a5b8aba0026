/*
 * Asks the backend whether a context may mention people, and searches for profiles to mention.
 * Both functions call `assertCurrent` before asking and again after the answer, so that a reply
 * for a scope that has since changed is not used. Replies are checked for their shape before
 * anything is taken from them. Search results must also pass the mention rules that a post's text
 * is held to.
 */
import type { CallOptions } from '#core/data/currency.ts';
import { createBackendError, errorCode, errorStatus } from '#core/data/errors.ts';
import { checkReply, having, list, maybe, text } from '#core/data/exact.ts';
import { actingAs, type PostScope, type Acting } from '#core/identity/actingScope.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { filterValidMentions, type PostMention } from './mentions.records.ts';
import type { PostMediaService } from './postService.records.ts';
import { type MentionCapabilities, mentionCapabilities } from './replies.records.ts';

type Guard = Pick<CallOptions, 'assertCurrent'>;

/** Whether the backend lets this context mention people; fails where it does not say so clearly. */
export async function checkMentionCapabilities(
  adapter: Partial<Pick<PostMediaService, 'getPostMentionCapabilities'>>,
  scope: Acting,
  { assertCurrent = () => {} }: Guard = {},
): Promise<MentionCapabilities> {
  // A function, so that an error is built only where it is thrown.
  const unavailable = () => createBackendError(400, 'POST_MENTIONS_NOT_AVAILABLE');
  assertCurrent();
  if (!adapter.getPostMentionCapabilities) throw unavailable();
  let reply: unknown;
  try {
    reply = await adapter.getPostMentionCapabilities(scope, { assertCurrent });
  } catch (error) {
    // `PGRST202` is PostgREST's code for a function it cannot find, so it means the same as a 404
    // here: the backend has no mentions. Other errors, such as a 503, go on unchanged, so that an
    // outage does not look like a missing feature.
    const isUnknown = errorStatus(error) === 404 || errorCode(error) === 'PGRST202';
    throw isUnknown ? unavailable() : error;
  }
  assertCurrent();
  const found = unwrapDataOrEmpty(reply);
  // A well-formed answer about another context is refused as well, since it says nothing about
  // this one.
  if (!mentionCapabilities(found) || !isSameContext(found, scope)) throw unavailable();
  return found;
}

interface MentionCandidate extends PostMention {
  context_id: string;
  name: string;
  avatar_asset_id?: string | null;
  /** The address that portraits without an asset have. */
  avatar?: string | null;
}

/**
 * These may be missing, so each use below has to provide for that.
 */
const words = maybe(text());
const searchReply = having({
  workers: list(
    having({
      id: words,
      alias: words,
      full_name: words,
      profile_image_asset_id: words,
      profile_image: words,
    }),
  ),
  companies: list(
    having({ id: words, alias: words, name: words, logo_asset_id: words, logo_url: words }),
  ),
});

interface MentionSearch {
  searchPublicProfiles?(command: object, guard: Guard): Promise<unknown>;
}

/** Up to eight people and companies whose names fit what was typed. */
export async function searchMentionProfiles(
  service: MentionSearch | null,
  scope: PostScope,
  query: unknown,
  assertCurrent: () => void,
): Promise<MentionCandidate[]> {
  assertCurrent();
  // Blank text, or more than 120 characters counted before trimming, gives an empty list without a
  // call.
  const isAsked = typeof query === 'string' && query.trim() !== '' && query.length <= 120;
  if (!isAsked || !service?.searchPublicProfiles) return [];
  const command = { query, limit: 8, ...actingAs(scope), opportunity_scope: 'career' };
  const answer = unwrapDataOrEmpty(await service.searchPublicProfiles(command, { assertCurrent }));
  assertCurrent();
  const reply = checkReply(searchReply, answer, 'INVALID_MENTION_SEARCH');
  // Workers come first, which decides who wins a shared alias below. The names use `||`, so an
  // empty name also gets the general word.
  const people = [
    ...reply.workers.map(({ full_name, profile_image_asset_id, profile_image, ...worker }) => ({
      ...worker,
      context_type: 'worker' as const,
      name: full_name || 'Lavoratore',
      avatar_asset_id: profile_image_asset_id,
      avatar: profile_image,
    })),
    ...reply.companies.map(({ name, logo_asset_id, logo_url, ...company }) => ({
      ...company,
      context_type: 'company' as const,
      name: name || 'Azienda',
      avatar_asset_id: logo_asset_id,
      avatar: logo_url,
    })),
  ];
  const found = new Map<string, MentionCandidate>();
  for (const { id, alias, ...rest } of people) {
    // A missing id or alias becomes '', which `canBeMentioned` then refuses.
    const person = { ...rest, context_id: id ?? '', alias: alias?.toLowerCase() ?? '' };
    // An entry that cannot be mentioned is not stored, so it does not keep its alias from a later
    // one that can.
    const isFirst = !found.has(person.alias);
    if (isFirst && canBeMentioned(person)) found.set(person.alias, person);
  }
  // Cut only now, as the two lists together may hold more: five workers and four companies give
  // nine.
  return [...found.values()].slice(0, 8);
}

/**
 * Tries the profile in a text made of nothing but its mention. An alias that would not be read
 * back whole from a post is thereby left out of the search.
 */
const canBeMentioned = ({ context_type, context_id, alias }: MentionCandidate) =>
  filterValidMentions([{ context_type, context_id, alias }], `@${alias}`).length > 0;
