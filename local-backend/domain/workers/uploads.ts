/*
 * Stores, looks up and deletes the files of a worker's profile, one action for each call. Saving
 * and asking for the status give the same small item, so a client that lost the reply to a save
 * can ask again with its `request_id`. Lookups stay within the account that is signed in.
 */
import { type Checked, either, exact, oneOf, text, uuid, uuidString } from '#core/data/exact.ts';
import { getProfileMediaPolicy } from '#features/worker-editor/adapter/workerMedia.records.ts';
import {
  documentPurposes,
  isImagePurpose,
  workerImageFields,
} from '#features/profile/images/profileMedia.records.ts';
import type { Asset } from '../../core/media.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { actingContext } from '../contexts.ts';

const worker = { context_type: oneOf('worker'), context_id: text(1, 120) };
const purposes = oneOf('avatar', 'cover', 'portfolio_image', ...Object.values(documentPurposes));

/**
 * Each action accepts its own members only: a deletion goes by asset id, a status by request id.
 */
export const uploadCommand = either(
  exact({ ...worker, action: oneOf('save'), purpose: purposes, request_id: uuidString }),
  either(
    exact({ ...worker, action: oneOf('get_status'), request_id: uuidString }),
    exact({ ...worker, action: oneOf('delete'), id: uuid }),
  ),
);

export const uploadPolicy = getProfileMediaPolicy();
const purpose = 'worker-profile';

/** Pictures and documents that are sent before the save that puts them to use. */
export function manageUpload(
  { db, media, files, account }: Tools & { account: Account },
  sent: Checked<typeof uploadCommand>,
) {
  actingContext(db, account.id, 'worker', sent.context_id);
  // The column becomes part of the SQL text, so its type admits two fixed names; the value is
  // bound. An asset of another account or purpose gives the same 404 as none.
  const findOwn = (column: 'id' | 'request_id', value: string) =>
    db.get<Asset>(
      `SELECT * FROM media_asset WHERE account_id = ? AND purpose = ? AND ${column} = ?`,
      account.id,
      purpose,
      value,
    ) ?? refuse(404, 'asset_not_found');

  if (sent.action === 'delete') {
    media.discard(findOwn('id', sent.id).id);
    return { success: true as const };
  }
  const { imageTypes, documentTypes, maxBytes } = uploadPolicy;
  // The purpose that was sent only picks the accepted file types. What gets stored is the constant
  // above, by which `findOwn` finds it again.
  const { id, mime_type } =
    sent.action === 'get_status'
      ? findOwn('request_id', sent.request_id)
      : media.store({
          accountId: account.id,
          purpose,
          requestId: sent.request_id,
          bytes: (files.file ?? refuse(400, 'file_required')).bytes,
          types: isImagePurpose(sent.purpose, workerImageFields) ? imageTypes : documentTypes,
          maxBytes,
        });
  return { success: true as const, item: { id, mime_type } };
}
