import { useEffect, useState, useSyncExternalStore } from 'react';
import type { NavigateFunction } from 'react-router';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import {
  getNavigationHistory,
  requestBack,
  subscribeNavigationHistory,
} from '#core/routing/navigationHistory.ts';
import { BackIcon, PreviousIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { useEdgeSwipe } from './useEdgeSwipe.ts';

interface EdgeSwipeBackProps {
  navigate: NavigateFunction;
  /** Where back leads when nothing was visited before. */
  fallbackPath?: string | null;
  /** Nothing leads away from the page, and the swipe only closes what lies over it. */
  disabled?: boolean;
  onBackStart?: () => void;
}

/**
 * The way back: a button in the corner, and the same by a swipe from the left edge. What lies over the
 * page closes first.
 */
export function EdgeSwipeBack({
  navigate,
  fallbackPath = null,
  disabled = false,
  onBackStart,
}: EdgeSwipeBackProps) {
  const history = useSyncExternalStore(subscribeNavigationHistory, getNavigationHistory);
  const [isCovered, setCovered] = useState(false);
  useEffect(() => onWindowEvent('vesk:page-covered', setCovered), []);
  const active = !disabled && (history.entries.length > 1 || fallbackPath !== null);
  const goBack = (source: 'button' | 'edge-swipe') => {
    if (!isCovered) onBackStart?.();
    requestBack({ navigate, fallbackPath, source });
  };
  const progress = useEdgeSwipe(active || isCovered, () => goBack('edge-swipe'));
  return (
    <>
      {active && (
        <div className="fixed top-[calc(var(--quillorant-safe-top)+(var(--app-header-height)-44px)/2)] left-[max(8px,50%-var(--app-column)/2+8px)] z-shell">
          <IconButton
            icon={BackIcon}
            label="Torna alla schermata precedente"
            variant="disc"
            onClick={() => goBack('button')}
          />
        </div>
      )}
      {progress > 0 && (
        <div
          aria-hidden
          className="pointer-events-none fixed top-1/2 left-0 z-toast -mt-7 flex h-14 w-7 items-center justify-center rounded-r-full bg-raised text-accent shadow-pop"
          style={{
            transform: `translateX(${Math.round(progress * 12) - 10}px)`,
            opacity: 0.45 + 0.55 * progress,
          }}
        >
          <PreviousIcon className="size-5" />
        </div>
      )}
    </>
  );
}
