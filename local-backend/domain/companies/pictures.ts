/*
 * Gives out the address of a company's logo or cover and handles the uploads that its team sends
 * before a save puts them to use. A question goes from the viewer's context through the company's
 * sight to the asset, and ends in a 404 where any of these fails. Uploads are tied to their
 * company by a purpose text that is built in one place, so storing and finding agree. Whoever
 * uploads must be allowed to act for the company, and that is checked before anything is stored or
 * discarded.
 */
import {
  type Checked,
  either,
  exact,
  flag,
  oneOf,
  optional,
  text,
  uuid,
  uuidString,
} from '#core/data/exact.ts';
import { brandMediaPolicy } from '#features/company-management/adapter/brandMedia.records.ts';
import type { Database } from '../../core/database.ts';
import type { Asset } from '../../core/media.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { actingContext, mayAct, readerOf, viewingMembers } from '../contexts.ts';
import { isOfTeam } from './profiles.ts';
import { requireCompanySight } from './sight.ts';

const company = { context_type: oneOf('company'), context_id: text(1, 120) };

export const pictureQuestion = exact({
  ...company,
  /** `get_url` is the team's own way. */
  action: oneOf('get_profile_url', 'get_url'),
  id: uuid,
  ...viewingMembers,
  view_mode: optional(text()),
  preview_as_visitor: optional(flag),
});

/**
 * A save and its status are known by the client's request id, since the client may not have
 * learned the asset's id yet. A deletion needs the asset's id instead.
 */
export const uploadCommand = either(
  exact({
    ...company,
    action: oneOf('save', 'get_status'),
    purpose: optional(oneOf('logo', 'cover')),
    request_id: uuidString,
  }),
  exact({ ...company, action: oneOf('delete'), id: uuid }),
);

/** It names the company, so that a picture sent for one is not put to use by another. */
const purposeOf = (companyId: string) => `company-brand:${companyId}`;

/** A logo or cover that one of the team sent for this company, in use or not. */
export const findBrandUpload = (db: Database, companyId: string, id: string) =>
  db.get<Asset>(
    'SELECT * FROM media_asset WHERE id = ? AND purpose = ? AND account_id IS NOT NULL',
    id,
    purposeOf(companyId),
  );

/** A paused company keeps its pictures for its team only. */
export function showPicture(
  { db, media, account }: Tools & { account: Account | null },
  asked: Checked<typeof pictureQuestion>,
) {
  const { context_id: companyId, id } = asked;
  // Without an account, `get_url` falls back to the visitor's way, so it opens no more than
  // `get_profile_url` does.
  const isOwnWay = account !== null && asked.action === 'get_url';
  // On the own way the company itself is the viewer. Without an account the reader is null, which
  // the sight rule takes as an anonymous viewer.
  const reader = isOwnWay
    ? actingContext(db, account.id, 'company', companyId)
    : account && readerOf(db, account, asked);
  const { company: shown, isOperating } = requireCompanySight(db, reader, companyId);
  const isInUse = id === shown.logo_asset_id || id === shown.cover_asset_id;
  const maySee = isOperating || (account !== null && isOfTeam(db, companyId, account.id));
  // An id that is not the current logo or cover never reaches `media.find`, so this cannot be used
  // to fetch other assets. On the visitor's way the second branch is simply false, and the refusal
  // below is the same 404 whatever the reason.
  const asset = isInUse && maySee ? media.find(id) : isOwnWay && findBrandUpload(db, companyId, id);
  return { success: true as const, ...media.address(asset || refuse(404, 'image_not_found'), 300) };
}

/** Pictures that are sent before the save that puts them to use. */
export function manageUpload(
  { db, media, files, account }: Tools & { account: Account },
  sent: Checked<typeof uploadCommand>,
) {
  const context = actingContext(db, account.id, 'company', sent.context_id);
  if (!mayAct(context)) refuse(403, 'not_allowed');
  if (sent.action === 'delete') {
    // Looked up by company and not by account, so one member can discard what another sent.
    // Finding nothing still counts as success, so a repeated deletion does no harm.
    const own = findBrandUpload(db, context.id, sent.id);
    if (own) media.discard(own.id);
    return { success: true as const };
  }
  const purpose = purposeOf(context.id);
  // A status is asked by the account that sent the picture: another member's upload with the same
  // request id is not found and ends in the 404 below.
  const asset =
    sent.action === 'save'
      ? media.store({
          accountId: account.id,
          purpose,
          requestId: sent.request_id,
          bytes: (files.file ?? refuse(400, 'file_required')).bytes,
          types: brandMediaPolicy.imageTypes,
          maxBytes: brandMediaPolicy.maxBytes,
        })
      : db.get<Asset>(
          'SELECT * FROM media_asset WHERE account_id = ? AND purpose = ? AND request_id = ?',
          account.id,
          purpose,
          sent.request_id,
        );
  const { id, mime_type } = asset ?? refuse(404, 'image_not_found');
  return { success: true as const, item: { id, mime_type } };
}
