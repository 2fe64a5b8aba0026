/*
 * Shows administrators the summary of the contract catalogue and, where an economics service
 * exists, replaces the whole page with the review of pay tables. The scope key derived from the
 * runtime comes first: without it there is just a refusal. useCatalogStatus turns that key, the
 * foreground flag and the epoch into one resource, whose state picks the error, the skeleton or
 * the summary. The chosen tab is held above these branches, so it outlives the switch between
 * summary and review.
 */
import { Suspense, useEffect, useRef, useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { PinnedTabs } from '#ui/choices/PinnedTabs.tsx';
import { TabPanel } from '#ui/choices/Tabs.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorIcon, ExternalIcon } from '#ui/icons.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { AdminPage } from '../area/AdminPage.tsx';
import { AdminRefusal } from '../area/AdminRefusal.tsx';
import { type AdminBinding, adminScopeKey } from '../area/adminScope.records.ts';
import { ListSkeleton } from '../area/ListSkeleton.tsx';
import { refusals } from '../area/refusals.records.ts';
import type { CnelStatusService } from './catalog.records.ts';
import { CatalogSummary, SourceGroups } from './CatalogStatus.tsx';
import type { CnelEconomicsService } from './economicRequests.records.ts';
import { cnelOpenDataLink } from './openData.records.ts';

/**
 * Loaded when the review is first rendered, so the summary does not wait for its code. The
 * Suspense boundary below covers that wait.
 */
const CcnlEconomicTablesPanel = lazyView(() => import('./CcnlEconomicTablesPanel.tsx'));

/**
 * A null economicService means that reviewing is not configured: the second tab is then not
 * offered and the note changes its text.
 */
export interface CnelArchiveRuntime extends AdminBinding {
  foreground: boolean;
  visibilityEpoch: number;
  service: CnelStatusService;
  economicService: CnelEconomicsService | null;
}

const tabs = [
  { value: 'contracts', label: 'Contratti' },
  { value: 'sources', label: 'Tabelle economiche' },
] as const;

const unavailable = {
  title: 'Riepilogo CNEL non disponibile',
  text: 'Il riepilogo non è disponibile per l’accesso attuale. Riprova.',
};

export default function CnelArchiveAdminPage({ runtime }: { runtime: CnelArchiveRuntime }) {
  const { accountId, foreground, economicService } = runtime;
  const [tab, setTab] = useState<'contracts' | 'sources'>('contracts');
  const lifetimeKey = adminScopeKey(runtime);
  const status = useCatalogStatus(runtime, lifetimeKey);
  const isOnline = useOnline();

  // This return must stay below the hooks, which React needs to be called in the same order at
  // each render. The status hook accepts the null key and turns it into a null resource key.
  if (!lifetimeKey) return <AdminRefusal {...refusals.archive} />;
  // Tested before the state of the summary, so a failed or pending read of the figures does not
  // close a review in progress. The key on the panel remounts it when the scope changes, so
  // nothing typed under one scope is carried into another.
  if (economicService && tab === 'sources') {
    return (
      <Suspense fallback={<Loading label="Caricamento revisione…" />}>
        <CcnlEconomicTablesPanel
          key={lifetimeKey}
          service={economicService}
          {...{ accountId, lifetimeKey, foreground }}
          onLeave={() => {
            // The next render unmounts the panel. The refresh is the plain one, without the toasts
            // of verify.
            setTab('contracts');
            // An approved table changes the figures.
            void status.refresh();
          }}
        />
      </Suspense>
    );
  }
  // Tested before the value, so the error wins even if figures are still held. Offline, the title
  // alone is replaced and the text about access is left out, since access is not the cause.
  if (status.status === 'error') {
    return (
      <div role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty
          isPage
          icon={ErrorIcon}
          {...(isOnline ? unavailable : { title: offlineText })}
          action={
            <Button data-retry busy={status.refreshing} onClick={status.refresh}>
              Riprova
            </Button>
          }
        />
      </div>
    );
  }
  if (!status.value) {
    return (
      <AdminPage
        label="Caricamento archivio CNEL"
        kicker="Archivio contrattuale"
        text="Stiamo recuperando l’ultimo riepilogo salvato. I contratti presenti non vengono riscaricati."
        isReady={false}
      >
        <ListSkeleton label="Caricamento…" />
      </AdminPage>
    );
  }
  // The second tab has no TabPanel here: choosing it takes the earlier branch and this page is not
  // rendered. Without the service the slice leaves the contracts tab alone.
  return (
    <AdminPage
      label="Archivio CNEL"
      kicker="Archivio contrattuale"
      text="Riepilogo dei contratti presenti nel catalogo dell’app. Solo i contratti collettivi nazionali correnti possono essere scelti come CCNL principale; integrativi, quadro, interconfederali, accordi Governo-Parti Sociali e solidarietà restano collegabili come accordi distinti."
    >
      {cnelOpenDataLink && (
        <Button size="sm" icon={ExternalIcon} className="self-start" href={cnelOpenDataLink}>
          Open Data CNEL
        </Button>
      )}
      <Note role="note">
        {economicService
          ? 'Il catalogo è consultabile e le tabelle economiche sono disponibili nella scheda dedicata per la revisione manuale. Importazione e aggiornamento automatico del catalogo non sono attivi.'
          : 'Stato del catalogo presente nell’app. Importazione, controllo delle fonti e approvazione delle tabelle economiche saranno disponibili dopo la loro configurazione. L’aggiornamento automatico del catalogo non è attivo.'}
      </Note>
      <CatalogSummary status={status.value} busy={status.refreshing} onRefresh={status.verify} />
      <PinnedTabs
        label="Sezioni archivio CNEL"
        items={economicService ? tabs : tabs.slice(0, 1)}
        value={tab}
        onValueChange={setTab}
      >
        <TabPanel value="contracts" className="flex flex-col gap-6 pt-4">
          <SourceGroups status={status.value} />
        </TabPanel>
      </PinnedTabs>
    </AdminPage>
  );
}

/** Read anew at each return to the foreground. A failed read takes the earlier figures away. */
function useCatalogStatus(runtime: CnelArchiveRuntime, lifetimeKey: string | null) {
  const { service, accountId, foreground, visibilityEpoch } = runtime;
  // For a scope key k at epoch 3 this gives "k 3", in the background null, and after a return at
  // epoch 4 "k 4". The changed key is what brings about the new read.
  const key = lifetimeKey && foreground ? `${lifetimeKey} ${visibilityEpoch}` : null;
  const status = useResource({
    key,
    read: (assertCurrent) =>
      service.getStatus({ expected_account_id: accountId }, { assertCurrent }),
    isPassing: () => false,
  });
  // The key now on screen, for calls that finish later. The cleanup sets it to null, so after an
  // unmount no key matches.
  const shownKey = useRef<string>(null);
  useEffect(() => {
    shownKey.current = key;
    return () => void (shownKey.current = null);
  }, [key]);

  // A read asked for by hand, which reports its result. The closure keeps the key of the render it
  // was pressed in: if that was "k 3" and the page has moved to "k 4" meanwhile, the toast is
  // dropped, as it would speak of a summary no longer shown. Offline it stops before the read.
  async function verify(): Promise<void> {
    if (tellOffline()) return;
    const isRead = await status.refresh();
    if (shownKey.current !== key) return;
    if (isRead) toast.success('Riepilogo aggiornato');
    else toast.error('Non è stato possibile aggiornare il riepilogo. Riprova.');
  }
  return { ...status, verify };
}
