import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import type { MediaItem } from '../adapter/content.records.ts';
import type { EphemeralKind } from '../adapter/presentation.records.ts';
import { cachedRows } from '../lists/cachedRows.controller.ts';
import { useActivityRegistry } from '../lists/useActivityListReader.ts';
import { hasContent } from './ephemeralRuntime.controller.ts';
import { followMediaAddress, type MediaState } from './mediaAddress.controller.ts';
import { useEphemeralRuntime } from './useEphemeralRuntime.ts';
import { useVisibilityEpoch } from './useVisibilityEpoch.ts';

interface MediaUrlOptions {
  /** Whether to resolve now: the element is on screen, the viewer is open. */
  enabled?: boolean;
  kind?: EphemeralKind;
  /** A Reel's cover in place of its video. */
  useCover?: boolean;
  /** A story in a bar: its picture is decoded before it is shown, and goes at the story's end. */
  gate?: boolean;
}

/**
 * The address of a story's or Reel's file: there only while the page is seen, and renewed before it
 * expires. A video takes it through `useMediaSource(url, renew)`, which keeps its position.
 */
export function useEphemeralMediaUrl(
  item: MediaItem | null | undefined,
  { enabled = true, kind = 'story', useCover = false, gate = false }: MediaUrlOptions = {},
) {
  const runtime = useEphemeralRuntime();
  const { registry, phase } = useActivityRegistry();
  const client = useQueryClient();
  const visibilityEpoch = useVisibilityEpoch(enabled);
  const [primary, cover] = item?.media_ids ?? [];
  const assetId = (kind === 'reel' && useCover && cover) || primary;
  const mayResolve = enabled && runtime?.mediaEnabled && phase === 'idle' && isDocumentVisible();
  const key =
    mayResolve && item?.id && assetId
      ? [runtime.lifetimeKey, runtime.mediaEpoch, visibilityEpoch, item.id, assetId, gate].join()
      : null;

  const [resolved, setResolved] = useState<MediaState & { key: string }>();
  const follower = useRef<ReturnType<typeof followMediaAddress>>(null);
  const follow = useEffectEvent((followed: string) =>
    item && assetId && hasContent(runtime)
      ? followMediaAddress(runtime, {
          kind,
          item,
          assetId,
          isBubble: gate && kind === 'story',
          onChange(state) {
            setResolved({ ...state, key: followed });
            // Its author deleted it, or is no longer connected: nothing else tells the lists that show it.
            // A day later many are gone at once, and must not begin the same read again and again.
            // An owner's section shows placeholders during a read, and would ask again without end.
            if (state.isGone && !registry) {
              cachedRows(client, runtime, kind).reread({ cancelRefetch: false });
            }
          },
        })
      : null,
  );
  useEffect(() => {
    if (key === null) return undefined;
    const mine = follow(key);
    follower.current = mine;
    return () => {
      mine?.stop();
      follower.current = null;
      setResolved(undefined);
    };
  }, [key]);

  const { renew, onError } = useStable({
    renew: async () => follower.current?.renew(),
    onError: () => follower.current?.onError(),
  });
  const current = resolved?.key === key ? resolved : undefined;
  return {
    url: current?.address?.url,
    type: current?.address?.type ?? item?.media_type ?? null,
    /** No address could be had; `renew` tries again. */
    failed: current?.failed ?? false,
    isGone: current?.isGone ?? false,
    renew,
    /** For an `img` that cannot show the address. */
    onError,
  };
}
