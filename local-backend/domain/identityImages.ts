import { contextType, exact, flag, oneOf, optional, text, uuid } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { actingContext, readerOf, viewingMembers } from './contexts.ts';
import { isApart } from './network.ts';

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

const pictureOf = {
  worker: `SELECT is_public FROM worker
    WHERE id = ? AND ? IN (profile_image_asset_id, cover_asset_id)`,
  company:
    'SELECT 1 AS is_public FROM company WHERE id = ? AND ? IN (logo_asset_id, cover_asset_id)',
};

/** Pictures of profiles: `/public` answers whoever is not signed in, for public profiles. */
export const defineIdentityImages = (type: ContextType, isPublic: boolean) =>
  defineFunction({
    name: `${type}-profile-assets${isPublic ? '/public' : ''}`,
    actor: isPublic ? 'anyone' : 'account',
    accepts: asked,
    check: address,
    handler({ db, account, media, payload }) {
      const { context_id, id, action } = payload;
      if (account && action === 'get_url') actingContext(db, account.id, type, context_id);
      const reader = account && readerOf(db, account, payload);
      const picture = db.get<{ is_public: number }>(pictureOf[type], context_id, id);
      const isHidden =
        payload.context_type !== type ||
        (isPublic && !picture?.is_public) ||
        (reader && isApart(db, reader.id, context_id));
      const asset = picture && !isHidden ? media.find(id) : null;
      return {
        success: true as const,
        ...media.address(asset ?? refuse(404, 'image_not_found'), 300),
      };
    },
  });
