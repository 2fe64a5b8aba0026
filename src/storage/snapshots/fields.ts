import { isCount, isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { isCredentialText } from '../cache/cache.records.ts';

/*
 * What a saved screen keeps of a live one. Every value is brought into the one form that is saved,
 * so that a copy can be proved by building it again from itself.
 */

/** Empty for what may not rest on the device: the store would refuse the whole screen for it. */
export function cutText(value: unknown, max: number): string {
  const text = typeof value === 'string' ? value.slice(0, max) : '';
  return isCredentialText(text) ? '' : text;
}

export const isSnapshotId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{1,128}$/.test(value);

export const assetIdOf = (value: unknown): string | null => (isUuidString(value) ? value : null);

export const countOf = (value: unknown): number => (isCount(value) ? value : 0);

/** The first of these members that says anything. */
const firstOf = (record: PlainRecord, ...names: readonly string[]): unknown =>
  names.map((name) => record[name]).find(Boolean);

/** Records of several origins name the id of somebody's picture differently. */
export const pictureIdOf = (record: PlainRecord): string | null =>
  assetIdOf(
    firstOf(record, 'avatar_asset_id', 'image_asset_id', 'profile_image_asset_id', 'logo_asset_id'),
  );

/** The context whose screen is saved or restored. */
export interface SavedScope {
  context_type: unknown;
  context_id: unknown;
}

/** Whoever a saved screen names. */
export interface SnapshotIdentity {
  context_type: ContextType;
  context_id: string;
  name: string;
  alias: string;
  avatar_asset_id: string | null;
}

export function trimSnapshotIdentity(record: PlainRecord): SnapshotIdentity | null {
  const context_type = record.context_type ?? record.type;
  const context_id = record.context_id ?? record.id;
  if (!isContextType(context_type) || !isSnapshotId(context_id)) return null;
  return {
    context_type,
    context_id,
    name: cutText(firstOf(record, 'name', 'full_name', 'display_name'), 160),
    alias: cutText(record.alias, 100),
    avatar_asset_id: pictureIdOf(record),
  };
}

/**
 * What was built, if the copy says exactly the same in the same order. Otherwise it was changed, or
 * another version wrote it, and nothing of it is used.
 */
export function provenBy<T extends object>(copy: unknown, built: T | null): T | null {
  return built && JSON.stringify(built) === JSON.stringify(copy) ? built : null;
}
