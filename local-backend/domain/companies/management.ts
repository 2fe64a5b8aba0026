/*
 * Describes what may be changed on a company's page, writes such a change, and shows the company
 * to its team. A patch that fits companyPatch goes to applyCompanyPatch, which takes the alias,
 * keeps the pictures and then updates the company in one go. In the other direction,
 * projectManagement filters the stored company by the rights it is given. applyCompanyPatch asks
 * for no rights, so they must be settled before it is called.
 */
import {
  also,
  type Checked,
  distinct,
  either,
  exact,
  flag,
  list,
  mapOf,
  maybe,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import {
  companyTextLimits as limits,
  employeeCountRanges,
} from '#features/company-management/owner/companyData.records.ts';
import {
  type CompanyManagement,
  companyRestrictedFields,
} from '#features/company-management/owner/management.records.ts';
import { linkAddress, normalizeWebUrl } from '#core/routing/writtenLinks.ts';
import { companySectionKeys } from '#features/company-profile/page/projection.records.ts';
import {
  companyCardKeys,
  companyCardVariants,
} from '#features/company-profile/sections/layout.records.ts';
import { companySocialLinkFields } from '#features/company-profile/sections/socialLinks.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { takeAlias } from '../aliases.ts';
import { announcePresence } from '../chat/hints.ts';
import { visibleText } from '../texts.ts';
import { findBrandUpload } from './pictures.ts';
import { type Company, findCompany } from './profiles.ts';
import type { CompanyRights } from './rights.ts';

/**
 * Anchored at both ends, so that only a whole key matches. The keys enter the pattern unescaped
 * and must hold no character that is special in a regular expression.
 */
const anyOf = (keys: readonly string[]) => new RegExp(`^(?:${keys.join('|')})$`);
const audience = oneOf('public', 'followers', 'private');
const card = oneOf(...companyCardKeys);
const cards = distinct(list(card));
/**
 * An empty text passes, because that is how an address is cleared.
 */
const webAddress = also(text(0, 2000), (written) => !written || normalizeWebUrl(written) !== null);
/** Or a mere name in one of the networks, as earlier clients sent it. */
const socialLink = also(
  text(0, 2000),
  (written) => !written || linkAddress('instagram', written, 'company') !== null,
);

export const companyPatch = exact({
  name: optional(visibleText(2, limits.name)),
  alias: optional(text(0, 80)),
  description: optional(text(0, limits.description)),
  culture_description: optional(text(0, limits.culture_description)),
  /** Pictures are stored ones: an address can only be cleared. */
  logo_url: optional(oneOf('')),
  cover_image_url: optional(oneOf('')),
  logo_asset_id: maybe(uuid),
  cover_asset_id: maybe(uuid),
  industry: optional(visibleText(0, 120)),
  employee_count: optional(oneOf('', ...employeeCountRanges)),
  website: optional(webAddress),
  email: optional(either(oneOf(''), text(3, limits.email, /^[^\s@]+@[^\s@]+$/))),
  phone: optional(text(0, limits.phone)),
  address: optional(text(0, limits.address)),
  city: optional(visibleText(0, limits.city)),
  vat_number: optional(text(0, limits.vat_number)),
  weekly_hiring_level: optional(text(0, 40)),
  presence_visibility: optional(audience),
  visibility: optional(mapOf(audience, anyOf([...companySectionKeys, 'spotify']))),
  social_links: optional(mapOf(socialLink, anyOf(companySocialLinkFields.map(({ key }) => key)))),
  profile_layout: optional(
    exact({
      order: cards,
      hidden: also(cards, (keys) => !keys.includes('reality')),
      featured: distinct(list(card, 2)),
      variants: mapOf(oneOf(...companyCardVariants), anyOf(companyCardKeys)),
    }),
  ),
  accepts_spontaneous_applications: optional(flag),
  accepts_collaboration_proposals: optional(flag),
});

/** The company as one of its team may see it. */
export function projectManagement(db: Database, id: string, rights: CompanyRights) {
  const stored = findCompany(db, id)!;
  const hidden: string[] = ['closed_by', 'approved_name'];
  if (!rights.can_manage_identity) hidden.push(...companyRestrictedFields);
  const company = {
    ...stored,
    is_verified: stored.verification_badge_status === 'active',
    // A recruiter is sent no `website`, and would clear it with the next save of the links.
    social_links: {
      ...stored.social_links,
      website: stored.website || stored.social_links.website,
    },
  };
  // Only top-level names are filtered, so the address copied into social_links stays even where
  // website itself is taken out.
  const shown = Object.entries(company).filter(([name]) => !hidden.includes(name));
  return {
    ok: true,
    company: { ...Object.fromEntries(shown), id },
    permissions: { ...rights, can_manage_verification: rights.can_manage_identity },
  } satisfies CompanyManagement;
}

/** The line under the company's name in lists. */
function headlineOf(description: string): string | null {
  const line = description.trim().split('\n')[0]!;
  // A line of 200 units keeps 159 and gains the ellipsis, 160 in all. The cut may split a
  // surrogate pair, and toWellFormed replaces the lone half. An empty description gives null.
  return line.length > 160 ? `${line.slice(0, 159).toWellFormed()}…` : line || null;
}

function keepPicture({ db, media }: Tools, id: string, kind: string, assetId?: string | null) {
  // Undefined means that the patch does not mention this picture; null means that it is to go, and
  // leads to an empty list below.
  if (assetId === undefined) return;
  if (assetId && !findBrandUpload(db, id, assetId)) refuse(400, 'image_not_found');
  media.keep(`company-${kind}:${id}`, assetId ? [assetId] : []);
}

export function applyCompanyPatch(
  tools: Tools,
  company: Company,
  patch: Checked<typeof companyPatch>,
): void {
  const { id } = company;
  // These four are taken out because they are not written as sent: the alias goes to takeAlias,
  // presence_visibility is folded into visibility, and the two addresses are dropped.
  const {
    alias,
    logo_url: _logo,
    cover_image_url: _cover,
    presence_visibility,
    ...columns
  } = patch;
  if (alias !== undefined) takeAlias(tools, 'company', id, alias);
  keepPicture(tools, id, 'logo', patch.logo_asset_id);
  keepPicture(tools, id, 'cover', patch.cover_asset_id);
  // Asks whether the field was sent, not whether it holds a picture, so clearing a logo with null
  // also raises brand_revision.
  const hasNewBrand = 'logo_asset_id' in patch || 'cover_asset_id' in patch;
  // The visibility and both revisions build on the company passed in, which must therefore be the
  // current one. Links sent without a website set it to '' unless the patch has its own website
  // field. In visibility the later entry wins: an online_presence in the map overrides
  // presence_visibility.
  tools.db.update('company', id, {
    ...columns,
    ...(patch.description !== undefined && { headline: headlineOf(patch.description) }),
    website: patch.website ?? (patch.social_links && (patch.social_links.website ?? '')),
    visibility: {
      ...company.visibility,
      ...(presence_visibility && { online_presence: presence_visibility }),
      ...patch.visibility,
    },
    brand_revision: company.brand_revision + Number(hasNewBrand),
    revision: company.revision + 1,
  });
  if (presence_visibility ?? patch.visibility?.online_presence) announcePresence(tools, id);
}
