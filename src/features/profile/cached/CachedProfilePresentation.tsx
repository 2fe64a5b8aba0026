/*
 * Shows a profile snapshot with pictures from the device's image cache. For avatar and cover
 * alike, `useSavedImage` first asks the cache for an image it holds already and otherwise shows
 * the one that `load` fetched and decoded. Until the pictures named by the snapshot have a URL, a
 * status screen takes the profile's place.
 */
import { useEffect, useState } from 'react';
import { assertWhile } from '#core/data/currency.ts';
import type { LocalImageCache, LocalImageResource } from '#core/identity/screenRuntime.ts';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';
import { assetsOfCopy, type OwnerProfileSnapshot } from './savedProfile.records.ts';
import { CachedProfileView, type CachedProfileViewProps } from './CachedProfileView.tsx';

type Props = CachedProfileViewProps & { localImages?: LocalImageCache | null };

/** The device's copy of one's own profile, once its pictures are found there and decoded. */
export function CachedProfilePresentation({ localImages = null, images, ...view }: Props) {
  const assets = assetsOfCopy(view.snapshot);
  const savedAvatar = useSavedImage(localImages, view.snapshot, assets.avatar);
  const savedCover = useSavedImage(localImages, view.snapshot, assets.cover);
  // A picture handed in by the parent wins over the saved one.
  const avatar = images?.avatar ?? savedAvatar;
  const cover = images?.cover ?? savedCover;
  // A profile that names no cover does not wait for one.
  if ((assets.avatar && !avatar) || (assets.cover && !cover)) {
    return <StatusScreen logoOnly>Caricamento profilo…</StatusScreen>;
  }
  return <CachedProfileView {...view} images={{ avatar, cover }} />;
}

function useSavedImage(
  cache: LocalImageCache | null,
  { kind: contextType, profile }: OwnerProfileSnapshot,
  assetId: string | undefined,
): string | undefined {
  const contextId = String(profile.id);
  const [loaded, setLoaded] = useState<{ cache: object; assetId: string; url: string }>();
  useEffect(() => {
    if (!cache || !assetId) return;
    let isCurrent = true;
    const resource = { kind: 'identity', contextType, contextId, assetId } as const;
    void load(cache, resource, () => isCurrent).then((url) => {
      if (isCurrent && url) setLoaded({ cache, assetId, url });
    });
    // After a change of profile or picture, a late answer must not replace the newer one.
    return () => {
      isCurrent = false;
    };
  }, [cache, contextType, contextId, assetId]);

  if (!cache || !assetId) return undefined;
  const held = cache.peekImage({ kind: 'identity', contextType, contextId, assetId });
  // `loaded` outlives a change of `assetId`, so without this check the former picture would show
  // until the new one is ready.
  const isThisOne = loaded?.cache === cache && loaded.assetId === assetId;
  return held?.url ?? (isThisOne ? loaded.url : undefined);
}

async function load(
  cache: LocalImageCache,
  resource: LocalImageResource,
  isCurrent: () => boolean,
) {
  const assertCurrent = assertWhile(isCurrent, 'CACHED_PROFILE_RETIRED');
  const found = await cache.getOwnPresentation({ resource, assertCurrent }).catch(() => null);
  if (!found) return null;
  const image = Object.assign(new Image(), { src: found.url });
  // Decoding ahead lets the picture appear together with the page. If it fails, the URL is used
  // all the same.
  await image.decode().catch(() => {});
  return found.url;
}
