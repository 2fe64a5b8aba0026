import { skipToken, useQuery } from '@tanstack/react-query';
import { type PostScope, scopedQueryKey, viewingAs } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { PostAuthor } from '../adapter/post.records.ts';
import { type PostServices, usePostServices } from '../services/PostServicesContext.tsx';
import { authorTarget } from './authorTarget.records.ts';

/** The asset of the portrait or logo that somebody's public profile shows. */
async function readPicture(
  { workerProfileService: workers, companyProfileService: companies }: PostServices,
  scope: PostScope,
  target: ProfileTarget,
): Promise<string | null> {
  const { context_id } = target;
  if (target.context_type === 'worker') {
    const { profile } = await workers.getPublicProfile({
      context_type: 'worker',
      context_id,
      ...viewingAs(scope),
    });
    return profile.profile_image_asset_id ?? null;
  }
  const { company } = await companies.getPublicProfile({
    context_type: 'company',
    context_id,
    ...viewingAs(scope),
  });
  return company.logo_asset_id ?? null;
}

/**
 * The author as posts name them, with their picture. A backend may send posts without any: then it is
 * read once for each author whose card is drawn.
 */
export function usePicturedAuthor(author: PostAuthor, scope: PostScope | null): PostAuthor {
  const services = usePostServices();
  const target = authorTarget(author);
  const isUnknown = author.avatar === undefined && author.avatar_asset_id === undefined;
  const { data } = useQuery({
    queryKey: [
      ...scopedQueryKey('post-author-picture', scope),
      target?.context_type,
      target?.context_id,
    ],
    queryFn:
      services && scope && target && isUnknown
        ? () => readPicture(services, scope, target)
        : skipToken,
    staleTime: Infinity,
    retry: false,
  });
  return data && isUnknown ? { ...author, avatar_asset_id: data } : author;
}
