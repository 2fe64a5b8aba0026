/*
 * Validates poll drafts and derives a token for a change to a published poll. Input of unknown
 * type is first trimmed into a regular shape, then checked, and the poll is returned only when no
 * rule is broken. The comparison with a published poll reuses that same path, so stray spaces in
 * the stored one do not count as a change.
 */
import { characterCount } from '#core/data/guards.ts';
import type { PostPollQuestion } from '#features/posts/adapter/post.records.ts';

export const pollLimits = Object.freeze({ question: 180, option: 300, fewest: 2, most: 6 });

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const fits = (words: string, most: number) => words !== '' && characterCount(words) <= most;

/**
 * The first broken rule wins: question, number of options, length of each, then duplicates.
 */
function firstFault({ question, options }: PostPollQuestion, duplicates: Set<string>) {
  if (!fits(question, pollLimits.question)) return 'Inserisci una domanda da 1 a 180 caratteri.';
  if (options.length < pollLimits.fewest || options.length > pollLimits.most) {
    return 'Inserisci da 2 a 6 opzioni.';
  }
  if (!options.every((option) => fits(option, pollLimits.option))) {
    return 'Ogni opzione deve contenere da 1 a 300 caratteri.';
  }
  return duplicates.size > 0 ? 'Opzioni duplicate non consentite.' : null;
}

/** `duplicates` holds, in lower case, the options that occur more than once. */
export function validatePollDraft(question: unknown, options: unknown) {
  const poll = {
    question: trimmed(question),
    options: Array.isArray(options) ? options.map(trimmed) : [],
  };
  const lower = poll.options.map((option) => option.toLowerCase());
  // Keeps the second and later occurrences: "Rovere" and "rovere " both become "rovere", and the
  // set holds it once. Blank options are skipped, as the length rule reports them.
  const duplicates = new Set(lower.filter((option, i) => option && lower.indexOf(option) !== i));
  const error = firstFault(poll, duplicates);
  return { poll: error ? null : poll, error, duplicates };
}

/** Throws the sentence that says what is wrong with it. */
export function pollFromDraft(enabled: boolean, question: unknown, options: unknown) {
  if (!enabled) return null;
  const { poll, error } = validatePollDraft(question, options);
  if (error) throw new Error(error);
  return poll;
}

interface PolledPost {
  id: string;
  revision?: number | null;
  poll?: PostPollQuestion | null;
}

/** Names one change of a published poll, which erases its votes; null when the votes stay. */
export function pollVotesResetToken(
  post: PolledPost | null | undefined,
  newPoll: PostPollQuestion | null,
): string | null {
  if (!post?.poll) return null;
  const oldPoll = pollFromDraft(true, post.poll.question, post.poll.options);
  // Compares text, so newPoll needs its keys in the same order, question before options, and its
  // values already trimmed.
  if (JSON.stringify(oldPoll) === JSON.stringify(newPoll)) return null;
  // With the revision included, the same change on a later revision gives another token.
  return JSON.stringify([post.id, post.revision, oldPoll, newPoll]);
}
