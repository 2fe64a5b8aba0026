import { webAddress } from '#core/routing/address.ts';
import { isRecord, isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { isContextType } from '#core/identity/scope.ts';
import { countOf, cutText, isSnapshotId, provenBy, trimSnapshotIdentity } from './fields.ts';
import {
  type HomeFrame,
  type HomePostItem,
  type HomeSnapshot,
  validateHomeFrame,
} from './home.records.ts';

/** The context whose screen is saved or restored. */
export interface SavedScope {
  context_type: unknown;
  context_id: unknown;
}

const maxPosts = 20;
const maxMedia = 4;
const maxOptions = 6;

/** Other people's posts are saved only where everybody may see them. */
export function buildHomeSnapshot(
  posts: readonly object[],
  scope: SavedScope,
  { frame = null }: { frame?: HomeFrame | null } = {},
): HomeSnapshot | null {
  if (!isContextType(scope.context_type) || !isSnapshotId(scope.context_id)) return null;
  if (frame && !validateHomeFrame(frame)) return null;
  const items = posts.slice(0, maxPosts).flatMap((post) => buildPost({ ...post }, scope) ?? []);
  return { version: 1, kind: 'home', items, ...(frame && { frame }) };
}

function buildPost(post: PlainRecord, scope: SavedScope): HomePostItem | null {
  const { id, privacy, media } = post;
  if (!isUuidString(id) || post._optimistic || post.is_repost || post.type === 'repost')
    return null;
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

function buildMedia(media: unknown): { id: string }[] {
  return isRecord(media) && isUuidString(media.id) ? [{ id: media.id }] : [];
}

function buildPoll({ question, options }: PlainRecord): HomePostItem['poll'] {
  const answers = Array.isArray(options) ? options.slice(0, maxOptions) : [];
  return { question: cutText(question, 500), options: answers.map((one) => cutText(one, 300)) };
}

export function restoreHomeSnapshot(value: unknown, scope: SavedScope): HomeSnapshot | null {
  if (!isRecord(value) || !Array.isArray(value.items) || !value.items.every(isRecord)) return null;
  const frame = value.frame === undefined ? null : validateHomeFrame(value.frame);
  const posts = value.items.map((item) => ({ ...item, _author: item.author }));
  return provenBy(value, buildHomeSnapshot(posts, scope, { frame }));
}
