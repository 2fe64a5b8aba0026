import { createContext, use } from 'react';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import {
  type IdentityImageService,
  identityImageTarget,
  type PicturedIdentity,
} from './identityImage.records.ts';
import { type IdentityImage, useIdentityImage } from './useIdentityImage.ts';

type Identity = PicturedIdentity | null | undefined;

/** Who looks at pictures, and the services that resolve them. */
export interface IdentityImageViewer
  extends Record<ContextType, IdentityImageService | null | undefined> {
  accountId: string;
  /** Type and id of the context through which the account acts. */
  kind: ContextType | null;
  id: string | null;
  ready: boolean;
}

export const IdentityImageContext = createContext<IdentityImageViewer | null>(null);

/** How this viewer reads pictures of this identity; null where they cannot. */
function readerOf(viewer: IdentityImageViewer | null, identity: Identity) {
  const { type, id } = identityImageTarget(identity);
  const service = isContextType(type) && viewer?.[type];
  if (!viewer?.ready || !viewer.kind || !viewer.id || !service || !id) return null;
  return {
    contextType: type,
    contextId: id,
    accountId: viewer.accountId,
    viewerContextType: viewer.kind,
    viewerContextId: viewer.id,
    service,
  };
}

/** The portrait or logo of anybody, as whoever acts now may see it. */
export function useIdentityImageUrl(
  identity: Identity,
  legacyUrl: string | null = null,
): IdentityImage {
  const viewer = use(IdentityImageContext);
  const reader = readerOf(viewer, identity);
  const assetId = identityImageTarget(identity).asset;
  const image = useIdentityImage({ ...reader, assetId, enabled: reader !== null });
  if (assetId) return image;
  const isShown = legacyUrl && (reader || !viewer || !identity);
  return isShown ? { url: legacyUrl, status: 'ready' } : { url: null, status: 'empty' };
}
