/*
 * Asks the backend function of one kind of profile, worker or company, for the addresses of its
 * pictures and files. Requests for an asset first pass `contextOf`, which refuses a context of the
 * other kind before anything is sent. Visitors with an account, anonymous visitors and owners each
 * have their own method, and only the anonymous one goes through the public endpoint.
 */
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import { webAddress } from '#core/routing/address.ts';
import { createBackendError } from '#core/data/errors.ts';
import { text } from '#core/data/exact.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type {
  ProfileImageRequest,
  ProfileImageTarget,
  ProfileMediaRequest,
} from './profileImages.records.ts';

const contextId = text(1, 120, /\S/);

/** Addresses of the pictures of workers or companies, for visitors and for their owners. */
export function createProfileImagesAdapter(client: CallableClient, type: ContextType) {
  const backend = createBackendCaller(client);
  const assets = `${type}-profile-assets`;
  const fault = (of: 'CONTEXT' | 'TARGET') => `INVALID_${type.toUpperCase()}_${of}`;
  // Workers get `INVALID_WORKER_TARGET` and companies `INVALID_COMPANY_CONTEXT` when a picture is
  // asked for. `resolveProfileMedia` uses the `CONTEXT` code for both.
  const targetFault = fault(type === 'worker' ? 'TARGET' : 'CONTEXT');

  function contextOf({ context_type, context_id }: Omit<ProfileImageTarget, 'id'>, code: string) {
    // The methods that call this are async, so callers see the throw as a rejected promise.
    if (context_type !== type || !contextId(context_id)) throw createBackendError(400, code);
    return { context_type, context_id: context_id.trim() };
  }

  return Object.freeze({
    async getProfileImageUrl(request: ProfileImageRequest) {
      // The fields are picked one by one, which keeps `expected_account_id` out of the body: it
      // travels as an option of the call.
      const { id, viewer_context_type, viewer_context_id, view_mode, preview_as_visitor } = request;
      const viewer = { viewer_context_type, viewer_context_id, view_mode, preview_as_visitor };
      return backend.edge(
        assets,
        { ...contextOf(request, targetFault), action: 'get_profile_url', id, ...viewer },
        { expectedAccountId: request.expected_account_id },
      );
    },
    async getAnonymousProfileImageUrl(target: ProfileImageTarget) {
      const context = contextOf(target, targetFault);
      return backend.publicEdge(`${assets}/public`, {
        ...context,
        action: 'get_profile_url',
        id: target.id,
      });
    },
    async resolveProfileMedia(
      request: ProfileMediaRequest,
    ): Promise<{ url: unknown; mimeType?: unknown }> {
      const { id, url, expected_account_id: expectedAccountId } = request;
      // An empty id counts as none. The plain address is then returned as it stands, without a
      // request, and anything but a web address is refused.
      if (!id) {
        if (webAddress(url)) return { url };
        throw createBackendError(400);
      }
      const command = { ...contextOf(request, fault('CONTEXT')), action: 'get_url', id };
      const reply = unwrapDataOrEmpty(await backend.edge(assets, command, { expectedAccountId }));
      return { url: reply.signed_url, mimeType: reply.mime_type };
    },
  });
}

export type ProfileImages = ReturnType<typeof createProfileImagesAdapter>;
