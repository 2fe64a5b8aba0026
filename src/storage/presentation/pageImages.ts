import type { SnapshotIdentity } from '../snapshots/fields.ts';
import {
  homeFrameImages,
  type HomePostItem,
  identityImage,
  type PageImage,
} from '../snapshots/home.records.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';

/** Every picture that a saved page shows. */
export function pageImages(page: ScreenSnapshot): PageImage[] {
  if ('view' in page) return [];
  switch (page.kind) {
    case 'home':
      return [...homeFrameImages(page.frame), ...page.items.flatMap(postImages)];
    case 'messages':
      return page.items.flatMap(({ otherIdentity }) => avatar(otherIdentity));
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
