/*
 * Settles which pictures can be named for local keeping and whose they are. A resource is checked
 * against the exact shape of its kind and then turned into a text key, while ownership is decided
 * by comparing its context with the binding.
 */
import { codeError } from '#core/data/errors.ts';
import { contextType, either, having, integer, maybe, oneOf, text } from '#core/data/exact.ts';
import type { LocalImageResource } from '#core/identity/screenRuntime.ts';
import type { ImageType } from '../cache/cache.records.ts';

/** The account and context that images are kept for. */
export interface ImageBinding {
  accountId: string;
  contextType: string;
  contextId: string;
}

export const localImageTypes: ReadonlySet<unknown> = new Set<ImageType>([
  'image/jpeg',
  'image/png',
  'image/webp',
  'image/avif',
  'image/gif',
]);

/**
 * Excludes spaces and the characters that separate parts of an address, so an id cannot run into
 * its neighbours.
 */
const id = text(1, 256, /^[^\s/:?&#]+$/);
// oxlint-disable-next-line no-control-regex
const revision = maybe(either(text(0, 256, /^[^/?&#\0-\x1f]*$/), integer(0)));
const image = { assetId: id, revision };
const author = { authorContextType: contextType, authorContextId: id };

export const boundContext = having({ contextType, contextId: id });
const identity = having({ ...image, kind: oneOf('identity'), contextType, contextId: id });
const post = having({ ...image, ...author, kind: oneOf('post'), postId: id });
const reel = having({
  ...image,
  ...author,
  kind: oneOf('ephemeral'),
  contentKind: oneOf('reel'),
  contentId: id,
});
const knownResource = either(identity, either(post, reel));

/** Names one picture, on the device as in memory. The revisions 3 and "3" are two pictures. */
export function localImageKey(resource: LocalImageResource): string {
  if (!knownResource(resource)) throw codeError('INVALID_LOCAL_IMAGE_RESOURCE');
  // JSON keeps the parts apart and their types intact. Revision 3 of asset a1 in Marco's post p1
  // ends in `"post","p1","worker","marco","a1",3`. Changing the order or the parts would orphan
  // pictures stored under earlier keys.
  return JSON.stringify([
    'image',
    1,
    resource.kind,
    ...placeOf(resource),
    resource.assetId,
    resource.revision ?? '',
  ]);
}

/**
 * The kind comes before these parts in the key, so places of different length cannot be confused.
 */
function placeOf(resource: LocalImageResource): string[] {
  if (resource.kind === 'identity') return [resource.contextType, resource.contextId];
  const { authorContextType, authorContextId } = resource;
  return resource.kind === 'post'
    ? [resource.postId, authorContextType, authorContextId]
    : [resource.contentKind, resource.contentId, authorContextType, authorContextId];
}

/** Pictures of whoever acts: their own profile and posts. */
export function isOwnImage(resource: LocalImageResource, binding: ImageBinding): boolean {
  // Reels are not counted as own, even when their author is the bound context.
  if (resource.kind === 'ephemeral') return false;
  const [type, id] =
    resource.kind === 'identity'
      ? [resource.contextType, resource.contextId]
      : [resource.authorContextType, resource.authorContextId];
  return type === binding.contextType && id === binding.contextId;
}
