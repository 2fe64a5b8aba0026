/*
 * Loads the lifecycle view on demand and decides when it must be mounted anew: the key joins
 * account, session generation and admin flag, so a change in one discards the view's state, and a
 * background panel renders nothing.
 */
import { Suspense } from 'react';
import { lazyView } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import type { LifecycleRuntime } from './useCompanyLifecycle.ts';

const CompanyLifecycleView = lazyView(() => import('./CompanyLifecycleView.tsx'));

interface PanelProps extends LifecycleRuntime {
  authGeneration: number;
  foreground?: boolean;
}

/** Another account or session starts afresh, and so does every return to the foreground. */
export function CompanyLifecyclePanel({
  authGeneration,
  foreground = true,
  ...runtime
}: PanelProps) {
  return (
    foreground && (
      <Suspense fallback={<Loading />}>
        <CompanyLifecycleView
          key={`${runtime.accountId} ${authGeneration} ${runtime.isAdmin}`}
          {...runtime}
        />
      </Suspense>
    )
  );
}
