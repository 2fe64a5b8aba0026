/*
 * Reduces a post as it came from the backend to the few members that the saved Home keeps, or to
 * null if it must not be saved. The checks run from the post itself to its author and then to who
 * may see it, and only then is the record built. Members are picked by name, so a new one on the
 * post is not saved until it is added here.
 */
import { isRecord, isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { webAddress } from '#core/routing/address.ts';
import {
  countOf,
  cutText,
  type SavedScope,
  type SnapshotIdentity,
  trimSnapshotIdentity,
} from '#storage/snapshots/fields.ts';

/** What the saved Home keeps of a post. */
export interface HomePostItem {
  id: string;
  revision: number;
  content: string;
  created_date: string;
  privacy: 'public' | 'followers' | 'private';
  author: SnapshotIdentity;
  /**
   * Absent if the post had no list of media, but empty if none of its entries had a usable id.
   */
  media?: { id: string }[];
  location?: string;
  /** No more than its host is shown, and its path may hold a secret. */
  external_link?: string;
  /** Without its votes. */
  poll?: { question: string; options: string[] };
  likes_count: number;
  comments_count: number;
  reposts_count: number;
}

const maxMedia = 4;
const maxOptions = 6;

/**
 * Other people's posts are saved only where everybody may see them. Plain code, since every start of
 * Home loads it: `savedRow` would come with it.
 */
export function savedPost(post: PlainRecord, scope: SavedScope): HomePostItem | null {
  const { id, privacy, media } = post;
  if (!isUuidString(id) || post._optimistic || post.is_repost || post.type === 'repost')
    return null;
  // Without an author record, one is put together from the flat members of the post, and both go
  // through the same trimming.
  const author = trimSnapshotIdentity(
    isRecord(post._author)
      ? post._author
      : {
          context_type: post.author_context_type,
          context_id: post.author_context_id,
          name: post.creator_full_name,
        },
  );
  if (!author) return null;
  // Type and id must both match. An own post is kept whatever its privacy, while somebody else's
  // with a missing or unknown privacy is refused.
  const isOwn =
    author.context_type === scope.context_type && author.context_id === scope.context_id;
  if (!isOwn && privacy !== 'public') return null;
  const location = cutText(post.location, 300).trim();
  const link = webAddress(post.external_link);
  return {
    id,
    revision: countOf(post.revision),
    content: cutText(post.content, 16_000),
    created_date: cutText(post.created_date ?? post.created_at, 60),
    privacy: privacy === 'public' || privacy === 'followers' ? privacy : 'private',
    author,
    ...(Array.isArray(media) && { media: media.slice(0, maxMedia).flatMap(buildMedia) }),
    ...(location && { location }),
    ...(link && { external_link: new URL(link).origin }),
    ...(isRecord(post.poll) && { poll: buildPoll(post.poll) }),
    likes_count: countOf(post.likes_count),
    comments_count: countOf(post.comments_count),
    reposts_count: countOf(post.reposts_count),
  };
}

/**
 * Gives a list of one or none for `flatMap`. The cut to four comes first, so a bad entry uses up a
 * place: of five entries with the second unusable, three remain.
 */
function buildMedia(media: unknown): { id: string }[] {
  return isRecord(media) && isUuidString(media.id) ? [{ id: media.id }] : [];
}

function buildPoll({ question, options }: PlainRecord): HomePostItem['poll'] {
  const answers = Array.isArray(options) ? options.slice(0, maxOptions) : [];
  return { question: cutText(question, 500), options: answers.map((one) => cutText(one, 300)) };
}
