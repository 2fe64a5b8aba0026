/*
 * Loads the story viewer by a dynamic import, shows nothing meanwhile, and turns its `onClose`
 * into `onOpenChange(false)`.
 */
import { Suspense } from 'react';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { StoryViewerProps } from '../runtime/ephemeralRuntime.records.ts';

const Viewer = lazyOverlay(() => import('./StoryViewer.tsx'));

export function LazyStoryViewer({ onOpenChange, ...props }: StoryViewerProps) {
  return (
    <Suspense>
      <Viewer {...props} onClose={() => onOpenChange(false)} />
    </Suspense>
  );
}
