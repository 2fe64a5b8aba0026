/** What the height of a card depends on. */
interface PostShape {
  content?: string | null;
  media?: readonly unknown[] | null;
  location?: string | null;
  external_link?: string | null;
  poll?: { options: readonly string[] } | null;
  original_post?: Omit<PostShape, 'original_post'> | null;
}

export type WindowSize = Pick<Window, 'innerWidth' | 'innerHeight'>;

const letterWidth = 6.9;
/** Inside its border. */
const cardWidthIn = (windowWidth: number) => Math.min(windowWidth - 6, 658);
const countLines = (text: string | null | undefined, cardWidth: number) =>
  (text ?? '')
    .split('\n')
    .reduce((sum, line) => sum + Math.ceil((line.length * letterWidth) / (cardWidth - 24) || 1), 0);

export function pictureHeight(post: PostShape, windowWidth: number): number {
  const { media } = post.original_post ?? post;
  return media?.length ? cardWidthIn(windowWidth) * 0.75 : 0;
}

/**
 * About how high a card is below its text. It need not be exact: the better it is, the less the
 * page moves when a card is drawn in sight.
 */
export function heightBelowText(post: PostShape, windowWidth: number): number {
  const { original_post: original } = post;
  const { poll, location, external_link } = original ?? post;
  const pictures = pictureHeight(post, windowWidth);
  const textWidth = cardWidthIn(windowWidth) - (original && !pictures ? 26 : 0);
  const isCut = countLines((original ?? post).content, textWidth) > 4;
  return (
    (pictures ? pictures + 64 : 86) +
    (isCut ? (original ? 30 : 32) : 0) +
    (location ? 28 : 0) +
    (external_link ? 32 : 0) +
    (poll ? 56 + poll.options.length * 52 : 0) +
    (original ? (pictures ? 45 : 86) : 0)
  );
}

/** Less than what stands above the first card of Home: better one post too many than a hole. */
export const leastAbovePosts = 360;

/** About the posts that begin in the first viewport: the feed renders their cards at once. */
export function firstScreen<P extends PostShape>(
  posts: readonly P[],
  { innerWidth, innerHeight }: WindowSize,
  above = leastAbovePosts,
): P[] {
  let top = above;
  return posts.filter((post) => {
    if (top > innerHeight) return false;
    const lines = Math.min(4, countLines(post.content, cardWidthIn(innerWidth)));
    top += 80 + lines * 20 + heightBelowText(post, innerWidth);
    return true;
  });
}
