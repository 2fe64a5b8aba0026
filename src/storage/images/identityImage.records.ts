import { isSecureAddress } from '#core/routing/address.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type {
  LocalImageCache,
  LocalImageResource,
  LocalImageResult,
} from '#core/identity/screenRuntime.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type {
  ProfileImageRequest,
  ProfileImageTarget,
  ProfileMediaRequest,
} from '#features/profile/images/profileImages.records.ts';

/** An author, a member of a list, a search result: whoever has a portrait or a logo. */
export interface PicturedIdentity {
  context_type?: string | null;
  type?: string | null;
  context_id?: string | null;
  id?: string | null;
  avatar_asset_id?: string | null;
  image_asset_id?: string | null;
  profile_image_asset_id?: string | null;
  logo_asset_id?: string | null;
}

/** What a service of workers or companies offers for their pictures. */
export interface IdentityImageService {
  getProfileImageUrl?(request: ProfileImageRequest): Promise<unknown>;
  getAnonymousProfileImageUrl?(target: ProfileImageTarget): Promise<unknown>;
  resolveProfileMedia?(request: ProfileMediaRequest): Promise<{ url: unknown; mimeType?: unknown }>;
  localImages?: LocalImageCache | null;
  /** `getProfileImageUrl` goes through `localImages` by itself. */
  localImageReadsHandled?: boolean;
  /** The picture, when it can be shown at once. */
  peekProfileImageUrl?(request: ProfileImageRequest): unknown;
}

/** A picture and who looks at it. */
export interface IdentityImageRead {
  contextType: ContextType;
  contextId: string;
  assetId: string;
  accountId?: string | null;
  viewerContextType?: ContextType | null;
  viewerContextId?: string | null;
  viewMode?: 'owner' | 'authenticated_visitor' | 'anonymous_visitor' | null;
  previewAsVisitor?: boolean;
}

/** Equal reads give the same text, since the members keep their order: one request serves all. */
export function identityImageRequest(read: IdentityImageRead): ProfileImageRequest {
  return {
    context_type: read.contextType,
    context_id: read.contextId,
    id: read.assetId,
    expected_account_id: read.accountId ?? undefined,
    viewer_context_type: read.viewerContextType ?? undefined,
    viewer_context_id: read.viewerContextId ?? undefined,
    ...(read.contextType === 'worker' && {
      view_mode: read.viewMode ?? undefined,
      preview_as_visitor: read.previewAsVisitor ?? false,
    }),
  };
}

export function identityImageTarget(identity: PicturedIdentity | null | undefined) {
  const type = identity?.context_type ?? identity?.type;
  const own = type === 'company' ? identity?.logo_asset_id : identity?.profile_image_asset_id;
  return {
    type,
    id: identity?.context_id ?? identity?.id,
    asset: identity?.avatar_asset_id || identity?.image_asset_id || own,
  };
}

/** One name for a picture, whoever looks at it. */
export function identityImageResource(target: ProfileImageTarget): LocalImageResource {
  const { context_type, context_id, id } = target;
  return { kind: 'identity', contextType: context_type, contextId: context_id, assetId: id };
}

/** In the form of a service's own reply. */
export function toProfileImageReply({ local, url, mimeType }: LocalImageResult) {
  const address = local ? { local_image: true, local_url: url } : { signed_url: url };
  return { success: true, ...address, mime_type: mimeType };
}

/** The address in a reply of any service; null when it has none that may be shown. */
export function profileImageUrlOf(reply: unknown): string | null {
  const { success, local_image, local_url, signed_url } = unwrapDataOrEmpty(reply);
  if (success !== true) return null;
  if (local_image === true && typeof local_url === 'string' && /^blob:/i.test(local_url)) {
    return local_url;
  }
  return isSecureAddress(signed_url) ? signed_url : null;
}
