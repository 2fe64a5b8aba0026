/*
 * Answers a request for one picture or document of a worker with an address that is good for 300.
 * The action settles who is reading, that reader's sight of the worker decides whether the asset
 * may be opened, and only then is it looked up. A context that is no worker, a lack of sight and a
 * missing asset all end in the same 404, so the answer doesn't tell which it was.
 */
import {
  type Checked,
  contextType,
  exact,
  flag,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import type { Database } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';
import type { Account, Tools } from '../core/tools.ts';
import { actingContext, type Reader, readerOf, viewingMembers } from './contexts.ts';
import { mayOpenAsset } from './workers/pictures.ts';
import { sightOf } from './workers/sight.ts';

export const pictureQuestion = exact({
  context_type: contextType,
  context_id: text(1, 120),
  /** `get_url` is the owner's own way. */
  action: oneOf('get_profile_url', 'get_url'),
  id: uuid,
  ...viewingMembers,
  view_mode: optional(text()),
  preview_as_visitor: optional(flag),
});
export const pictureAddress = exact({
  success: oneOf(true),
  signed_url: text(1),
  expires_in: oneOf(300),
  mime_type: text(1),
});

function mayOpen(db: Database, reader: Reader | null, payload: Checked<typeof pictureQuestion>) {
  const { context_id: workerId, id, preview_as_visitor } = payload;
  const sight = sightOf(db, reader, workerId, preview_as_visitor);
  return sight && mayOpenAsset(db, workerId, sight, id);
}

/** The address of a worker's picture or document, for whoever may see it. */
export function showPicture(
  { db, account, media }: Tools & { account: Account | null },
  asked: Checked<typeof pictureQuestion>,
) {
  const { context_id, id, action } = asked;
  // Without an account the reader is null, and sight is judged for nobody in particular. For
  // `get_url` the account must act as the very worker whose picture it asks for.
  const reader =
    account &&
    (action === 'get_url'
      ? actingContext(db, account.id, 'worker', context_id)
      : readerOf(db, account, asked));
  const isShown = asked.context_type === 'worker' && mayOpen(db, reader, asked);
  const asset = isShown ? media.find(id) : null;
  return { success: true as const, ...media.address(asset ?? refuse(404, 'image_not_found'), 300) };
}
