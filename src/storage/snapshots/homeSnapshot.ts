/*
 * Builds a saved Home and restores one by building it again. Restoring accepts a copy only if the
 * rebuilt one has the same JSON, so building must leave its own output unchanged.
 */
import { isRecord } from '#core/data/guards.ts';
import { isContextType } from '#core/identity/scope.ts';
import { savedPost } from '#features/posts/adapter/savedPost.records.ts';
import { isSnapshotId, provenBy, type SavedScope } from './fields.ts';
import { type HomeFrame, type HomeSnapshot, validateHomeFrame } from './home.records.ts';

const maxPosts = 20;

export function buildHomeSnapshot(
  posts: readonly object[],
  scope: SavedScope,
  { frame = null }: { frame?: HomeFrame | null } = {},
): HomeSnapshot | null {
  if (!isContextType(scope.context_type) || !isSnapshotId(scope.context_id)) return null;
  if (frame && !validateHomeFrame(frame)) return null;
  // The cut comes first, so posts that may not be saved are not replaced by later ones.
  const items = posts.slice(0, maxPosts).flatMap((post) => savedPost({ ...post }, scope) ?? []);
  // Member order is part of the comparison on restoring; without a frame the member is absent, not
  // null.
  return { version: 1, kind: 'home', items, ...(frame && { frame }) };
}

export function restoreHomeSnapshot(value: unknown, scope: SavedScope): HomeSnapshot | null {
  if (!isRecord(value) || !Array.isArray(value.items) || !value.items.every(isRecord)) return null;
  // A frame that fails becomes null here, and the rebuilt copy then lacks it and no longer
  // matches.
  const frame = value.frame === undefined ? null : validateHomeFrame(value.frame);
  const posts = value.items.map((item) => ({ ...item, _author: item.author }));
  return provenBy(value, buildHomeSnapshot(posts, scope, { frame }));
}
