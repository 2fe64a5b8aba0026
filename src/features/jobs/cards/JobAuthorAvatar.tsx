/*
 * Draws the author's picture from card data. An identity is passed only when there is an avatar
 * asset id, and a missing initial becomes 'N'.
 */
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import type { JobCardData } from '../announcement/cardData.records.ts';

export function JobAuthorAvatar({ data, size }: { data: Partial<JobCardData>; size: number }) {
  const { authorType, authorId, avatarAssetId } = data;
  return (
    <AvatarImage
      identity={
        avatarAssetId ? { type: authorType, id: authorId, avatar_asset_id: avatarAssetId } : null
      }
      src={data.avatarSrc}
      name={data.initial || 'N'}
      label=""
      size={size}
    />
  );
}
