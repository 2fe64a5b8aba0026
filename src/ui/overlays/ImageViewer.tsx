import { Dialog } from 'radix-ui';
import {
  type KeyboardEvent,
  type TouchEvent,
  useEffect,
  useRef,
  useState,
  type WheelEvent,
} from 'react';
import { CloseIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { OverlayPanel } from './OverlayPanel.tsx';

interface ImageViewerDialogProps {
  images?: readonly string[];
  /** One image, where there is no list. */
  imageUrl?: string | null;
  initialIndex?: number;
  open?: boolean;
  onOpenChange?(open: boolean): void;
}

interface Point {
  x: number;
  y: number;
}

interface Zoom extends Point {
  /** The image it belongs to: another image always starts unzoomed. */
  source: string;
  scale: number;
}

/** How far the first two fingers are apart. */
function spreadOf({ 0: one, 1: other }: TouchEvent['touches']): number {
  return Math.hypot(one!.clientX - other!.clientX, one!.clientY - other!.clientY);
}

const within = (value: number, low: number, high: number) => Math.max(low, Math.min(high, value));

function shownImages(images: readonly unknown[], single: unknown): string[] {
  const given = images.length > 0 ? images : [single];
  return given.filter((url): url is string => typeof url === 'string' && url.trim() !== '');
}

/** Pictures over the whole window: swipe, arrows, pinch, double tap, wheel; a pull downwards closes. */
export function ImageViewerDialog(props: ImageViewerDialogProps) {
  const { images = [], imageUrl, initialIndex = 0, open = false, onOpenChange } = props;
  const urls = shownImages(images, imageUrl);
  const start = Number.isInteger(initialIndex) ? Math.max(0, initialIndex) : 0;
  return (
    <OverlayPanel
      open={open && urls.length > 0}
      onClose={() => onOpenChange?.(false)}
      className="ql-viewer dark inset-0 touch-none text-text"
    >
      <Viewer key={start} urls={urls} start={start} onClose={() => onOpenChange?.(false)} />
    </OverlayPanel>
  );
}

interface ViewerProps {
  urls: readonly string[];
  start: number;
  onClose(): void;
}

function Viewer({ urls, start, onClose }: ViewerProps) {
  const [wanted, setWanted] = useState(start);
  const [held, setHeld] = useState<Zoom | null>(null);
  const touch = useRef<{ from: Point; last: Point } | null>(null);
  const tap = useRef<(Point & { time: number }) | null>(null);
  const pinch = useRef({ spread: 1, scale: 1 });
  const index = Math.min(wanted, urls.length - 1);
  // Pictures that come back later must not move the one on screen.
  if (index !== wanted) setWanted(index);
  const source = urls[index] ?? '';
  const zoom = held?.source === source ? held : { source, scale: 1, x: 0, y: 0 };

  useEffect(() => {
    for (const url of [urls[index - 1], urls[index + 1]]) if (url) new Image().src = url;
  }, [urls, index]);

  function show(next: number): void {
    setWanted(within(next, 0, urls.length - 1));
    setHeld(null);
  }

  function zoomTo(wanted: number): void {
    const scale = within(wanted, 1, 3);
    // Nobody can move a picture that is not enlarged, so it must not stay where it was pushed.
    setHeld(scale > 1 ? { ...zoom, scale } : null);
  }

  function onTouchStart({ touches, timeStamp }: TouchEvent): void {
    if (touches.length > 1) {
      // Whichever finger leaves first, it neither turns the page nor closes.
      touch.current = null;
      tap.current = null;
      pinch.current = { spread: spreadOf(touches), scale: zoom.scale };
      return;
    }
    const { clientX: x, clientY: y } = touches[0]!;
    const before = tap.current;
    touch.current = { from: { x, y }, last: { x, y } };
    if (before && timeStamp - before.time < 300 && Math.hypot(x - before.x, y - before.y) < 20) {
      setHeld({ source, scale: zoom.scale > 1 ? 1 : 2, x: 0, y: 0 });
      tap.current = null;
    } else {
      tap.current = { x, y, time: timeStamp };
    }
  }

  function onTouchMove({ touches }: TouchEvent): void {
    if (touches.length > 1) {
      zoomTo((pinch.current.scale * spreadOf(touches)) / pinch.current.spread);
      return;
    }
    if (!touch.current || zoom.scale <= 1) return;
    const { clientX: x, clientY: y } = touches[0]!;
    const { last } = touch.current;
    touch.current.last = { x, y };
    setHeld((now) => {
      const from = now?.source === source ? now : zoom;
      const [dx, dy] = [x - last.x, y - last.y];
      return { ...from, x: within(from.x + dx, -300, 300), y: within(from.y + dy, -300, 300) };
    });
  }

  function onTouchEnd({ changedTouches }: TouchEvent): void {
    const from = touch.current?.from;
    touch.current = null;
    if (!from) return;
    const x = changedTouches[0]!.clientX - from.x;
    const y = changedTouches[0]!.clientY - from.y;
    if (Math.hypot(x, y) > 20) tap.current = null;
    if (zoom.scale > 1) return;
    if (y > 120 && y > Math.abs(x)) onClose();
    else if (Math.abs(x) > 80 && Math.abs(x) > Math.abs(y)) show(index + (x < 0 ? 1 : -1));
  }

  function onWheel({ deltaY }: WheelEvent): void {
    zoomTo(zoom.scale - 0.001 * deltaY);
  }

  function onKeyDown(event: KeyboardEvent): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    show(index + step);
  }

  const several = urls.length > 1;
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      // Else a click gives the focus to the dialog around it, from where no key comes here.
      tabIndex={-1}
      className="relative flex size-full items-center justify-center outline-none"
      {...{ onTouchStart, onTouchMove, onTouchEnd, onWheel, onKeyDown }}
      onTouchCancel={() => {
        touch.current = null;
      }}
    >
      <Dialog.Title className="sr-only">Visualizzazione immagini</Dialog.Title>
      <img
        src={source}
        alt={several ? `Immagine ${index + 1} di ${urls.length}` : 'Immagine del post'}
        draggable={false}
        className="ql-viewer-image"
        style={{
          transform: `translate(${zoom.x}px, ${zoom.y}px) scale(${zoom.scale})`,
          transition: zoom.scale > 1 ? 'none' : 'transform 200ms ease',
        }}
      />
      <div className="ql-viewer-close absolute">
        <IconButton icon={CloseIcon} label="Chiudi immagini" variant="glass" onClick={onClose} />
      </div>
      {several && (
        <>
          <p aria-live="polite" aria-atomic className="ql-viewer-count absolute">
            {index + 1} / {urls.length}
          </p>
          <nav aria-label="Navigazione accessibile delle immagini">
            <button
              type="button"
              aria-label="Immagine precedente"
              disabled={index === 0}
              className="ql-viewer-step"
              onClick={() => show(index - 1)}
            >
              Foto precedente
            </button>
            <button
              type="button"
              aria-label="Immagine successiva"
              disabled={index === urls.length - 1}
              className="ql-viewer-step"
              onClick={() => show(index + 1)}
            >
              Foto successiva
            </button>
          </nav>
        </>
      )}
    </div>
  );
}
