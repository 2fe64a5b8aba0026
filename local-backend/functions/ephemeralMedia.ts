/*
 * Keeps the image and video files of stories and Reels, signs short-lived addresses for them and
 * deletes the content itself. The handler first settles the context in which the account acts,
 * then passes it on with the tools. `save`, `status` and `discard` find a file by the `request_id`
 * that the client chose, so they can be repeated after a lost reply. `get_url` goes by what the
 * viewer may see instead, and is the one action that does not ask `mayAct`.
 */
import {
  type Checked,
  contextType,
  either,
  exact,
  integer,
  oneOf,
  text,
  uuid,
} from '#core/data/exact.ts';
import { doneReply } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { fileType } from '../core/fileType.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import type { Account } from '../core/tools.ts';
import { actingContext, actingMembers, mayAct } from '../domain/contexts.ts';
import {
  type Call,
  findContent,
  mediaIdsOf,
  ownContent,
  visibleContent,
} from '../domain/ephemeral/access.ts';
import { findUpload, mediaPurpose, type Upload } from '../domain/ephemeral/uploads.ts';
import { measureVideo } from '../domain/ephemeral/video.ts';

const save = exact({
  ...actingMembers,
  action: oneOf('save'),
  request_id: uuid,
  purpose: oneOf('primary', 'thumbnail'),
});
const upload = exact({ ...actingMembers, action: oneOf('status', 'discard'), request_id: uuid });
const address = exact({
  action: oneOf('get_url'),
  id: uuid,
  content_id: uuid,
  viewer_context_type: contextType,
  viewer_context_id: text(1, 120),
});
const deletion = exact({
  ...actingMembers,
  action: oneOf('delete_content', 'content_status'),
  id: uuid,
  command_id: uuid,
  expected_revision: integer(1),
});
const command = either(either(save, upload), either(address, deletion));

const megabyte = 1024 * 1024;
const types = [
  'image/jpeg',
  'image/png',
  'image/webp',
  'video/mp4',
  'video/webm',
  'video/quicktime',
];
const addressSeconds = 60;
const success = true as const;

const itemOf = ({ id, request_id, role, mime_type, size, duration_ms }: Upload) => ({
  id,
  request_id,
  purpose: role,
  file_state: 'ready',
  mime_type,
  content_bytes: size,
  duration_ms,
});

function saveFile(
  call: Call & { account: Account },
  { request_id, purpose }: Checked<typeof save>,
) {
  const { db, account, context, files, media } = call;
  const { bytes, durationMs } = files.file ?? refuse(400, 'missing_body');
  if (Object.keys(files).length > 1) refuse(400, 'unexpected_file');
  // The type is read from the bytes themselves, not from what the sender says of the file.
  if (!types.includes(fileType(bytes) ?? '')) refuse(400, 'invalid_media_file');
  if (durationMs && purpose === 'thumbnail') refuse(400, 'invalid_thumbnail');
  // The limit of the whole function is that of videos, so the lower one for images has to be
  // applied here: a 12 MB image gets as far as this call, where the maximum is 10 * 1,048,576 =
  // 10,485,760 bytes.
  const { id } = media.store({
    accountId: account.id,
    purpose: mediaPurpose,
    requestId: request_id,
    bytes,
    types,
    maxBytes: (durationMs ? 32 : 10) * megabyte,
  });
  // When a repeated save leads to the same asset id, the first row stays as it was. Reading it
  // back then shows whether the request id was first used for another purpose: `primary` followed
  // by `thumbnail` ends in a 409.
  const sql = 'INSERT OR IGNORE INTO ephemeral_upload VALUES (?, ?, ?, ?)';
  db.run(sql, id, context.id, purpose, durationMs);
  const saved = findUpload(call, 'id', id);
  if (saved?.role !== purpose) refuse(409, 'request_id_reused');
  return { success, file_state: 'ready', item: itemOf(saved) };
}

/**
 * An unknown request id is no error: `status` reports `not_found`, and `discard` succeeds, so that
 * a client can repeat it.
 */
function manageUpload(call: Call, { action, request_id }: Checked<typeof upload>) {
  const found = findUpload(call, 'request_id', request_id);
  if (action === 'status') {
    return {
      success,
      file_state: found ? 'ready' : 'not_found',
      item: found ? itemOf(found) : null,
    };
  }
  if (found) call.media.discard(found.id);
  return { success, discarded: true };
}

/** A file shows itself to whoever may see the story or Reel that it belongs to. */
function signFile(call: Call, { id, content_id }: Checked<typeof address>) {
  const { db, media } = call;
  // The file must be listed by the content that was checked. Otherwise the right to see one story
  // would open any file whose id is known.
  const asset = mediaIdsOf(visibleContent(call, content_id)).includes(id) && media.find(id);
  if (!asset) refuse(404, 'file_not_found');
  // For a file without an upload row the spread adds nothing, and the reply simply has no
  // `duration_ms`.
  const length = db.get('SELECT duration_ms FROM ephemeral_upload WHERE asset_id = ?', id);
  return { success, ...media.address(asset, addressSeconds), ...length };
}

/** What is gone or out of sight counts as deleted: a repeated command gets the same answer. */
function deleteContent(call: Call, { action, id, expected_revision }: Checked<typeof deletion>) {
  // `content_status` asks whether a deletion went through, without deleting. With an expected
  // revision of 4 it answers 4 and `media_deleted: false` while the content is there, and 5 and
  // `true` once it is gone.
  if (findContent(call, id)) {
    // Has to come before both answers below: ownership and revision are settled before anything is
    // told or deleted.
    ownContent(call, id, expected_revision);
    if (action === 'content_status') {
      return { success, id, revision: expected_revision, media_deleted: false };
    }
    call.db.run('DELETE FROM ephemeral_content WHERE id = ?', id);
  }
  return { success, id, revision: expected_revision + 1, media_deleted: true, pending: false };
}

export default defineFunction({
  name: 'ephemeral-media',
  actor: 'account',
  accepts: command,
  maxUploadBytes: 32 * megabyte,
  measure: measureVideo,
  check: doneReply,
  handler(tools) {
    const { db, account, payload } = tools;
    if (payload.action === 'get_url') {
      // The viewer's context has its own member names in this request, and seeing content does not
      // require the right to act.
      const { viewer_context_type: type, viewer_context_id: id } = payload;
      return signFile({ ...tools, context: actingContext(db, account.id, type, id) }, payload);
    }
    const context = actingContext(db, account.id, payload.context_type, payload.context_id);
    if (!mayAct(context)) refuse(403, 'not_allowed');
    const call = { ...tools, context };
    if (payload.action === 'save') return saveFile(call, payload);
    // With `save` handled above, `request_id` is found only in `status` and `discard`; what
    // remains concerns content.
    return 'request_id' in payload ? manageUpload(call, payload) : deleteContent(call, payload);
  },
});
