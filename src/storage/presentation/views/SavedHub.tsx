/*
 * Draws a saved hub page from its snapshot; the company view alone gives the surrounding page the
 * hub background.
 */
import type { HubSnapshot } from '../../snapshots/screens.records.ts';
import type { SavedPageProps } from '../presentation.records.ts';
import { CachedHubView } from './CachedHubView.tsx';
import { CachedPrimaryPage } from './CachedPrimaryPage.tsx';

export default function SavedHub({ saved }: SavedPageProps) {
  // Nothing is checked here; the caller picks this view by the page's domain.
  const hub = saved.page as HubSnapshot;
  return (
    <CachedPrimaryPage className={hub.view === 'company' ? 'bg-hub' : undefined}>
      <CachedHubView snapshot={hub} />
    </CachedPrimaryPage>
  );
}
