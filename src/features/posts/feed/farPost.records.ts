import type { PostRecord } from '../adapter/post.records.ts';

const letterWidth = 6.9;
const countLines = (text: string | null | undefined, width: number) =>
  (text ?? '')
    .split('\n')
    .reduce((lines, part) => lines + Math.ceil((part.length * letterWidth) / width || 1), 0);

/**
 * About how high a card is below its text. It need not be exact: the better it is, the less the
 * page moves when a card is drawn in sight.
 */
export function heightBelowText(post: PostRecord, cardWidth: number): number {
  const { original_post: original, poll = original?.poll } = post;
  const hasPictures = Boolean(post.media?.length || original?.media?.length);
  return (
    86 +
    (countLines(post.content, cardWidth - 26) > 4 ? 32 : 0) +
    (post.location || original?.location ? 28 : 0) +
    (post.external_link ? 32 : 0) +
    (poll ? 56 + poll.options.length * 52 : 0) +
    (hasPictures ? (cardWidth - (original ? 26 : 0)) * 0.75 - 27 : 0) +
    (original ? 86 : 0)
  );
}
