/*
 * Lays cards in a strip that scrolls sideways and shows an arrow on each side where cards are
 * hidden. Scrolling and resizing both run `measure`, which compares the strip's scroll position
 * with its width; the result decides which arrows exist and whether the strip itself takes
 * keyboard focus.
 */
import { type ReactNode, useCallback, useRef, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { type Icon, NextIcon, PreviousIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';

interface CarouselProps {
  label: string;
  /** Cards with a width of their own. */
  children: ReactNode;
  /** Layout of the strip: gap and side padding. */
  className?: string;
}

interface ArrowProps {
  icon: Icon;
  label: string;
  className: string;
  onClick(): void;
}

function Arrow({ className, ...props }: ArrowProps) {
  return (
    <div className={cx('absolute inset-y-0 hidden items-center sm:flex', className)}>
      <IconButton {...props} variant="glass" className="border border-line shadow-card" />
    </div>
  );
}

/** A strip that scrolls sideways. It keeps the page's own swipes away from itself. */
export function Carousel({ label, children, className }: CarouselProps) {
  const strip = useRef<HTMLDivElement | null>(null);
  const [hidden, setHidden] = useState({ before: false, after: false });
  /** Cards without a link or button: the keyboard could not reach what is hidden. */
  const [isPlain, setIsPlain] = useState(false);

  // Four pixels of slack absorb fractional scroll positions at either end. With 1000 px of cards
  // in a 400 px strip, `before` holds above 4 and `after` below 596.
  const measure = useCallback(() => {
    if (!strip.current) return;
    const { scrollLeft, scrollWidth, clientWidth } = strip.current;
    const before = scrollLeft > 4;
    const after = scrollLeft + clientWidth < scrollWidth - 4;
    // Returning the old object when nothing changed lets React skip a render, which matters as
    // this runs on each scroll event.
    setHidden((now) => (now.before === before && now.after === after ? now : { before, after }));
    setIsPlain(!strip.current.querySelector('a[href], button:enabled'));
  }, []);

  // The observer reports once as soon as it starts, which gives the first measurement. `measure`
  // is stable, so this ref is too; otherwise React would detach and reattach it on each render.
  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      strip.current = element;
      if (!element || typeof ResizeObserver === 'undefined') return;
      const observer = new ResizeObserver(measure);
      observer.observe(element);
      return () => observer.disconnect();
    },
    [measure],
  );

  // Moves by 80 percent of the visible width, so part of the old view stays in sight: a 400 px
  // strip moves 320 px.
  const move = (direction: 1 | -1) => {
    const width = strip.current?.clientWidth ?? 0;
    strip.current?.scrollBy({ left: direction * width * 0.8, behavior: 'smooth' });
  };

  return (
    <section aria-label={label} aria-roledescription="carosello" className="relative min-w-0">
      <div
        ref={attach}
        data-swipe-ignore
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
        tabIndex={isPlain && (hidden.before || hidden.after) ? 0 : undefined}
        onScroll={measure}
        className={cx('ql-scroller ql-strip flex gap-3', className)}
      >
        {children}
      </div>
      {hidden.before && (
        <Arrow icon={PreviousIcon} label="Precedenti" className="left-2" onClick={() => move(-1)} />
      )}
      {hidden.after && (
        <Arrow icon={NextIcon} label="Successivi" className="right-2" onClick={() => move(1)} />
      )}
    </section>
  );
}
