/*
 * Serves the editor of a worker's own profile: one half reads the profile with everything the
 * owner may change, the other saves a checked patch. Saving merges the patch into the stored
 * details, checks the assets of the result, then writes the worker row, the kept media and the
 * details, and last sends the hints. The worker row as it was before the change is held
 * throughout, because ownership, the alias limit and the visibility comparison depend on it.
 */
import { pick } from '#backend/commandParts.records.ts';
import { isRecord } from '#core/data/guards.ts';
import type {
  EditorProfile,
  WorkerEditorProjection,
} from '#features/worker-editor/adapter/editorProfile.records.ts';
import { normalizeSectionVisibility } from '#features/profile/page/audiences.records.ts';
import type { CertificationItem } from '#features/worker-profile/page/profile.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { ownerOfAlias, takeAlias } from '../aliases.ts';
import { announcePresence } from '../chat/hints.ts';
import { announcePostsOf } from '../companies/announce.ts';
import type { Context } from '../contexts.ts';
import { announceWatching } from '../follows.ts';
import { identityCard } from '../identities.ts';
import { asTitle } from '../texts.ts';
import { yearsWorked } from '../workers/experience.ts';
import {
  assetsOf,
  type ProfileDetails,
  profileDetails,
  writeProfileDetails,
} from '../workers/profiles.ts';
import { type CheckedPatch, detailNames } from './patch.ts';

const maxAliasChanges = 2;

interface WorkerRow {
  account_id: string;
  professional_mode: string;
  profile_image_asset_id: string | null;
  cover_asset_id: string | null;
  visibility: string;
  is_public: number;
  web_public: number;
  professional_avatar_visible: number;
  alias_changes: number;
}

/**
 * The id must belong to an existing worker: without a row this gives undefined in spite of its
 * type.
 */
const workerRow = (db: Database, id: string) =>
  db.get<WorkerRow>('SELECT * FROM worker WHERE id = ?', id)!;

/** An account acts as no worker but its own, so the acting context proves the ownership. */
export const ownWorkerId = ({ type, id }: Context): string =>
  type === 'worker' ? id : refuse(403, 'worker_context_required');

export function editorProjection(
  { db, now }: Pick<Tools, 'db' | 'now'>,
  id: string,
): WorkerEditorProjection {
  const row = workerRow(db, id);
  const card = identityCard(db, 'worker', id)!;
  const context = { context_type: 'worker', context_id: id } as const;
  const details = profileDetails(db, id)!;
  // The details come first, so that the members named after them win. Of two alias changes, a
  // worker who has used one has one left; the count never falls below zero.
  const profile: EditorProfile = {
    ...details,
    ...context,
    id,
    full_name: card.name,
    alias: card.alias,
    alias_changes_remaining: Math.max(0, maxAliasChanges - row.alias_changes),
    professional_mode: row.professional_mode,
    professional_label: card.label,
    job_title: card.headline,
    location: card.city,
    experience_years: yearsWorked(details.work_experiences, now),
    profile_image_asset_id: row.profile_image_asset_id,
    cover_image_asset_id: row.cover_asset_id,
    visibility: normalizeSectionVisibility(JSON.parse(row.visibility)),
    is_public: row.is_public === 1,
    web_public: row.web_public === 1,
    professional_avatar_visible: row.professional_avatar_visible === 1,
  };
  // These are constants and nothing is checked here, so they hold only for a reader's own worker,
  // whose id `ownWorkerId` gives.
  const permissions = {
    can_edit: true,
    can_manage_media: true,
    can_manage_availability: true,
    can_manage_privacy: true,
  } as const;
  return { ok: true, context, profile, permissions };
}

