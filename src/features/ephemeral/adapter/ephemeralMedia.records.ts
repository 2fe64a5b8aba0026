/*
 * Builds the requests for the `ephemeral-media` function and judges the files that are uploaded
 * through it. One builder puts the account check and the action in front of the members of each
 * request. Stories and Reels get the same set of requests from it, and only the upload looks at
 * the kind. Deleting and asking how a deletion stands share one list of members, so both name the
 * same command and revision.
 */
import { account } from '#backend/commandParts.records.ts';
import { always, edge, needed, type Part, part } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  contextIdText,
  contextType,
  ephemeralId,
  integer,
  oneOf,
  uuidString,
} from '#core/data/exact.ts';
import type { EphemeralKind } from './presentation.records.ts';

const badRequest = 'INVALID_EPHEMERAL_REQUEST';
const refusal = 'INVALID_EPHEMERAL_MEDIA';
const megabyte = 1024 * 1024;
const mediaTypes = new Set([
  'image/jpeg',
  'image/png',
  'image/webp',
  'video/mp4',
  'video/webm',
  'video/quicktime',
]);

/** Members that say nothing to the server function are left out. */
const request = (action: string, ...parts: readonly Part[]) =>
  edge(
    'ephemeral-media',
    badRequest,
    [account(badRequest, ephemeralId), always({ action }), ...parts],
    { members: 'any', fileName: 'asset' },
  );

/**
 * With the role 'viewer_' the names become viewer_context_type and viewer_context_id.
 */
const context = (role = '') => [
  needed(`${role}context_type`, contextType, refusal),
  needed(`${role}context_id`, contextIdText, refusal),
];
const id = (name: string) => needed(name, uuidString, refusal);

/**
 * Parameters are cut off before the lookup: 'video/mp4;codecs=avc1' counts as 'video/mp4'.
 */
const typeOf = (file: Blob) => file.type.split(';')[0]!.trim().toLowerCase();
export const hasEphemeralMediaType = (file: Blob) => mediaTypes.has(typeOf(file));

/**
 * A thumbnail has to be a picture for both kinds. Any other purpose counts as the main file here,
 * and its name is judged by the `purpose` member below.
 */
function isMediaOf(kind: EphemeralKind, purpose: unknown, file: unknown): file is Blob {
  if (!(file instanceof Blob)) return false;
  const isVideo = typeOf(file).startsWith('video/');
  const isWanted = purpose === 'thumbnail' ? !isVideo : isVideo || kind === 'story';
  // The limits are inclusive: a picture of exactly 10 megabytes passes, one byte more does not.
  return hasEphemeralMediaType(file) && isWanted && file.size <= (isVideo ? 32 : 10) * megabyte;
}

const deletion = [
  ...context(),
  id('id'),
  id('command_id'),
  needed('expected_revision', integer(1), refusal),
];
export const deleteContent = request('delete_content', ...deletion);

/** The files of stories and Reels: stored before what they belong to, and deleted with it. */
export const mediaRequests = (kind: EphemeralKind) => ({
  uploadFile: request(
    'save',
    part(['file'], ({ file, purpose }) => {
      if (!isMediaOf(kind, purpose, file)) throw createBackendError(400, badRequest);
      if (file.size === 0) throw createBackendError(400, refusal);
      return { file };
    }),
    ...context(),
    id('request_id'),
    needed('purpose', oneOf('primary', 'thumbnail'), refusal),
  ),
  getMediaStatus: request('status', ...context(), id('request_id')),
  discardMedia: request('discard', ...context(), id('request_id')),
  getMediaUrl: request('get_url', id('id'), id('content_id'), ...context('viewer_')),
  getDeletionStatus: request('content_status', ...deletion),
});
