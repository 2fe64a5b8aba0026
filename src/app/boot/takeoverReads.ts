import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import { ephemeralListLimits } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import { isOwnImage } from '#storage/images/localImage.records.ts';
import { pageImages } from '#storage/presentation/pageImages.ts';
import type { SavedPage } from '#storage/presentation/presentation.records.ts';
import { askAs } from './firstReads.ts';
import type { StoredSession } from './storedSession.ts';

/**
 * Asks for all that the live Home must show before it takes over from the saved one: the strips at
 * its top, and whether the pictures in sight may still be shown. Without a saved page nobody waits
 * for these, and they would only delay the posts.
 */
export function startTakeoverReads(session: StoredSession, { page, scope }: SavedPage): void {
  const { contextType: context_type, contextId: context_id } = scope;
  const { story, reel } = ephemeralListLimits;
  for (const list of [
    { kind: 'story', limit: story, highlights_only: false },
    { kind: 'reel', limit: reel },
  ]) {
    const payload = { context_type, context_id, action: 'list', ...list };
    void askAs(session, '/rest/v1/rpc/get_ephemeral_content', { payload });
  }

  const viewer = { viewer_context_type: context_type, viewer_context_id: context_id };
  const asked = new Set<string>();
  for (const { name, resource } of pageImages(page)) {
    // Live, a story shows itself in place of its author. One's own pictures need no permission.
    const isShownLive = !name.startsWith('frame:story:') && !isOwnImage(resource, scope);
    if (!isShownLive || asked.has(resource.assetId)) continue;
    asked.add(resource.assetId);
    const [service, command] = pictureRequest(resource, viewer);
    void askAs(session, `/functions/v1/${service}`, command);
  }
}

function pictureRequest(resource: LocalImageResource, viewer: object): [string, object] {
  const { kind, assetId: id } = resource;
  if (kind === 'post') {
    return ['post-media', { action: 'get_post_url', id, post_id: resource.postId, ...viewer }];
  }
  if (kind === 'ephemeral') {
    const { contentId: content_id } = resource;
    return ['ephemeral-media', { action: 'get_url', id, content_id, ...viewer }];
  }
  const { contextType: context_type, contextId: context_id } = resource;
  const command = { context_type, context_id, action: 'get_profile_url', id, ...viewer };
  return context_type === 'worker'
    ? ['worker-profile-assets', { ...command, preview_as_visitor: false }]
    : ['company-profile-assets', command];
}
