/*
 * Sets the shapes in which a worker's own profile is read and saved, and the rules that check them
 * at run time. The rule for editor data is the strictest: it needs the audiences, four permissions
 * that are all true, and one id throughout. The receipts of a save ask for less. A last helper
 * gathers the uploads that a profile refers to.
 */
import {
  also,
  type Checked,
  having,
  oneOf,
  optional,
  record,
  type Rule,
  text,
} from '#core/data/exact.ts';
import type { Visibility } from '#core/identity/userContext.ts';
import type { SectionKey } from '#features/profile/page/audiences.records.ts';
import { ownProfileMembers } from '#features/worker-profile/page/profile.records.ts';

export type Audiences = Partial<Record<SectionKey, Visibility>>;

/**
 * At run time this asks only for a record; the casts give it its type, but its keys and values are
 * not compared with the sections or audiences.
 */
const audiences = record as Rule<unknown> as Rule<Audiences>;
/**
 * A receipt may leave the audiences out, whereas the editor projection below must have them.
 */
const ownProfile = having({ ...ownProfileMembers, visibility: optional(audiences) });
/** A profile as its owner reads it: everything, whoever else may see it. */
export type EditorProfile = Checked<typeof ownProfile> & { visibility: Audiences };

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

/**
 * Three ids must agree: with `w1` as the context and `w1` as the profile's id, a profile whose
 * `context_id` is `w2` is refused.
 */
export const workerEditorProjection = also(
  having({
    ok: yes,
    context: having(worker),
    profile: having({ ...ownProfileMembers, ...worker, visibility: audiences }),
    permissions: having({
      can_edit: yes,
      can_manage_media: yes,
      can_manage_availability: yes,
      can_manage_privacy: yes,
    }),
  }),
  ({ context, profile }) => profile.id === context.context_id && profile.context_id === profile.id,
) as Rule<unknown> as Rule<WorkerEditorProjection>;

export const workerSaveReceipt = having({ ok: yes, profile: ownProfile });
/** The answer to a change of availability alone. */
export const availabilityReceipt = having({ profile: ownProfile });

/** The ids of all uploads that a profile uses. */
export function assetsInUse(profile: EditorProfile): string[] {
  const { education = [], certifications = [], portfolio_items: projects = [] } = profile;
  const ids = [
    profile.profile_image_asset_id,
    profile.cover_image_asset_id,
    ...projects.map((item) => item.image_asset_id),
    ...[...education, ...certifications, ...projects].flatMap((item) => item.file_asset_ids ?? []),
  ];
  // An empty list in place of a missing id vanishes when flattened: `['a', null, '']` becomes
  // `['a']`. An id used twice stays twice.
  return ids.flatMap((id) => id || []);
}
