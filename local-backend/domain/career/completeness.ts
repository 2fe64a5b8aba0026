/*
 * Checks an editor profile against a fixed list of items and gives the result as a checklist with
 * a score. Each item pairs its label and editor section with a test on the profile, and only the
 * truthiness of that test's result counts.
 */
import {
  type CompletenessKey,
  profileCompletenessItems,
} from '#features/career/figures/figures.records.ts';
import type { EditorProfile } from '#features/worker-editor/adapter/editorProfile.records.ts';

type Item = [label: string, section: string, isThere: (profile: EditorProfile) => unknown];

/**
 * Typed by `CompletenessKey`, so a new key does not compile without an entry here. A bio of spaces
 * and an empty list count as absent, and `identity` needs both name and role.
 */
const items: Record<CompletenessKey, Item> = {
  identity: ['Nome e ruolo', 'basic', (of) => of.full_name && of.job_title],
  avatar: ['Foto del profilo', 'images', (of) => of.profile_image_asset_id],
  cover: ['Immagine di copertina', 'images', (of) => of.cover_image_asset_id],
  bio: ['Presentazione', 'basic', (of) => of.bio?.trim()],
  categories: ['Settori di lavoro', 'basic', (of) => of.categories?.length],
  location: ['Località', 'basic', (of) => of.location],
  skills: ['Competenze', 'technical_skills', (of) => of.technical_skills?.length],
  experience: ['Esperienze', 'work_experiences', (of) => of.work_experiences?.length],
  portfolio: ['Portfolio', 'portfolio_items', (of) => of.portfolio_items?.length],
  availability: [
    'Disponibilità',
    'availability',
    (of) => of.available || of.available_contract || of.available_for_flash,
  ],
};

/** The checklist that analytics and progress both show. */
export function completenessOf(profile: EditorProfile) {
  const checked = profileCompletenessItems.map((key) => {
    const [label, section, isThere] = items[key];
    return { key, label, section, complete: Boolean(isThere(profile)) };
  });
  const completed_count = checked.filter(({ complete }) => complete).length;
  // Ten points an item, so seven complete ones give 70. The factor and `total_count` both assume
  // ten items and must change along with the list.
  return { score: completed_count * 10, completed_count, total_count: 10 as const, items: checked };
}

/**
 * A missing name becomes an empty text, and a long one is cut at 160 UTF-16 units.
 */
export const namedProfileOf = ({ id, full_name }: EditorProfile) => ({
  id,
  name: (full_name ?? '').slice(0, 160),
});
