/*
 * Turns a flat list of stories into one group for each author, and then puts the groups in the
 * order of play after a tap. Ordering relies on the `hasUnseen` worked out while grouping, so both
 * steps need the same viewer. Nearly every field of a record may be missing, so the small
 * functions here settle its time, owner and seen state by fallbacks. The arrays passed in are left
 * unchanged.
 */
import { dayMs } from '#core/data/time.ts';
import type { PicturedIdentity } from '#storage/images/identityImage.records.ts';

export interface EphemeralAuthor extends PicturedIdentity {
  name?: string | null;
  display_name?: string | null;
}

/** What stories and Reels have in common. */
export interface EphemeralRecord {
  id?: string | null;
  author_context_type?: string | null;
  author_context_id?: string | null;
  creator_name?: string | null;
  author?: EphemeralAuthor | null;
  _author?: EphemeralAuthor | null;
  lifetime?: string | null;
  expires_at?: string | null;
  expiresAt?: string | null;
}

export interface StoryRecord extends EphemeralRecord {
  published_at?: string | null;
  created_date?: string | null;
  updated_date?: string | null;
  worker_profile_id?: string | null;
  company_id?: string | null;
  optimistic_seen_by_current_context?: boolean | null;
  viewer_has_seen?: boolean | null;
  seen_by_current_viewer?: boolean | null;
  has_seen?: boolean | null;
  is_seen?: boolean | null;
  viewer_context_keys?: readonly string[] | null;
  viewed_by?: readonly string[] | null;
}

/** All stories of one author. */
interface StoryGroup<S extends StoryRecord = StoryRecord> {
  key: string;
  /** The oldest first, as they are played. */
  stories: readonly S[];
  latestStory: S;
  latestTime: number;
  creatorName: string;
  isOwn: boolean;
  hasUnseen: boolean;
}

type Viewer = readonly [type: string | null, id: string | null];

const seenMarks = [
  'optimistic_seen_by_current_context',
  'viewer_has_seen',
  'seen_by_current_viewer',
  'has_seen',
  'is_seen',
] as const;

/**
 * A missing or unreadable date gives 0, so such a story sorts before those dated after 1970 and
 * NaN never upsets a comparison.
 */
export function storyTime(story: StoryRecord): number {
  const date = story.published_at ?? story.created_date ?? story.updated_date;
  return Date.parse(date ?? '') || 0;
}

/** Null when nothing says how long it stays. */
export function storyExpiry(item: EphemeralRecord, now: number): number | null {
  const end = Date.parse(item.expires_at ?? item.expiresAt ?? '');
  // A readable end wins over the lifetime, and it may already have passed.
  if (!Number.isNaN(end)) return end;
  // For a lasting item the end moves along with `now`, a day ahead at every call, so it is never
  // reached.
  return item.lifetime === 'highlight' || item.lifetime === 'permanent' ? now + dayMs : null;
}

/**
 * The type in front keeps a worker and a company with the same id apart. A worker `w1` gets
 * 'worker:w1' from the author context as well as from `worker_profile_id`, so both forms land in
 * one group. A story with no known author stands alone under its own id.
 */
function storyGroupKey(story: StoryRecord): string {
  const { author_context_type: type, author_context_id: id } = story;
  if (type && id) return `${type}:${id}`;
  if (story.worker_profile_id) return `worker:${story.worker_profile_id}`;
  if (story.company_id) return `company:${story.company_id}`;
  return `story:${story.id || 'unknown'}`;
}

export function isOwnStory(story: StoryRecord, ...[type, id]: Viewer): boolean {
  // Without this check a missing viewer id could equal a missing owner id, and the story would
  // pass as one's own.
  if (!type || !id) return false;
  const ownerId = type === 'worker' ? story.worker_profile_id : story.company_id;
  return ownerId === id || (story.author_context_type === type && story.author_context_id === id);
}

/** `viewerKey` is the viewer's type and id, joined by a colon. */
function isStorySeen(story: StoryRecord, viewerKey: string | null): boolean {
  // One true mark is enough, whatever the others say.
  if (seenMarks.some((mark) => story[mark] === true)) return true;
  // The second list is asked only when the first is missing; an empty first list already counts as
  // an answer.
  const viewers = story.viewer_context_keys ?? story.viewed_by;
  return viewerKey !== null && viewers?.includes(viewerKey) === true;
}

const viewerKeyOf = ([type, id]: Viewer) => (type && id ? `${type}:${id}` : null);

/** One group for each author: one's own first, then those with something new, then the latest. */
export function groupStoriesByAuthor<S extends StoryRecord>(
  stories: readonly S[],
  ...viewer: Viewer
): StoryGroup<S>[] {
  const viewerKey = viewerKeyOf(viewer);
  // A key exists only if some story has it, so no group is empty and the search for the latest
  // story always finds one. If several share the latest time, the first in the list is taken.
  const groups = [...Map.groupBy(stories, storyGroupKey)].map(([key, unsorted]): StoryGroup<S> => {
    const latestTime = Math.max(...unsorted.map(storyTime));
    const latestStory = unsorted.find((story) => storyTime(story) === latestTime)!;
    return {
      key,
      stories: unsorted.toSorted((one, other) => storyTime(one) - storyTime(other)),
      latestStory,
      latestTime,
      creatorName: latestStory.creator_name || latestStory._author?.name || 'Profilo',
      isOwn: unsorted.some((story) => isOwnStory(story, ...viewer)),
      hasUnseen: unsorted.some((story) => !isStorySeen(story, viewerKey)),
    };
  });
  // A difference of 0 passes on to the next rule, so time decides only between groups that are
  // alike in ownership and news.
  return groups.sort(
    (one, other) =>
      Number(other.isOwn) - Number(one.isOwn) ||
      Number(other.hasUnseen) - Number(one.hasUnseen) ||
      other.latestTime - one.latestTime,
  );
}

/** After a tap on the group at `start` it plays, and then what is new, or everything when nothing is. */
export function orderStoryGroupsForViewer<S extends StoryRecord>(
  groups: readonly StoryGroup<S>[],
  start: number,
  ...viewer: Viewer
): StoryGroup<S>[] {
  // The row is rotated, not cut: A, B, C, D with `start` 2 become C, D, A, B.
  const inTurn = [...groups.slice(start), ...groups.slice(0, start)];
  if (!groups.some(({ hasUnseen }) => hasUnseen)) return inTurn;
  const viewerKey = viewerKeyOf(viewer);
  // If only B and D have something new in that example, the result is C, D, B. C was tapped and
  // plays in full although all of it is seen, D and B keep just their unseen stories, and A drops
  // out. The copies leave the caller's groups whole.
  const [touched, ...others] = inTurn.map((group) =>
    group.hasUnseen
      ? { ...group, stories: group.stories.filter((story) => !isStorySeen(story, viewerKey)) }
      : group,
  );
  // An empty list has already returned above, so there is a first group.
  return [touched!, ...others.filter(({ hasUnseen }) => hasUnseen)];
}
