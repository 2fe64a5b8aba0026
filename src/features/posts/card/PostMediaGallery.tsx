/*
 * Shows the pictures of a post as one button or as a strip that is paged sideways. With no
 * pictures yet it keeps a box for the expected ones, or says that they could not be had. In the
 * strip, drags, keys and scrolling all end in arriveAt, which keeps the counter and the shape of
 * the box in step with the picture in view.
 */
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import type { ShownMedia } from '../media/postMedia.adapter.ts';
import type { PostMediaView } from '../media/usePostMedia.ts';
import { PostImage, usePictureBox } from './PostImage.tsx';
import { useTrackDrag } from './useTrackDrag.ts';

interface GalleryProps {
  items: readonly ShownMedia[];
  /**
   * The index counts from 0 in the order of items; the spoken labels add 1.
   */
  onOpen: (index: number) => void;
}

interface PostMediaGalleryProps extends GalleryProps {
  /** Drawn over the lower edge of the pictures. */
  activity?: ReactNode;
  /** How many pictures are to come: their place is kept. */
  expectedCount?: number;
  status?: PostMediaView['status'];
}

/** The pictures of a post, from edge to edge of its card. */
export function PostMediaGallery(props: PostMediaGalleryProps) {
  const { items, onOpen, activity, expectedCount = 0, status = 'ready' } = props;
  const [first] = items;
  // Nothing to show and nothing expected draws nothing. With expectedCount 3 and no items the box
  // is held, and the error text appears in it only when status is 'error'.
  if (!first) return expectedCount > 0 && <Awaited failed={status === 'error'} />;
  // The keys tie the state inside to the pictures. Going from ids a,b to a,b,c changes the key
  // from "a,b" to "a,b,c", so the carousel mounts anew at its first picture, and no index can
  // outlive a shorter list. A new address under the same id keeps the state.
  return (
    <div className="ql-post-media" data-post-media-ready="true">
      {items.length === 1 ? (
        <SinglePicture key={first.id} item={first} onOpen={() => onOpen(0)} />
      ) : (
        <PostMediaCarousel key={items.map(({ id }) => id).join()} items={items} onOpen={onOpen} />
      )}
      {activity}
    </div>
  );
}

function Awaited({ failed }: { failed: boolean }) {
  return (
    <div
      className="ql-post-media"
      data-post-media-ready="false"
      data-presentation-media-error={failed}
    >
      <div
        role="img"
        aria-label={failed ? 'Immagini non disponibili' : 'Preparazione delle immagini'}
        className="ql-post-media-single"
      >
        {failed && (
          <p className="grid h-full place-items-center p-6 text-center text-muted">
            Immagini non disponibili. Riapri il post per verificarne l’accesso.
          </p>
        )}
      </div>
    </div>
  );
}

function SinglePicture({ item, onOpen }: { item: ShownMedia; onOpen: () => void }) {
  const box = usePictureBox(item.id);
  return (
    <button
      type="button"
      data-interactive
      aria-label="Apri immagine del post"
      className="ql-post-media-single"
      style={box.style}
      onClick={(event) => {
        // Keeps the click from also reaching handlers on elements around the gallery.
        event.stopPropagation();
        onOpen();
      }}
    >
      <PostImage item={item} onSize={box.onSize} />
    </button>
  );
}

/**
 * Results are not limited here: ArrowLeft on the first picture gives -1, and onKeyDown brings it
 * back to 0. Keys not listed give undefined and keep their usual effect.
 */
const steps: Readonly<Record<string, (at: number, last: number) => number>> = {
  ArrowLeft: (at) => at - 1,
  ArrowRight: (at) => at + 1,
  Home: () => 0,
  End: (_, last) => last,
};

/** Several pictures side by side, one at a time. The box takes the shape of the one in it. */
function PostMediaCarousel({ items, onOpen }: GalleryProps) {
  const track = useRef<HTMLDivElement>(null);
  const [index, setIndex] = useState(0);
  // The first item exists, because the gallery draws the carousel only for two or more. The box
  // starts in its shape, and only that slide reports its size on load; later shapes come through
  // box.fit.
  const box = usePictureBox(items[0]!.id);
  const last = items.length - 1;
  const drag = useTrackDrag((strip) => show(placeOf(strip)));

  function placeOf(strip: HTMLElement | null): number {
    // A missing or unlaid strip has no width to divide by, so the last known place stands.
    if (!strip?.clientWidth) return index;
    // The nearest picture wins: in a strip 320 wide, scrollLeft 500 gives 1.56 and so place 2. The
    // limits catch overscroll at either end.
    return Math.max(0, Math.min(last, Math.round(strip.scrollLeft / strip.clientWidth)));
  }

  function arriveAt(next: number): void {
    // Scroll events come many times for one move; state changes only when another picture becomes
    // the nearest.
    if (next === index) return;
    setIndex(next);
    // If the shape of that picture is not known yet, the box keeps the one it has.
    box.fit(items[next]!.id);
  }

  function show(wanted: number): void {
    const next = Math.max(0, Math.min(last, wanted));
    const strip = track.current;
    // Moving the strip also causes a scroll event. arriveAt is called directly as well, so the
    // counter does not wait for it.
    if (strip) strip.scrollLeft = next * strip.clientWidth;
    arriveAt(next);
  }

  function onKeyDown(event: KeyboardEvent): void {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    // Starts from where the strip really is, not from index. With four pictures, ArrowRight on the
    // last gives 4, which is cut to 3.
    const next = Math.max(0, Math.min(last, step(placeOf(track.current), last)));
    show(next);
    const slide = track.current?.children[next];
    // Focus follows the picture, so Enter opens the one in view. It must not scroll, since show
    // has already placed the strip.
    if (slide instanceof HTMLElement) slide.focus({ preventScroll: true });
  }

  return (
    <>
      {/* Its slides have the focus; their keys are heard here. */}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions */}
      <div
        ref={track}
        role="group"
        aria-roledescription="carosello"
        aria-label={`Galleria di ${items.length} immagini`}
        data-interactive
        data-swipe-ignore
        className="ql-post-media-single ql-post-media-track"
        style={box.style}
        onScroll={() => arriveAt(placeOf(track.current))}
        onKeyDown={onKeyDown}
        {...drag}
      >
        {items.map((item, place) => (
          <button
            key={item.id}
            type="button"
            aria-label={`Apri immagine ${place + 1} di ${items.length} del post`}
            className="ql-post-media-slide"
            onClick={(event) => {
              event.stopPropagation();
              onOpen(place);
            }}
          >
            <PostImage item={item} lazy={place > 0} onSize={place ? undefined : box.onSize} />
          </button>
        ))}
      </div>
      <p aria-live="polite" aria-atomic className="ql-post-media-count">
        {index + 1}/{items.length}
      </p>
    </>
  );
}
