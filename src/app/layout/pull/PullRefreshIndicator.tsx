/*
 * Draws the round badge that follows a pull and spins during a refresh. Both props are turned into
 * three numbers, visibility, ring fill and downward shift, and a running refresh overrides the
 * distance in each of them.
 */
import { cx } from '#ui/cx.ts';

interface PullRefreshIndicatorProps {
  pullDistance: number;
  isRefreshing: boolean;
}

/** A closed ring would not be seen turning. */
const fullArc = 0.85;
/**
 * Roughly the circumference of the circle below: 2π × 13 ≈ 81.7. Change it together with `r`.
 */
const ringLength = 82;

/** Stays in the page while nothing shows, so that it can fade both ways. */
export function PullRefreshIndicator({ pullDistance, isRefreshing }: PullRefreshIndicatorProps) {
  const shown = isRefreshing || pullDistance > 0;
  // Full at 78 px. At 39 px progress is 0.5, so the dash offset is 82 × (1 − 0.425) = 47.15 and a
  // little under half the ring shows.
  const progress = isRefreshing ? 1 : Math.min(pullDistance / 78, 1);
  // Follows the finger at 0.42 of its distance and stops at 42 px, reached at a distance of 100.
  const offset = isRefreshing ? 18 : Math.min(0.42 * pullDistance, 42);
  return (
    <output
      aria-hidden={!shown}
      aria-label={isRefreshing ? 'Aggiornamento in corso' : 'Trascina per aggiornare'}
      className="pointer-events-none fixed top-[max(env(safe-area-inset-top),var(--quillorant-safe-area-top,0px))] left-1/2 z-shell -ml-5 flex size-10 items-center justify-center rounded-full bg-raised text-accent shadow-pop transition-[transform,opacity] duration-[230ms] ease-pull"
      style={{
        opacity: shown ? 1 : 0,
        transform: shown ? `translateY(${offset}px)` : 'translateY(-18px) scale(.86)',
      }}
    >
      <svg
        viewBox="0 0 36 36"
        aria-hidden
        className={cx('size-7', isRefreshing && 'animate-spin')}
        style={isRefreshing ? undefined : { transform: `rotate(${3.2 * pullDistance}deg)` }}
      >
        <circle
          cx="18"
          cy="18"
          r="13"
          fill="none"
          stroke="currentColor"
          strokeWidth="3"
          strokeLinecap="round"
          strokeDasharray={ringLength}
          strokeDashoffset={ringLength * (1 - progress * fullArc)}
        />
      </svg>
    </output>
  );
}
