import { lazy, Suspense } from 'react';
import { useAuth } from '#core/identity/auth.ts';
import { nativePlatform } from '#core/native/platform.ts';
import { BottomNavBar } from './BottomNavBar.tsx';
import type { TabBarProps } from './tabs.ts';

const NativeTabBarHost = lazy(() => import('../native/NativeTabBarHost.tsx'));

interface TabBarSwitchProps extends TabBarProps {
  /** Whatever changes what the bar may show: a new value opens a new bar. */
  nativeScopeKey: string;
}

/** The iPhone shell draws the bar itself; everywhere else the page does. */
export function TabBarSwitch({ nativeScopeKey, ...props }: TabBarSwitchProps) {
  const { authGeneration } = useAuth();
  const pageBar = <BottomNavBar {...props} />;
  if (nativePlatform() !== 'ios' || props.renderProfileMenu) return pageBar;
  return (
    <Suspense fallback={pageBar}>
      <NativeTabBarHost key={JSON.stringify([nativeScopeKey, authGeneration])} {...props} />
    </Suspense>
  );
}