/** Writes a change, and tells the owner's other tabs and every visitor. */
export function saveOwnProfile(tools: Tools, id: string, patch: CheckedPatch, audiences = {}) {
  const { db, media } = tools;
  const before = workerRow(db, id);
  // Undefined means that the patch does not mention the field, and stays so. Null, an empty text
  // or one of blanks becomes null, which clears it.
  const cleared = (value?: string | null) =>
    value === undefined ? value : asTitle(value ?? '') || null;
  const portrait = cleared(patch.profile_image_asset_id);
  const cover = cleared(patch.cover_image_asset_id);
  const details = mergedDetails(profileDetails(db, id)!, patch);

  const pictures = [portrait, cover, ...details.portfolio_items.map((one) => one.image_asset_id)];
  // Looks at the merged details, so assets stored earlier are checked again too. It runs before
  // the first write. An asset that does not exist is refused in the same words as one of another
  // account. Portrait, cover and portfolio images must be pictures; other documents may be of any
  // type.
  for (const assetId of [portrait, cover, ...assetsOf(details)]) {
    if (!assetId) continue;
    const asset = media.find(assetId);
    if (asset?.account_id !== before.account_id) refuse(400, 'asset_not_found');
    if (pictures.includes(assetId) && !asset.mime_type.startsWith('image/')) {
      refuse(400, 'asset_not_an_image');
    }
  }

  if (patch.alias !== undefined) changeAlias(tools, id, patch.alias, before.alias_changes);
  // Sections that `audiences` does not name keep their stored audience.
  db.update('worker', id, {
    ...pick(patch, ['professional_mode', 'is_public', 'web_public', 'professional_avatar_visible']),
    full_name: patch.full_name?.trim(),
    headline: cleared(patch.job_title),
    city: cleared(patch.location),
    profile_image_asset_id: portrait,
    cover_asset_id: cover,
    visibility: { ...JSON.parse(before.visibility), ...audiences },
  });
  db.run('UPDATE worker SET revision = revision + 1 WHERE id = ?', id);
  // An untouched picture skips this call, while a cleared one passes an empty list.
  if (portrait !== undefined) media.keep(`worker-image:${id}`, portrait ? [portrait] : []);
  if (cover !== undefined) media.keep(`worker-cover:${id}`, cover ? [cover] : []);
  writeProfileDetails(tools, id, details);
  tools.hint(notifications, id);
  // Asks whether the key was sent, not whether its value differs from the stored one.
  if ('online_presence' in audiences) announcePresence(tools, id);
  // A profile that leaves the community takes its posts along.
  if (workerRow(db, id).is_public !== before.is_public) {
    announcePostsOf(tools, id);
    announceWatching(tools, id);
  }
}

/**
 * An alias the worker already holds costs nothing, and neither does the first one. After that the
 * count goes from 0 to 1 and from 1 to 2, and a third change is refused.
 */
function changeAlias(tools: Tools, id: string, alias: string, changes: number): void {
  const { db } = tools;
  if (ownerOfAlias(db, alias)?.context_id === id) return;
  // Must be asked before the new alias is taken, or the worker would already have one.
  const isFirst = !db.get('SELECT 1 FROM alias WHERE context_id = ?', id);
  takeAlias(tools, 'worker', id, alias);
  if (isFirst) return;
  if (changes >= maxAliasChanges) refuse(400, 'alias_changes_spent');
  db.update('worker', id, { alias_changes: changes + 1 });
}

/**
 * A list replaces the stored one whole, while a record is merged member by member: a patch with
 * only `website` in `social_links` keeps the stored `linkedin`. Null becomes an empty text, but
 * false and 0 stay as they are.
 */
function mergedDetails(stored: ProfileDetails, patch: CheckedPatch): ProfileDetails {
  const merged: Record<string, unknown> = { ...stored };
  for (const [name, value] of Object.entries(pick(patch, detailNames))) {
    if (Array.isArray(value)) merged[name] = value.map(withId);
    else merged[name] = isRecord(value) ? { ...(merged[name] as object), ...value } : (value ?? '');
  }
  const details = merged as unknown as ProfileDetails;
  // The `verified` that the client sent is overwritten. The mark stays only where a verified
  // stored certificate agrees in all the compared fields, so a corrected title loses it.
  details.certifications = details.certifications.map((item) => ({
    ...item,
    verified: stored.certifications.some((old) => old.verified && isSameCredential(old, item)),
  }));
  return details;
}

/** Titles, firms and the like; only descriptions have several lines. */
const withoutMarks = ([name, value]: [string, unknown]) =>
  [name, typeof value === 'string' && !value.includes('\n') ? asTitle(value) : value] as const;

/**
 * The new id stands first, so an item that brings its own keeps it. Plain texts in a list, such as
 * categories, pass unchanged.
 */
const withId = (item: unknown) =>
  isRecord(item)
    ? { id: newId(), ...Object.fromEntries(Object.entries(item).map(withoutMarks)) }
    : item;

/** Nobody verifies their own certificate, or carries the mark over to another. */
const isSameCredential = (one: CertificationItem, other: CertificationItem) =>
  (['id', 'title', 'issuer', 'credential_id', 'date', 'expiry_date'] as const).every(
    (name) => (one[name] || '') === (other[name] || ''),
  );
