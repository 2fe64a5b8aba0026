import { also, having, oneOf, record, text } from '#core/data/exact.ts';
import type { Rule } from '#core/data/exact.ts';
import type { Visibility } from '#core/identity/userContext.ts';
import type { SectionKey } from '#features/worker-profile/page/audiences.records.ts';
import type {
  Availability,
  ContactInfo,
  CvSections,
  Numeric,
  WorkerProfile,
  WorkPreferences,
} from '#features/worker-profile/page/profile.records.ts';

export interface EditorPreferences extends WorkPreferences {
  /** Where older records keep the salary. */
  min_hourly_rate?: Numeric;
  willing_to_travel?: boolean;
  preferred_work_times?: readonly string[];
}

export type Audiences = Partial<Record<SectionKey, Visibility>>;

/** A profile as its owner reads it: everything, whoever else may see it. */
export interface EditorProfile
  extends WorkerProfile,
    ContactInfo,
    Availability,
    Omit<CvSections, 'portfolio'> {
  visibility: Audiences;
  alias_changes_remaining?: number;
  professional_mode?: string | null;
  categories?: readonly string[];
  available?: boolean;
  experience_years?: Numeric;
  preferences?: EditorPreferences | null;
  portfolio_items?: CvSections['portfolio'];
  is_public?: boolean;
  web_public?: boolean;
  professional_avatar_visible?: boolean;
}

/** Records are merged by key; lists are replaced whole. */
export type ProfilePatch = Partial<Omit<EditorProfile, 'id' | 'visibility'>>;

export interface ProfileChange {
  patch?: ProfilePatch;
  /** Only the sections whose audience changes. */
  visibility?: Audiences;
}

export interface WorkerEditorProjection {
  ok: true;
  context: { context_type: 'worker'; context_id: string };
  profile: EditorProfile;
  permissions: Record<
    'can_edit' | 'can_manage_media' | 'can_manage_availability' | 'can_manage_privacy',
    true
  >;
}

const yes = oneOf(true);
const worker = { context_type: oneOf('worker'), context_id: text(1) };

export const workerEditorProjection = also(
  having({
    ok: yes,
    context: having(worker),
    profile: having({ ...worker, id: text(1), visibility: record }),
    permissions: having({
      can_edit: yes,
      can_manage_media: yes,
      can_manage_availability: yes,
      can_manage_privacy: yes,
    }),
  }),
  ({ context, profile }) => profile.id === context.context_id && profile.context_id === profile.id,
) as Rule<unknown> as Rule<WorkerEditorProjection>;

export const workerSaveReceipt = having({
  ok: yes,
  profile: having({ id: text(1) }) as Rule<EditorProfile>,
});

const imageTypes = ['image/jpeg', 'image/png', 'image/webp'];

export const getProfileMediaPolicy = () => ({
  referenceType: 'asset' as const,
  maxBytes: 10 * 1024 * 1024,
  imageTypes: [...imageTypes],
  documentTypes: ['application/pdf', ...imageTypes],
});

/** The ids of all uploads that a profile uses. */
export function assetsInUse(profile: EditorProfile): string[] {
  const { education = [], certifications = [], portfolio_items: projects = [] } = profile;
  const ids = [
    profile.profile_image_asset_id,
    profile.cover_image_asset_id,
    ...projects.map((item) => item.image_asset_id),
    ...[...education, ...certifications, ...projects].flatMap((item) => item.file_asset_ids ?? []),
  ];
  return ids.flatMap((id) => id || []);
}
