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
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { actingContext, type Reader, readerOf, viewingMembers } from './contexts.ts';
import { mayOpenAsset } from './workers/pictures.ts';
import { sightOf } from './workers/sight.ts';

const asked = exact({
  context_type: contextType,
  context_id: text(1, 120),
  /** `get_url` is the owner's own way. */
  action: oneOf('get_profile_url', 'get_url'),
  id: uuid,
  ...viewingMembers,
  view_mode: optional(text()),
  preview_as_visitor: optional(flag),
});
const address = exact({
  success: oneOf(true),
  signed_url: text(1),
  expires_in: oneOf(300),
  mime_type: text(1),
});

function mayOpen(db: Database, reader: Reader | null, payload: Checked<typeof asked>) {
  const { context_id: workerId, id, preview_as_visitor } = payload;
  const sight = sightOf(db, reader, workerId, preview_as_visitor);
  return sight && mayOpenAsset(db, workerId, sight, id);
}

/** Pictures of workers: `/public` answers whoever is not signed in, for public profiles. */
export const defineIdentityImages = (type: 'worker', isPublic: boolean) =>
  defineFunction({
    name: `${type}-profile-assets${isPublic ? '/public' : ''}`,
    actor: isPublic ? 'anyone' : 'account',
    accepts: asked,
    check: address,
    handler({ db, account, media, payload }) {
      const { context_id, id, action } = payload;
      const reader =
        account &&
        (action === 'get_url'
          ? actingContext(db, account.id, type, context_id)
          : readerOf(db, account, payload));
      const isShown = payload.context_type === type && mayOpen(db, reader, payload);
      const asset = isShown ? media.find(id) : null;
      return {
        success: true as const,
        ...media.address(asset ?? refuse(404, 'image_not_found'), 300),
      };
    },
  });
