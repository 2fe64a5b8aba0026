/*
 * Shows the live company hub once the active profile is ready and is a company. useHubStore reads
 * through the service and yields either a cached presentation, drawn alone, or the live state that
 * fills CompanyHubLayout. An open publish panel or a running change of profile means the screen is
 * not at rest, which holds back parking and manual refresh alike. Tiles lead out through
 * onNavigate or, for the company's profile, onProfile.
 */
import { useState } from 'react';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useManualRefreshTarget } from '#core/page/manualRefresh.ts';
import { requestDraftNavigation } from '#core/routing/navigationHistory.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { CachedHubView } from './CachedHubView.tsx';
import { CompanyHubLayout } from './CompanyHubLayout.tsx';
import type { CompanyHubFeatures, HubTile } from './CompanyHubTiles.tsx';
import { CompanyOverview } from './CompanyOverview.tsx';
import type { HubService } from './hub.records.ts';
import { StaleHubNotice } from './StaleHubNotice.tsx';
import { type HubRuntime, useHubStore } from './useHubStore.ts';

export interface CompanyHubRuntime extends HubRuntime, CompanyHubFeatures {
  service: HubService;
  /**
   * Without a worker profile the button for changing to it is not drawn at all.
   */
  hasWorker: boolean;
  onProfile(path: string): void;
  /** Acts as the account's own worker and opens /Lavoro; false when that failed. */
  onWorker(): Promise<boolean>;
}

/** The shell makes it anew for another person or company. */
export default function CompanyHubRoute({ runtime }: { runtime: CompanyHubRuntime }) {
  // Readiness is tested before the profile's type, so a profile that is still loading shows the
  // wait and not the error.
  if (!runtime.scope.isReady) return <Loading label="Attendi il profilo attivo…" />;
  if (runtime.acting.context_type !== 'company')
    return <ErrorBox>Hub Azienda non disponibile per il profilo attivo.</ErrorBox>;
  // The hooks live in a component of their own, so the hub is read only for a ready company
  // profile.
  return <CompanyHubScreen runtime={runtime} />;
}

function CompanyHubScreen({ runtime }: { runtime: CompanyHubRuntime }) {
  const { acting } = runtime;
  const [publishOpen, setPublishOpen] = useState(false);
  // 'failed' lasts until the next attempt, which sets 'running' and so takes the old error away.
  const [switching, setSwitching] = useState<'idle' | 'running' | 'failed'>('idle');
  const hub = useHubStore({
    runtime,
    view: 'company',
    read: (assertCurrent) => runtime.service.getCompanyHub(acting, { assertCurrent }),
  });
  const { data, readError } = hub;
  const isAtRest = !publishOpen && switching !== 'running';
  // Parking needs loaded data that is not stale, besides rest. The manual refresh below asks only
  // for an active page at rest, so it stays available when the hub is stale or empty.
  useParkable(runtime.canParkRef, data !== null && !hub.isStale && isAtRest);
  useManualRefreshTarget({
    targetRef: runtime.manualRefreshRef,
    key: runtime.manualRefreshKey,
    enabled: runtime.active && isAtRest,
    isCurrent: () => runtime.active && isAtRest,
    refresh: hub.refresh,
  });
  // This return stands after all the hooks, because React needs them to run in the same order on
  // each render.
  if (hub.cachedPresentation) return <CachedHubView snapshot={hub.cachedPresentation} />;

  // Until data arrives this is false, so the write tiles and the publish row start disabled.
  const canManage = data?.write_access.can_manage === true;
  const refresh = () => void hub.refresh();

  function follow({ kind, path }: HubTile): void {
    // A profile tile gets the company's id as a query: '/ProfiloAzienda' with the id 7 becomes
    // '/ProfiloAzienda?companyId=7'.
    if (kind !== 'profile') runtime.onNavigate(path);
    else runtime.onProfile(`${path}?companyId=${encodeURIComponent(acting.context_id)}`);
  }

  async function switchToWorker(): Promise<void> {
    setSwitching('running');
    // A rejection counts as false, so the state cannot remain 'running' once the promise has
    // settled.
    const hasSwitched = await runtime.onWorker().catch(() => false);
    setSwitching(hasSwitched ? 'idle' : 'failed');
  }

  // The worker button waits for data. The refresh button also opens after a failed read, but not
  // while there is neither data nor an error.
  const commands = (
    <>
      {runtime.hasWorker && (
        <Button
          size="sm"
          variant="outline"
          disabled={!data}
          busy={switching === 'running'}
          onClick={() => requestDraftNavigation(() => void switchToWorker())}
        >
          {switching === 'running' ? 'Cambio profilo…' : 'Vista Lavoratore'}
        </Button>
      )}
      <IconButton
        icon={RetryIcon}
        label="Aggiorna attività"
        busy={hub.refreshing}
        disabled={!isAtRest || (!data && !readError)}
        onClick={refresh}
      />
    </>
  );
  // A stale hub stays visible but inert. The notice stands outside that wrapper because its retry
  // button must still take presses.
  return (
    <>
      {hub.isStale && <StaleHubNotice busy={hub.refreshing} onRetry={refresh} />}
      <div inert={hub.isStale} aria-busy={hub.refreshing} className="inert:opacity-60">
        <CompanyHubLayout
          {...{ canManage, readError, publishOpen, commands }}
          companyName={data?.activeCompany.name}
          features={runtime}
          ready={data !== null}
          onTogglePublish={() => setPublishOpen(!publishOpen)}
          onNavigate={follow}
        >
          {switching === 'failed' && <ErrorBox>Cambio profilo non riuscito. Riprova.</ErrorBox>}
          {readError && (
            <ErrorBox unasked retryLabel="Riprova attività" busy={hub.refreshing} onRetry={refresh}>
              Non è stato possibile aggiornare le attività dell’azienda.
            </ErrorBox>
          )}
          {!data && !readError && (
            <Loading label="Caricamento attività azienda…">
              <CompanyOverview />
            </Loading>
          )}
          {data && !canManage && <Note>Stai visualizzando l’azienda in sola lettura.</Note>}
          {canManage && <CompanyOverview stats={data.stats} onNavigate={runtime.onNavigate} />}
        </CompanyHubLayout>
      </div>
    </>
  );
}
