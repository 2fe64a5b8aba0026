/*
 * Shows a row of filter buttons, each with a small canvas of the current media under that filter.
 * An observer keeps the set of visible canvases, and drawTiles fills just those, on a change of
 * view, on an image load and at intervals for a video. The filter is a CSS style on the canvas, so
 * the same unfiltered pixels serve each tile.
 */
import { type RefObject, useEffect, useState } from 'react';
import {
  type StoryFilterId,
  storyFilters,
} from '#features/ephemeral/presentation/storyFilters.records.ts';
import { cx } from '#ui/cx.ts';
import { EditorTray } from './EditorTray.tsx';

/**
 * One ref type for either element; at run time only the members of the real one exist.
 */
export type StageMediaElement = HTMLImageElement & HTMLVideoElement;

interface StoryFilterPanelProps {
  selectedFilter: StoryFilterId;
  /** The stage's own picture or video: fifteen more players would stall a phone. */
  source: RefObject<StageMediaElement | null>;
  onSelectFilter(id: StoryFilterId): void;
  onClose(): void;
}

const tile = { width: 144, height: 196 };
const videoRedrawMs = 125;

/** Scales the large source down once, and copies that into the other tiles. */
function drawTiles(tiles: Iterable<HTMLCanvasElement>, source: StageMediaElement): void {
  // An image has no videoWidth and falls through to naturalWidth. Media that has not loaded gives
  // 0, and the check below then skips the drawing.
  const width = source.videoWidth || source.naturalWidth;
  const height = source.videoHeight || source.naturalHeight;
  const [first, ...others] = tiles;
  if (!first || !width || !height) return;
  // The larger ratio fills the tile and lets the rest overflow. A 1080×1920 source gives
  // max(0.133, 0.102), so it is drawn at 144×256 with a top offset of (196 - 256) / 2 = -30, which
  // crops 30 pixels above and below.
  const cover = Math.max(tile.width / width, tile.height / height);
  const [w, h] = [width * cover, height * cover];
  first.getContext('2d')?.drawImage(source, (tile.width - w) / 2, (tile.height - h) / 2, w, h);
  for (const canvas of others) canvas.getContext('2d')?.drawImage(first, 0, 0);
}

export function StoryFilterPanel(props: StoryFilterPanelProps) {
  const { selectedFilter, source, onSelectFilter, onClose } = props;
  // State and not a ref, so that the effect runs again once the row element exists.
  const [row, setRow] = useState<HTMLElement | null>(null);
  useEffect(() => {
    const media = source.current;
    if (!row || !media) return undefined;
    // Only the tiles in view, and only once the panel is painted: the observer reports after that.
    const inView = new Set<HTMLCanvasElement>();
    const draw = () => drawTiles(inView, media);
    const observer = new IntersectionObserver(
      (changes) => {
        // The observer reports only tiles whose visibility changed, so the set has to carry the
        // others over from earlier reports.
        for (const { target, isIntersecting } of changes) {
          inView[isIntersecting ? 'add' : 'delete'](target.querySelector('canvas')!);
        }
        draw();
      },
      { root: row, rootMargin: '0px 72px' },
    );
    // Each child of the row must hold a canvas, since the callback looks one up without a check.
    for (const button of row.children) observer.observe(button);
    media.addEventListener('load', draw);
    // A playing video fires no event per frame, so it is redrawn every 125 ms, eight times a
    // second. For an image the timer is undefined, which clearInterval accepts.
    const timer = media.tagName === 'VIDEO' ? setInterval(draw, videoRedrawMs) : undefined;
    return () => {
      observer.disconnect();
      media.removeEventListener('load', draw);
      clearInterval(timer);
    };
  }, [row, source]);

  return (
    <EditorTray title="Filtri" subtitle="Scegli uno stile per la story" onClose={onClose}>
      <div
        ref={setRow}
        className="flex touch-pan-x gap-3 overflow-x-auto overscroll-contain px-4 py-2"
      >
        {storyFilters.map(({ id, label, recipe, preview }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === selectedFilter}
            className="ql-press w-18 shrink-0 rounded-xl text-xs font-semibold text-muted aria-pressed:text-accent"
            onClick={() => onSelectFilter(id)}
          >
            <span
              className={cx(
                'mb-2 block overflow-hidden rounded-xl',
                id === selectedFilter && 'outline-2 outline-offset-2 outline-accent',
              )}
              style={{ background: preview }}
            >
              <canvas {...tile} className="w-full" style={{ filter: recipe }} />
            </span>
            <span className="block truncate">{label}</span>
          </button>
        ))}
      </div>
    </EditorTray>
  );
}
