import { requireText } from '#backend/commandParts.records.ts';
import { notMigrated, part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { normalizeUrlField } from '#features/profile/owner/urlField.records.ts';

const idNames = ['context_id', 'actor_context_id', 'worker_profile_id', 'workerId', 'profile_id'];

/** The worker who acts, by any of the names that screens use. */
export function normalizeWorkerContext(command: PlainRecord = {}) {
  const type = command.context_type ?? command.actor_context_type ?? 'worker';
  if (type !== 'worker') throw createBackendError(400, 'INVALID_WORKER_CONTEXT');
  const name = idNames.find((name) => (command[name] ?? null) !== null);
  const context_id = requireText(name && command[name], 'INVALID_WORKER_CONTEXT', 120);
  return { context_type: type, context_id };
}

export const workerContext = part(
  ['context_type', 'actor_context_type', ...idNames],
  normalizeWorkerContext,
);

/** The record with some of its members, or all, in standard form; they can be lists as well. */
function withUrls(record: PlainRecord, names = Object.keys(record)): PlainRecord {
  const changed = names
    .filter((name) => name in record)
    .map((name) => {
      const value = record[name];
      return [name, Array.isArray(value) ? value.map(normalizeUrlField) : normalizeUrlField(value)];
    });
  return { ...record, ...Object.fromEntries(changed) };
}

/** What is to be written of a profile, with every address in it in standard form. */
export function normalizeWorkerProfilePatch(patch: unknown): unknown {
  if (!isRecord(patch)) return patch;
  const clean = withUrls(patch, ['profile_image', 'cover_image']);
  if (isRecord(clean.social_links)) clean.social_links = withUrls(clean.social_links);
  for (const name of ['education', 'certifications', 'portfolio_items']) {
    const items = clean[name];
    if (!Array.isArray(items)) continue;
    clean[name] = items.map((item: unknown) =>
      isRecord(item) ? withUrls(item, ['file_url', 'image_url', 'file_urls']) : item,
    );
  }
  return clean;
}

export const workerOperationsNotMigrated = notMigrated(
  [
    'getAnonymousActivity',
    'getProfilePosts',
    'getProfileReels',
    'uploadFile',
    'generateWorkerSkillGapInsights',
  ],
  (name) => `WORKER_NOT_MIGRATED:${name}`,
);
