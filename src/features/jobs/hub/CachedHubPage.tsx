/*
 * Draws a saved hub inside the frame for cached primary pages and gives only the company view its
 * own background.
 */
import type { HubSnapshot } from './savedHub.records.ts';
import type { SavedPageProps } from '#storage/presentation/presentation.records.ts';
import { CachedHubView } from './CachedHubView.tsx';
import { CachedPrimaryPage } from '#storage/presentation/CachedPrimaryPage.tsx';

export default function CachedHubPage({ saved }: SavedPageProps) {
  // The cast checks nothing at run time, so the saved page must already be a hub snapshot.
  const hub = saved.page as HubSnapshot;
  return (
    <CachedPrimaryPage className={hub.view === 'company' ? 'bg-hub' : undefined}>
      <CachedHubView snapshot={hub} />
    </CachedPrimaryPage>
  );
}
