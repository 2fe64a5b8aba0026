/*
 * Checks the scope, ids and pictures of post commands and turns a bad value into a 400 error with
 * its own code. Scope members may arrive under several prefixed names, so they are read through
 * one picker that shares a single conflict code. The picture half judges a blob by type and size,
 * or pairs it with the request id under which it is sent.
 */
import { pickAlias } from '#backend/commandParts.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';

export const pickPostAlias = (command: PlainRecord, names: readonly string[]) =>
  pickAlias(command, names, 'CONFLICTING_POST_SCOPE');

/** The context that a command names, under every prefix that it may use. */
export function resolvePostContext(
  command: PlainRecord,
  prefixes: readonly string[] = ['', 'author_', 'actor_'],
): { context_type: ContextType; context_id: string } {
  // With the default prefixes, `pick('context_id')` looks at `context_id`, `author_context_id` and
  // `actor_context_id`.
  const pick = (end: string) =>
    pickPostAlias(
      command,
      prefixes.map((prefix) => prefix + end),
    );
  const type = pick('context_type');
  const id = pick('context_id');
  // The length is measured before trimming: 120 letters after a leading space make 121 characters
  // and are refused, though the trimmed id would fit.
  const isNamed = typeof id === 'string' && id.trim() !== '' && id.length <= 120;
  if (!isContextType(type) || !isNamed) {
    throw createBackendError(400, 'INVALID_POST_CONTEXT');
  }
  return { context_type: type, context_id: id.trim() };
}

export function requirePostUuid(value: unknown): string {
  if (!isUuidString(value)) throw createBackendError(400, 'INVALID_POST_ID');
  return value;
}

const imageTypes = new Set(['image/jpeg', 'image/png', 'image/webp']);
const maxImageBytes = 10 * 1024 * 1024;

export function checkCommentImage(image: unknown): Blob {
  // `instanceof` must come first, because the value is unknown and the later checks read Blob
  // members. Exactly 10 MiB still passes.
  const fits =
    image instanceof Blob &&
    imageTypes.has(image.type) &&
    image.size > 0 &&
    image.size <= maxImageBytes;
  if (!fits) throw createBackendError(400, 'INVALID_COMMENT_IMAGE');
  return image;
}

/** A chosen picture. Kept for retries: the same `request_id` is never stored twice. */
export interface PostMediaDraft {
  readonly file: Blob;
  readonly request_id: string;
}

export function createPostMediaDraft(
  file: Blob,
  request_id: string = crypto.randomUUID(),
): PostMediaDraft {
  // A caller may hand in an earlier id for a retry, so it is checked like a foreign value. The
  // blob's type and size are not checked here.
  if (!(file instanceof Blob) || !isUuidString(request_id)) {
    throw createBackendError(400, 'POST_MEDIA_DRAFT_INVALID');
  }
  // Freezing keeps the file and its id paired, so a retry cannot send another picture under the
  // same id.
  return Object.freeze({ file, request_id });
}
