import type { PostRecord } from '../adapter/post.records.ts';

const lineHeight = 20;
const letterWidth = 6.9;

const countLines = (text: string | null | undefined, width: number) =>
  (text ?? '')
    .split('\n')
    .reduce((lines, part) => lines + Math.ceil((part.length * letterWidth) / width || 1), 0);

/**
 * About how high the card of a post will be. It need not be exact: the better it is, the less the
 * page moves when somebody scrolls faster than cards are drawn.
 */
export function guessCardHeight(post: PostRecord, cardWidth: number): number {
  const { content, original_post: original, poll = original?.poll, location } = post;
  const width = cardWidth - 26;
  const lines = countLines(content, width);
  const hasPictures = Boolean(post.media?.length || original?.media?.length);
  return (
    156 +
    Math.min(4, lines) * lineHeight +
    (lines > 4 ? 32 : 0) +
    (location ? 28 : 0) +
    (post.external_link ? 32 : 0) +
    (poll ? 56 + poll.options.length * 52 : 0) +
    (hasPictures ? (cardWidth - (original ? 80 : 0)) * 0.75 - 18 : 0) +
    (original ? 70 + countLines(original.content, width - 60) * lineHeight : 0)
  );
}
