/*
 * Draws the picture of a story or a Reel for lists. Both kinds ask `useEphemeralMediaUrl` for an
 * address and pass it to `Still`, which draws an image or a video's still. They differ in how they
 * bridge the time without an address: a Reel goes on showing its last image, while a story shows
 * an icon or the look given by `asLeft`. That look is dropped once loading has failed.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { useLookAsLeft } from '#features/posts/cached/useLookAsLeft.ts';
import { cx } from '#ui/cx.ts';
import { ImageIcon } from '#ui/icons.ts';
import { StillVideo } from '#ui/surfaces/StillVideo.tsx';
import { storyFilterRecipe } from '../presentation/storyFilters.records.ts';
import type { StoryMediaProps } from '../runtime/ephemeralRuntime.records.ts';
import { useEphemeralMediaUrl } from '../runtime/useEphemeralMediaUrl.ts';

/** The picture of a story or Reel in a list. */
export function StoryMedia(props: StoryMediaProps) {
  return props.kind === 'reel' ? <ReelPicture {...props} /> : <StoryPicture {...props} />;
}

function ReelPicture(props: StoryMediaProps) {
  const { story, thumbnail, alt = '', className = 'absolute inset-0 size-full' } = props;
  const { url, type, failed, isGone } = useEphemeralMediaUrl(story, {
    kind: 'reel',
    useCover: thumbnail,
  });
  const lookAsLeft = useLookAsLeft(failed ? undefined : props.asLeft);
  // Whoever comes back to the page would see a black card until there is another address.
  const [last, setLast] = useState<string>();
  // React allows a component to set its own state while rendering and then renders it again at
  // once; the comparison with `last` ends that loop. Only images are remembered, because the
  // fallback is drawn as one.
  if (url && url !== last && type === 'image') setLast(url);
  // A file that is gone takes its old picture with it; an address that is merely missing does not.
  const shown = url ?? (isGone ? undefined : last);
  if (!shown) {
    return (
      <span
        {...labelled(alt)}
        data-post-media-ready={failed}
        className={cx('block', className)}
        style={lookAsLeft}
      />
    );
  }
  // Without a current `url` the address is the remembered one, which is an image whatever `type`
  // says by now.
  return <Still {...{ alt, className, lookAsLeft }} url={shown} type={url ? type : 'image'} />;
}

/** Asks for its address only while it is on screen: a long row must not sign every file. */
function StoryPicture({ story, alt = '', className, asLeft }: StoryMediaProps) {
  const box = useRef<HTMLSpanElement>(null);
  // Without an observer nothing could ever report the box as visible, so it counts as on screen
  // from the start.
  const [onScreen, setOnScreen] = useState(typeof IntersectionObserver === 'undefined');
  useEffect(() => {
    if (typeof IntersectionObserver === 'undefined') return undefined;
    return watchOnScreen(box.current!, ({ isIntersecting }) => setOnScreen(isIntersecting));
  }, []);
  const { url, type, failed, onError } = useEphemeralMediaUrl(story, {
    enabled: onScreen,
    gate: true,
  });
  const lookAsLeft = useLookAsLeft(failed ? undefined : asLeft);
  return (
    <span
      ref={box}
      {...(!url && labelled(alt))}
      data-post-media-ready={Boolean(url) || failed}
      className={cx('ql-ephemeral-thumb', className)}
      style={lookAsLeft}
    >
      {/* A video draws its first frame late, and on a phone that saves power never. */}
      {!lookAsLeft.background && <ImageIcon className="size-7" strokeWidth={1.5} />}
      {url && (
        <Still
          {...{ url, type, alt, onError }}
          filter={storyFilterRecipe(story.filter_id)}
          className="size-full min-h-0"
        />
      )}
    </span>
  );
}

/**
 * An empty `alt` means decoration, so the placeholder gets neither role nor name.
 */
const labelled = (alt: string) => (alt ? { role: 'img', 'aria-label': alt } : {});

interface StillProps {
  url: string;
  type: string | null;
  alt: string;
  filter?: string;
  lookAsLeft?: CSSProperties;
  className: string;
  onError?(): void;
}

function Still({ url, type, alt, filter, lookAsLeft, className, onError }: StillProps) {
  // `filter` comes after the spread, so it replaces one from `lookAsLeft` even when it is
  // undefined.
  const look = { className: cx('object-cover', className), style: { ...lookAsLeft, filter } };
  return type === 'video' ? (
    <StillVideo {...look} src={url} />
  ) : (
    <img {...look} src={url} alt={alt} draggable={false} onError={onError} />
  );
}
