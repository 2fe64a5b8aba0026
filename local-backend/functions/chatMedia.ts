/*
 * Saves, addresses and deletes the files of chat messages, and gives administrators the file of a
 * reported message. Apart from reports, a call first settles the acting context, then its side of
 * the conversation, and only then touches a file. An upload is tied to the side that sent it,
 * which is how it is found again before any message carries it.
 */
import { type Checked, either, exact, oneOf, optional, uuidString } from '#core/data/exact.ts';
import {
  chatAudioMaxBytes,
  chatAudioTypes,
  chatImageMaxBytes,
  chatImageTypes,
  isAudioAttachmentBytes,
} from '#features/chat/sync/attachment.records.ts';
import { doneReply } from '#features/chat/sync/replies.records.ts';
import { admit } from '../core/actors.ts';
import type { Asset } from '../core/media.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import type { Account, Tools } from '../core/tools.ts';
import {
  conversationMembers,
  type Side,
  sideOf,
  writableSide,
} from '../domain/chat/conversations.ts';
import { refuseOwnAffair } from '../domain/admin/decisions.ts';
import { carriesAsset } from '../domain/chat/messages.ts';
import { findUpload } from '../domain/chat/sending.ts';
import { actingContext, mayAct, type Party } from '../domain/contexts.ts';

const save = exact({ ...conversationMembers, action: oneOf('save'), request_id: uuidString });
/**
 * A file goes by its asset id or by the request that saved it; where both are sent, the id wins.
 */
const stored = exact({
  ...conversationMembers,
  action: oneOf('get_url', 'delete'),
  id: optional(uuidString),
  request_id: optional(uuidString),
});
const reported = exact({ action: oneOf('get_report_url'), report_id: uuidString });
const command = either(either(save, stored), reported);

type Call = Tools & { account: Account };

const addressSeconds = 60;
const success = true as const;

/**
 * Callers pass null for a file that may not be seen, so it gets the same 404 as one that isn't
 * there.
 */
const addressOf = ({ media }: Tools, asset: Asset | null | undefined) => ({
  success,
  ...media.address(asset ?? refuse(404, 'attachment_not_found'), addressSeconds),
});

/** The frames of AAC would pass for those of MP3, so it is asked first. */
const audioTypeOf = (bytes: Uint8Array) =>
  ['audio/aac', ...chatAudioTypes].find((type) => isAudioAttachmentBytes(bytes, type));

function store(call: Call, context: Party, side: Side, requestId: string) {
  const { db, account, files, media } = call;
  // A message whose reply was lost is sent again with its file, maybe after the connection ended.
  if (!findUpload(db, side, 'request_id', requestId))
    writableSide(db, context, side.conversation_id);
  const { bytes } = files.file ?? refuse(400, 'file_required');
  // Undefined for anything that isn't recognised as audio. Such a file is then held to the types
  // and the size limit of images.
  const audioType = audioTypeOf(bytes);
  const { id, mime_type, size } = media.store({
    accountId: account.id,
    purpose: 'chat',
    requestId,
    bytes,
    provenType: audioType,
    types: audioType ? chatAudioTypes : chatImageTypes,
    maxBytes: audioType ? chatAudioMaxBytes : chatImageMaxBytes,
  });
  // A repeated save can come with an asset that is already tied to this side, and the existing row
  // then stays.
  db.run('INSERT OR IGNORE INTO chat_upload VALUES (?, ?)', id, side.id);
  return { success, item: { id, mime_type, content_bytes: size } };
}

function manageStored(
  call: Call,
  side: Side,
  { action, id, request_id = '' }: Checked<typeof stored>,
) {
  const { db, media } = call;
  // Asked first, since a file in a message may have come from the other side and then is no upload
  // of this one.
  if (action === 'get_url' && id && carriesAsset(db, side, id))
    return addressOf(call, media.find(id));
  const upload = findUpload(db, side, id ? 'id' : 'request_id', id ?? request_id);
  if (action === 'get_url') {
    // An upload that is in no use yet can be opened by the side that sent it. Once in use, it
    // needs a message that carries it for this side; otherwise null leads to the 404.
    const isSent = upload && db.get('SELECT 1 FROM media_use WHERE asset_id = ?', upload.id);
    return addressOf(call, !isSent || carriesAsset(db, side, upload.id) ? upload : null);
  }
  // Deleting what is not found succeeds as well, so the call can be repeated.
  if (upload) media.discard(upload.id);
  return { success };
}

/**
 * Both joins are inner ones: a report on a message without a file gives no row, and so a 404.
 */
const ofReport = `SELECT a.* FROM chat_report r JOIN chat_message m ON m.id = r.message_id
  JOIN media_asset a ON a.id = m.media_asset_id WHERE r.id = ?`;

export default defineFunction({
  name: 'chat-media',
  actor: 'account',
  accepts: command,
  maxUploadBytes: chatAudioMaxBytes,
  check: doneReply,
  handler(call) {
    const { db, account, payload } = call;
    // Comes before the context is settled, because a report is asked for without naming a
    // conversation or a context.
    if (payload.action === 'get_report_url') {
      admit('admin', account);
      refuseOwnAffair(call, payload.report_id.toLowerCase());
      return addressOf(call, db.get<Asset>(ofReport, payload.report_id.toLowerCase()));
    }
    const context = actingContext(db, account.id, payload.context_type, payload.context_id);
    // Opening a file asks for no right to act; saving and deleting do.
    if (payload.action !== 'get_url' && !mayAct(context)) refuse(403, 'not_allowed');
    const side = sideOf(db, context, payload.conversation_id);
    return payload.action === 'save'
      ? store(call, context, side, payload.request_id)
      : manageStored(call, side, payload);
  },
});
