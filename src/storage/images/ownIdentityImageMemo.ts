/*
 * Remembers for up to four minutes what the backend granted for a profile picture, so that
 * repeated requests need no new call. A request goes through `recall` first; if that has nothing,
 * requests with the same JSON share one `ask`, which notes the grant when it succeeds. Blob
 * addresses are not kept here: they are looked up in the image cache each time, as it may have
 * revoked them.
 */
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ProfileImageRequest } from '#features/profile/images/profileImages.records.ts';
import {
  type IdentityImageService,
  identityImageResource,
  profileImageUrlOf,
  toProfileImageReply,
} from './identityImage.records.ts';

const longestMs = 240_000;

interface Granted {
  /** Null where the device's copy is shown: only the image cache knows whether it is still there. */
  reply: unknown;
  start: number;
  end: number;
}

/**
 * Asks once for a picture that many avatars show: what the backend granted holds for a few minutes.
 * Pictures of whoever acts can also be had without waiting.
 */
export function ownIdentityImageMemo(
  service: IdentityImageService,
  binding: { accountId: string; contextType: string | null; contextId: string | null },
): IdentityImageService {
  const { localImages } = service;
  const flights = new Map<string, Promise<unknown>>();
  // Kept apart so that up to 256 grants for others never push out those of whoever acts.
  const own = { granted: new Map<string, Granted>(), limit: 2 };
  const others = { granted: new Map<string, Granted>(), limit: 256 };

  const isOwn = (request: ProfileImageRequest) =>
    request.expected_account_id === binding.accountId &&
    request.context_type === binding.contextType &&
    request.context_id === binding.contextId &&
    request.viewer_context_type === binding.contextType &&
    request.viewer_context_id === binding.contextId &&
    request.preview_as_visitor !== true &&
    request.view_mode !== 'anonymous_visitor';

  function recall(request: ProfileImageRequest): unknown {
    const mine = isOwn(request);
    const { granted } = mine ? own : others;
    const key = JSON.stringify(request);
    const known = granted.get(key);
    const holds = known !== undefined && known.start <= Date.now() && Date.now() < known.end;
    if (!holds) granted.delete(key);
    // An own picture may still be shown from the image cache after its grant ran out; one of
    // somebody else needs a valid grant.
    if (!holds && !mine) return null;
    const held = localImages?.peekImage(identityImageResource(request));
    if (held) return toProfileImageReply(held);
    return holds ? known.reply : null;
  }

  async function ask(request: ProfileImageRequest): Promise<unknown> {
    const { granted, limit } = isOwn(request) ? own : others;
    const start = Date.now();
    // `resolveAuthorized` returns only the picture, so the lifetime is caught inside `authorize`.
    // If that is not called it stays undefined and no grant is noted.
    let seconds: unknown;
    const authorize = async () => {
      const reply = await service.getProfileImageUrl!(request);
      seconds = unwrapDataOrEmpty(reply).expires_in;
      return reply;
    };
    const reply = localImages
      ? toProfileImageReply(
          await localImages.resolveAuthorized({
            resource: identityImageResource(request),
            expectedAccountId: request.expected_account_id,
            authorize,
          }),
        )
      : await authorize();
    const url = profileImageUrlOf(reply);
    // Counted from before the request and cut by 5 seconds: 60 gives 55 s, while 600 would give
    // 595 s and is held to 240 s.
    const end = start + Math.min(longestMs, ((seconds as number) - 5) * 1000);
    if (url && Number.isSafeInteger(seconds) && Date.now() < end) {
      granted.set(JSON.stringify(request), {
        reply: url.startsWith('blob:') ? null : reply,
        start,
        end,
      });
      // A map keeps insertion order, so the first key is the one added longest ago.
      const [oldest] = granted.keys();
      if (granted.size > limit) granted.delete(oldest!);
    }
    return reply;
  }

  return Object.freeze<IdentityImageService>({
    localImages,
    localImageReadsHandled: true,
    peekProfileImageUrl: (request) => (isOwn(request) ? recall(request) : null),
    async getProfileImageUrl(request) {
      const known = recall(request);
      if (known) return known;
      const key = JSON.stringify(request);
      // Cleared on failure too, so the next request asks again.
      const asked = flights.get(key) ?? ask(request).finally(() => flights.delete(key));
      flights.set(key, asked);
      return asked;
    },
  });
}
