import type { ProfileImages } from '#features/profile/images/profileImages.adapter.ts';
import { type CvConfig, type CvProfile, listOf, maxCovers } from '../templates/cv.records.ts';

export type StudioProfile = CvProfile & { id: string; profile_image_asset_id?: string | null };

export interface CvPictures {
  accountId: string;
  imageService: Pick<ProfileImages, 'resolveProfileMedia'>;
}

/** The PDF writer is large, so it comes only when the studio is opened. */
export const loadTemplates = () => import('../templates/renderCvPdf.adapter.ts');

/**
 * Uploaded pictures are private: each drawing asks for fresh addresses of those that it shows.
 * `onMissing` hears of each that the CV is drawn without.
 */
export async function drawCv(
  { accountId, imageService }: CvPictures,
  profile: StudioProfile,
  config: CvConfig,
  onMissing = () => {},
): Promise<Blob> {
  const owner = { context_type: 'worker', context_id: profile.id } as const;
  async function addressOf(id: string | null | undefined | false) {
    if (!id) return null;
    const asked = { ...owner, expected_account_id: accountId, id };
    const found = await imageService.resolveProfileMedia(asked).catch(() => null);
    if (typeof found?.url === 'string') return found.url;
    onMissing();
    return null;
  }
  const hasCovers = config.template === 'quillorant' && config.sections.includes('portfolio');
  const [{ renderCvPdf }, photo, ...portfolio_items] = await Promise.all([
    loadTemplates(),
    addressOf(config.contact.photo && profile.profile_image_asset_id),
    ...listOf(profile.portfolio_items).map(async (project, at) => {
      const id = hasCovers && at < maxCovers && project.image_asset_id;
      return { ...project, image_url: (await addressOf(id)) ?? project.image_url };
    }),
  ]);
  const profile_image = photo ?? profile.profile_image;
  return renderCvPdf({ ...profile, profile_image, portfolio_items }, config, onMissing);
}
