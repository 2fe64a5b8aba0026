/*
 * Reads from the Reel service whether authors have Reels to watch, switches likes, and pages
 * through the Reels of one author. Questions about availability that arise in the same moment are
 * gathered in a shared batch, sent as one request, and handed back to each caller by author key.
 * Each reply passes a shape check before it is used, and one that does not fit ends in a coded
 * error rather than in partial data.
 */
import { queryOptions } from '@tanstack/react-query';
import type { IsCurrent } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import {
  checkReply,
  contextType,
  count,
  flag,
  having,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type {
  EphemeralMedia,
  EphemeralRuntime,
  FlashReelRecord,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { authorQueryKey, authorQuerySettings } from './authorConnection.adapter.ts';

/** A runtime of a page that has Reels. */
export type ReelRuntime = EphemeralRuntime & { media: EphemeralMedia };

/**
 * A batch that reaches this many different authors closes at once: 31 authors asked for together
 * go out as one request for 30 and one for 1.
 */
const batchSize = 30;
/**
 * The type is part of the key because ids alone could meet: worker 7 and company 7 become
 * "worker:7" and "company:7".
 */
const keyOf = ({ context_type, context_id }: ProfileTarget) => `${context_type}:${context_id}`;

interface Batch {
  targets: Map<string, ProfileTarget>;
  answers: Promise<Map<string, boolean>>;
}
/**
 * Holds a batch only while it still takes authors. The service object is the key, so runtimes that
 * share a service share a batch, and the entry does not keep the service alive.
 */
const openBatches = new WeakMap<object, Batch>();

/** Whether the author has Reels to watch. Whoever asks in the same moment asks with one request. */
async function readAuthorReelAvailability(runtime: ReelRuntime, target: ProfileTarget) {
  const { reelUiService } = runtime.media;
  let batch = openBatches.get(reelUiService);
  if (!batch) {
    const targets: Batch['targets'] = new Map();
    // The request waits for a microtask, so callers of the same synchronous run can still add
    // their authors after the batch was opened.
    const answers = Promise.resolve().then(() => {
      // A full batch has already left the map, and a newer one may stand in its place; comparing
      // the targets keeps this one from closing that one. Closing and copying the targets happen
      // without a pause between them, so no author can join too late to be asked for.
      if (openBatches.get(reelUiService)?.targets === targets) openBatches.delete(reelUiService);
      return askForReels(runtime, [...targets.values()]);
    });
    batch = { targets, answers };
    openBatches.set(reelUiService, batch);
  }
  // No await comes before this line, so even the caller that opened the batch is in it before the
  // microtask runs. The same author asked for twice takes one place.
  batch.targets.set(keyOf(target), target);
  if (batch.targets.size === batchSize) openBatches.delete(reelUiService);
  // The answer is surely there, since askForReels throws unless it has one for each target. That
  // failure reaches all callers of the batch.
  return (await batch.answers).get(keyOf(target))!;
}

async function askForReels({ binding, media }: ReelRuntime, targets: readonly ProfileTarget[]) {
  const code = 'INVALID_REEL_AUTHOR_AVAILABILITY';
  // The reply has to name the identity that the runtime is bound to, so an answer given for
  // somebody else is refused.
  const isAnswer = having({
    success: oneOf(true),
    context_type: oneOf(binding.scope.context_type),
    context_id: oneOf(binding.scope.context_id),
    authors: wholeList(
      having({ context_type: contextType, context_id: text(), has_visible_reels: flag }),
    ),
  });
  const data = await media.reelUiService.getAuthorReelAvailability({ targets });
  const { authors } = checkReply(isAnswer, data, code);
  const answers = new Map(authors.map((author) => [keyOf(author), author.has_visible_reels]));
  // Equal length and an answer for each target together rule out gaps, extras and repeats. Asked
  // for A and B, a reply of A and A has the right length but lacks B, and is refused.
  const isWhole =
    authors.length === targets.length && targets.every((target) => answers.has(keyOf(target)));
  if (!isWhole) throw codeError(code);
  return answers;
}

export function authorReelAvailabilityQuery(runtime: ReelRuntime, target: ProfileTarget) {
  return queryOptions({
    ...authorQuerySettings,
    queryKey: authorQueryKey('post-author-reel-availability', runtime, target),
    queryFn: () => readAuthorReelAvailability(runtime, target),
  });
}

const likeReply = having({ liked: flag, likes_count: count });

export async function toggleReelLike({ media }: ReelRuntime, flashReelId: string) {
  const data = await media.reelUiService.toggleFlashReelLike({ flashReelId });
  return checkReply(likeReply, data, 'INVALID_REEL_LIKE');
}

export interface AuthorReelPage {
  items: FlashReelRecord[];
  next_cursor: string | null;
}

/**
 * Limits the requests of one loadAuthorReels call, however many empty pages follow each other.
 */
const mostCalls = 100;

/** The next Reels of one author. Pages whose Reels nobody may see any more are passed over. */
export async function loadAuthorReels(
  { media: { reelUiService } }: ReelRuntime,
  { context_type, context_id }: ProfileTarget,
  cursor: string | null,
  isCurrent: IsCurrent,
): Promise<AuthorReelPage> {
  const isPage = having({
    success: oneOf(true),
    reels: wholeList(
      having({
        id: text(1),
        kind: oneOf('reel'),
        state: oneOf('published'),
        author_context_type: oneOf(context_type),
        author_context_id: oneOf(context_id),
      }),
    ),
    next_cursor: nullable(text(1, 2048)),
  });
  const author = { target_context_type: context_type, target_context_id: context_id };
  // Holds the cursors already asked with, the first one included, and so counts the calls too: its
  // size is 1 at the first request and 100 at the hundredth, after which the loop ends.
  const passed = new Set([cursor]);
  for (let next = cursor; passed.size <= mostCalls; ) {
    const data = await reelUiService.getVisibleFlashReels({
      ...author,
      limit: 30,
      ...(next && { cursor: next }),
    });
    // Asked after the wait and before the reply is checked, so a reply that came too late is
    // reported as retired even if it is malformed.
    if (!isCurrent()) throw codeError('AUTHOR_CONTENT_RETIRED');
    const { reels: items, next_cursor } = checkReply(isPage, data, 'AUTHOR_CONTENT_INVALID');
    // A cursor that was already used would lead round in a circle. Null is the regular end and is
    // never looked up, although the set holds null when reading began at the start.
    const isNew = next_cursor === null || !passed.has(next_cursor);
    if (!isNew || new Set(items.map(({ id }) => id)).size < items.length) {
      throw codeError('AUTHOR_CONTENT_INVALID');
    }
    // An empty page is returned only when nothing follows it; an empty page with a cursor leads to
    // another request.
    if (items.length || next_cursor === null) return { items, next_cursor };
    passed.add(next_cursor);
    next = next_cursor;
  }
  throw codeError('AUTHOR_CONTENT_BUSY');
}
