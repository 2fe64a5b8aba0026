import {
  also,
  anything,
  both,
  type Checked,
  flag,
  having,
  mapOf,
  maybe,
  oneOf,
  optional,
  record,
  text,
  writtenText,
} from '#core/data/exact.ts';
import type { companyWritableProfileFields } from '../adapter/companyFields.records.ts';

export const companyIdentityPatchKeys: readonly string[] = [
  'name',
  'alias',
  'industry',
  'website',
  'email',
  'phone',
  'address',
  'city',
  'vat_number',
  'employee_count',
  'profile_layout',
];

/** Only who may manage the identity is sent these. */
export const companyRestrictedFields = [
  'industry',
  'website',
  'email',
  'phone',
  'address',
  'city',
  'vat_number',
  'employee_count',
  'presence_visibility',
  'visibility',
  'profile_layout',
] as const;

const brandFields = ['logo_asset_id', 'cover_asset_id', 'logo_url', 'cover_image_url'];

/** The forms save these again, so that numbers among them must not get lost. */
const words = maybe(writtenText);
const mark = maybe(flag);

const managedCompany = having({
  id: text(1),
  name: words,
  alias: words,
  description: words,
  culture_description: words,
  logo_url: words,
  logo_asset_id: words,
  cover_image_url: words,
  cover_asset_id: words,
  /** Only ever sent back. */
  brand_revision: optional(anything),
  industry: words,
  website: words,
  email: words,
  phone: words,
  address: words,
  city: words,
  vat_number: words,
  employee_count: words,
  /** These three are read as far as they make sense. */
  visibility: maybe(mapOf(anything)),
  social_links: optional(anything),
  profile_layout: optional(anything),
  accepts_spontaneous_applications: mark,
  accepts_collaboration_proposals: mark,
  is_verified: mark,
  verification_badge_status: words,
  lifecycle_state: words,
});
export type ManagedCompany = Checked<typeof managedCompany>;

const companyPermissions = having({
  role: oneOf('owner', 'admin', 'recruiter', 'viewer', 'platform_admin'),
  can_view: oneOf(true),
  can_edit_profile: flag,
  can_manage_identity: flag,
  can_manage_privacy: flag,
  can_manage_members: flag,
  can_manage_verification: flag,
});
export type CompanyPermissions = Checked<typeof companyPermissions>;

/** Looks at the reply as it came, where a member that does not fit is there all the same. */
const withinRights = also(
  having({ company: record, permissions: having({ can_manage_identity: flag }) }),
  ({ company, permissions }) =>
    permissions.can_manage_identity || !companyRestrictedFields.some((name) => name in company),
);
export const companyManagement = both(
  withinRights,
  having({ ok: oneOf(true), company: managedCompany, permissions: companyPermissions }),
);
export type CompanyManagement = Checked<typeof companyManagement>;

export const companySaveReceipt = having({ ok: oneOf(true), company: having({ id: text(1) }) });

export type CompanyPatch = {
  [Field in (typeof companyWritableProfileFields)[number]]?: unknown;
};

export interface CompanyProfilePatch {
  companyId: string;
  patch: CompanyPatch;
  expected_brand_revision?: unknown;
}

type Rights = Pick<
  CompanyPermissions,
  'can_edit_profile' | 'can_manage_identity' | 'can_manage_privacy'
>;

function rightFor(key: string): keyof Rights {
  if (key === 'visibility' || key === 'presence_visibility') return 'can_manage_privacy';
  return companyIdentityPatchKeys.includes(key) ? 'can_manage_identity' : 'can_edit_profile';
}

/** One key without its right refuses the whole patch, and an empty patch never passes. */
export function canPatchCompany(patch: object, rights: Rights): boolean {
  const keys = Object.keys(patch);
  return keys.length > 0 && keys.every((key) => rights[rightFor(key)]);
}

export const touchesBrand = (patch: object) => brandFields.some((name) => name in patch);

/** Pictures are written over the revision that was seen, so that two people cannot undo each other. */
export function prepareCompanyPatch(
  given: CompanyPatch,
  { company, permissions }: CompanyManagement,
): CompanyProfilePatch {
  const patch = JSON.parse(JSON.stringify(given)) as CompanyPatch;
  if (!canPatchCompany(patch, permissions)) {
    throw new Error('Non hai il permesso di modificare questi dati.');
  }
  const brand = touchesBrand(patch) && { expected_brand_revision: company.brand_revision };
  return { companyId: company.id, patch, ...brand };
}
