/*
 * Starts the application and mounts it once it has loaded. A failed load, or a result that
 * requireApplication rejects, becomes the state 'failed' and the failure screen.
 * NativeStartupIntro wraps both outcomes and is told when either has come.
 */
import { StrictMode, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { type LoadedApplication, requireApplication } from './loadApplication.ts';
import { NativeStartupIntro } from './NativeStartupIntro.tsx';
import { showStartFailure } from './startFailure.ts';

interface ApplicationLoaderProps {
  loadApplication(): Promise<LoadedApplication>;
  pathname: string;
}

/** Nothing, then the application or the final failure screen: the page's first screen stays until. */
export function ApplicationLoader({ loadApplication, pathname }: ApplicationLoaderProps) {
  const [loaded, setLoaded] = useState<LoadedApplication | 'failed' | null>(null);

  useEffect(() => {
    let mounted = true;
    const settle = (outcome: LoadedApplication | 'failed') => {
      if (mounted) setLoaded(outcome);
    };
    // In development StrictMode runs the effect, its cleanup and the effect again. The cleanup
    // clears the first timer before it fires, so the application is loaded once.
    const timer = setTimeout(() => {
      loadApplication()
        .then(requireApplication)
        .then(settle, (error: unknown) => {
          console.error('ApplicationLoader: start failed', error);
          settle('failed');
        });
    });
    return () => {
      // A load under way can't be stopped, but its outcome is then ignored.
      mounted = false;
      clearTimeout(timer);
    };
  }, [loadApplication]);

  return (
    <NativeStartupIntro ready={loaded !== null} pathname={pathname}>
      {loaded === 'failed' && <StartFailure />}
      {loaded !== null && loaded !== 'failed' && (
        <loaded.Component applicationRuntime={loaded.applicationRuntime} />
      )}
    </NativeStartupIntro>
  );
}

function StartFailure() {
  return (
    <div
      className="contents"
      ref={(place) => {
        // React also calls the ref with null when the element goes away.
        if (place) showStartFailure(place);
      }}
    />
  );
}

export function mountApplication(root: Element, props: ApplicationLoaderProps): void {
  createRoot(root).render(
    <StrictMode>
      <ApplicationLoader {...props} />
    </StrictMode>,
  );
}
