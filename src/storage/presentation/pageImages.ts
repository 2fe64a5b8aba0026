import { firstScreen, leastAbovePosts } from '#features/posts/feed/postHeight.records.ts';
import type { HomePostItem } from '#features/posts/adapter/savedPost.records.ts';
import type { SnapshotIdentity } from '../snapshots/fields.ts';
import { homeFrameImages, identityImage, type PageImage } from '../snapshots/home.records.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';

/** Every picture that a saved page shows. */
export function pageImages(page: ScreenSnapshot): PageImage[] {
  if ('view' in page) return [];
  switch (page.kind) {
    case 'home':
      return [...homeFrameImages(page.frame), ...page.items.flatMap(postImages)];
    case 'messages':
      // Archived rows are not drawn, so nobody may ever have loaded their pictures.
      return page.items.flatMap((chat) => (chat.isArchived ? [] : avatar(chat.otherIdentity)));
    default: {
      const { kind, profile } = page;
      const [portrait, cover] =
        kind === 'worker'
          ? [profile.profile_image_asset_id, profile.cover_image_asset_id]
          : [profile.logo_asset_id, profile.cover_asset_id];
      const id = profile.id as string;
      return [
        ...identityImage('avatar', kind, id, portrait as string | undefined),
        ...identityImage('cover', kind, id, cover as string | undefined),
      ];
    }
  }
}

/** Of a strip and what stands around it; a little less than they take. */
const bubble = 78;
const reelCard = 166;
const storiesHeight = 110;
const reelsHeight = 300;
const bannerHeight = 80;

/** What of a page fits on the screen: nobody can scroll a saved one. */
export function onScreenPart(page: ScreenSnapshot): ScreenSnapshot {
  if ('view' in page || page.kind !== 'home' || !page.frame) return page;
  const { stories, reels } = page.frame;
  const first = <T>(items: readonly T[], width: number) =>
    items.slice(0, Math.ceil(Math.min(innerWidth, 680) / width));
  const heightOf = ({ state }: { state: string }, ready: number) =>
    state === 'ready' ? ready : state === 'empty' ? bannerHeight : 0;
  const above = leastAbovePosts + heightOf(stories, storiesHeight) + heightOf(reels, reelsHeight);
  return {
    ...page,
    frame: {
      ...page.frame,
      stories: { ...stories, items: first(stories.items, bubble) },
      reels: { ...reels, items: first(reels.items, reelCard) },
    },
    items: firstScreen(page.items, window, above),
  };
}

/**
 * What can be shown of a page without an empty frame: all of it or nothing. Only Home may end early,
 * because the pictures of posts that nobody scrolled to were never loaded.
 */
export function showablePart(
  page: ScreenSnapshot,
  found: Pick<ReadonlySet<string>, 'has'>,
): ScreenSnapshot | null {
  const areFound = (images: PageImage[]) => images.every(({ name }) => found.has(name));
  if (areFound(pageImages(page))) return page;
  if ('view' in page || page.kind !== 'home' || !areFound(homeFrameImages(page.frame))) return null;
  const end = page.items.findIndex((post) => !areFound(postImages(post)));
  return end > 0 ? { ...page, items: page.items.slice(0, end) } : null;
}

export const avatarName = ({ context_type, context_id }: SnapshotIdentity) =>
  `avatar:${context_type}:${context_id}`;

export const postImageName = (postId: string, assetId: string) => `post:${postId}:${assetId}`;

const avatar = (identity: SnapshotIdentity) =>
  identityImage(
    avatarName(identity),
    identity.context_type,
    identity.context_id,
    identity.avatar_asset_id,
  );

function postImages({ id, revision, author, media = [] }: HomePostItem): PageImage[] {
  return [
    ...avatar(author),
    // Nobody can page to the others.
    ...media.slice(0, 1).map(
      ({ id: assetId }): PageImage => ({
        name: postImageName(id, assetId),
        resource: {
          kind: 'post',
          postId: id,
          assetId,
          revision,
          authorContextType: author.context_type,
          authorContextId: author.context_id,
        },
      }),
    ),
  ];
}
