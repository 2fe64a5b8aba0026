/*
 * Shows the owner's network page inside the profile's sheet, opened on the tab whose counter was
 * pressed. The sheet is open for as long as it is mounted, so `onClose` must make the parent
 * remove it.
 */
import type {
  NetworkRuntime,
  NetworkTab,
} from '#features/network/connections/networkPage.records.ts';
import { ProfileNetworkSheet } from '#features/profile/network/ProfileNetworkSheet.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import { Suspense } from 'react';

/**
 * Loaded only once the sheet is rendered; the `Suspense` below covers the wait.
 */
const NetworkPage = lazyView(() => import('#features/network/connections/NetworkPage.tsx'));

interface OwnerNetworkSheetProps {
  runtime: NetworkRuntime;
  metric: NetworkTab;
  connectionCount?: number | null;
  onClose(): void;
}

/** One's own connections or followers, behind their counter. */
export function OwnerNetworkSheet({
  runtime,
  metric,
  connectionCount,
  onClose,
}: OwnerNetworkSheetProps) {
  return (
    <ProfileNetworkSheet
      open
      onOpenChange={onClose}
      metric={metric}
      count={metric === 'connections' ? connectionCount : null}
      onManage={() => {
        // The sheet is told to close before the runtime takes over.
        onClose();
        runtime.onManage(metric);
      }}
    >
      <Suspense>
        <NetworkPage {...runtime} presentation="profile" initialTab={metric} />
      </Suspense>
    </ProfileNetworkSheet>
  );
}
