/*
 * Turns the commands that create, change and delete a post into calls of `manage_post`. Each
 * operation is a list of parts that set the action, name the author and post, refuse members that
 * do not belong, and add the patch. `normalizePostPatch` makes that patch for creating and
 * changing alike, and throws a 400 with its own code for the first fault it meets.
 */
import {
  always,
  given,
  needed,
  type Operation,
  part,
  refused,
  unsent,
} from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, anything, exact, integer, list, oneOf, text, uuidString } from '#core/data/exact.ts';
import { characterCount, type PlainRecord } from '#core/data/guards.ts';
import { webAddress } from '#core/routing/address.ts';
import { normalizePostMentions } from './mentions.records.ts';
import { actor, id, rpc } from './postParts.records.ts';

/** Of a post's text. */
export const maxPostLength = 60_000;

/**
 * This list decides what is copied into a patch and also what a deletion refuses, so a name added
 * here changes both.
 */
const patchMembers = [
  'content',
  'privacy',
  'location',
  'external_link',
  'media_ids',
  'poll',
  'mentions',
] as const;

/** Other names under which a caller may give the audience. */
const audiences = new Map<unknown, string>([
  ['all', 'public'],
  ['everyone', 'public'],
  ['global', 'public'],
  ['connections', 'followers'],
  ['network', 'followers'],
  ['connected', 'followers'],
]);

/**
 * At most eight pictures, none twice: with a repeated id the set is smaller than the list.
 */
const imageIds = also(list(uuidString, 8), (ids) => new Set(ids).size === ids.length);
const pollShape = exact({ question: text(), options: list(text(), 6, 2) });

/**
 * Null passes, as the wish to have no poll. Lengths and differences are judged after trimming, so
 * the options "Sì" and " sì " leave one entry in the set against two in the list, and the poll is
 * refused.
 */
function normalizePoll(poll: unknown) {
  if (poll === null) return null;
  if (pollShape(poll)) {
    const question = poll.question.trim();
    const options = poll.options.map((option) => option.trim());
    const different = new Set(options.map((option) => option.toLowerCase()));
    const fits = (words: string, max: number) => words !== '' && characterCount(words) <= max;
    const isAnswerable = options.every((option) => fits(option, 300));
    if (fits(question, 180) && isAnswerable && different.size === options.length) {
      return { question, options };
    }
  }
  // A wrong shape and unfit words both end here, under one code.
  throw createBackendError(400, 'INVALID_POST_POLL');
}

/** Only web addresses: any other scheme could run as code in the reader's page. */
function normalizeLink(link: unknown) {
  if (typeof link !== 'string' || !link.trim()) return link;
  const address = webAddress(link);
  if (!address) throw createBackendError(400, 'INVALID_POST_LINK');
  return address;
}

/** In the order in which faults are reported. */
const normalizers: Partial<
  Record<(typeof patchMembers)[number], (value: unknown, patch: PlainRecord) => unknown>
> = {
  media_ids(ids) {
    if (!imageIds(ids)) throw createBackendError(400, 'INVALID_POST_MEDIA');
    return ids;
  },
  poll: normalizePoll,
  // The text comes from the same patch, so a command with mentions but no `content` is refused,
  // even if the list is empty.
  mentions: (mentions, { content }) => normalizePostMentions(mentions, content),
  // 'everyone' becomes 'public'; a value that the map does not know goes on unchanged.
  privacy: (privacy) => audiences.get(privacy) ?? privacy,
  external_link: normalizeLink,
};

/** What is to be written of a post: only the members that the command names. */
export function normalizePostPatch(command: PlainRecord): PlainRecord {
  // Null counts as named and undefined does not: `location: null` is written, `location:
  // undefined` leaves the place as it is.
  const named = patchMembers.filter((name) => command[name] !== undefined);
  const patch = Object.fromEntries(named.map((name) => [name, command[name]]));
  // Goes by the order of `normalizers`, not of the command: with bad pictures and a bad poll,
  // `INVALID_POST_MEDIA` is reported.
  for (const [name, normalize] of Object.entries(normalizers)) {
    if (name in patch) patch[name] = normalize(patch[name], patch);
  }
  return patch;
}

const unoffered = ['POST_MEDIA_OR_SOCIAL_NOT_MIGRATED', 501] as const;
/** Members for which the backend has no place; harmless where they are empty. */
const unofferedMembers = [
  unsent(given('original_post_id', oneOf(null), ...unoffered)),
  unsent(given('type', oneOf('post', 'text', 'image', 'poll'), ...unoffered)),
  unsent(given('file_urls', list(anything, 0), ...unoffered)),
  refused(['media', 'image_urls', 'asset_ids'], ...unoffered),
];

const patch = part(patchMembers, (command) => ({ patch: normalizePostPatch(command) }));
/** A new post has no poll to remove. */
const newPatch = part(patchMembers, (command) => {
  const { poll, ...rest } = normalizePostPatch(command);
  return { patch: poll ? { ...rest, poll } : rest };
});

const misplaced = 'INVALID_POST_ACTION_FIELDS';
/**
 * Changing and deleting both need the post's id and the revision that the caller expects, and
 * refuse a `request_id`, which belongs to creating.
 */
const existing = [
  actor('author_'),
  refused(['request_id'], misplaced),
  id('post_id', 'id'),
  needed('expected_revision', integer(1, 2_147_483_646), 'POST_REVISION_REQUIRED'),
];

/**
 * The mirror image of `existing`: a new post needs a `request_id` and may carry neither a post id
 * nor a revision.
 */
const create = rpc('manage_post', [
  always({ action: 'create' }),
  actor('author_'),
  refused(['post_id', 'id', 'expected_revision'], misplaced),
  id('request_id'),
  ...unofferedMembers,
  newPatch,
]);

/**
 * A deletion refuses the patch members and the unoffered ones, so content sent along by mistake
 * fails loudly instead of being dropped.
 */
export const commands = {
  create,
  updatePostWithMedia: rpc('manage_post', [
    always({ action: 'update' }),
    ...existing,
    ...unofferedMembers,
    patch,
  ]),
  deletePost: rpc('manage_post', [
    always({ action: 'delete' }),
    ...existing,
    refused([...patchMembers, ...unofferedMembers.flatMap(({ members }) => members)], misplaced),
  ]),
} satisfies Record<string, Operation>;
