/*
 * Shows administrators the market dashboard and lets them act on it. The outer component turns
 * away a visitor without a service or a scope key; the inner one builds a controller whose
 * snapshot (phase, data, pending, message) decides what is drawn. Becoming active resumes the
 * controller and ceasing to be active pauses it. Presses in the step list go two ways: remembering
 * a signal is sent at once, while the other actions first fill the decision state, which mounts a
 * dialog that is handed the controller's command method.
 */
import { useEffect, useState } from 'react';
import { formatDate, formatNumber } from '#core/display/format.ts';
import { useController } from '#core/hooks/useController.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { Button } from '#ui/commands/Button.tsx';
import { StatisticsIcon } from '#ui/icons.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { AdminPage } from '../area/AdminPage.tsx';
import { AdminRefusal } from '../area/AdminRefusal.tsx';
import { type AdminBinding, adminScopeKey } from '../area/adminScope.records.ts';
import { ListSkeleton } from '../area/ListSkeleton.tsx';
import {
  createMarketIntelligenceController,
  type MarketController,
  type MarketSnapshot,
} from './market.controller.ts';
import type { MarketDashboard, MarketService } from './market.records.ts';
import { type MarketDecision, MarketDecisionDialog } from './MarketDecisionDialog.tsx';
import { MarketSteps } from './MarketSteps.tsx';

export interface MarketRuntime extends AdminBinding {
  service: MarketService | null;
  /** This page is the one on screen, and its session stands. */
  foreground: boolean;
  /**
   * The controller asks this again at call time, so it can turn work down even when the last
   * render still had the page active.
   */
  isInteractive(): boolean;
  canParkRef: ParkRef;
  onClose(): void;
  /**
   * Null leaves the Monitor button out of the page altogether.
   */
  onOpenMonitor: (() => void) | null;
}

export default function MarketIntelligence({ runtime }: { runtime: MarketRuntime }) {
  const key = adminScopeKey(runtime);
  // Tested before the key, so a visitor who lacks both reads the text about the missing service.
  if (!runtime.service) {
    const text = 'Questa pagina non è disponibile per questo accesso.';
    return <AdminRefusal title="Market Intelligence" text={text} />;
  }
  if (!key) {
    const text = 'Accedi con un account amministratore e un profilo attivo.';
    return <AdminRefusal title="Area riservata" text={text} />;
  }
  // The key remounts the page when the scope changes. The controller keeps the acting context it
  // was built with, so without a remount it could go on reading and deciding for the former one.
  return <MarketIntelligencePage key={key} runtime={runtime} service={runtime.service} />;
}

function MarketIntelligencePage(props: { runtime: MarketRuntime; service: MarketService }) {
  const { runtime, service } = props;
  // The controller is built once with this function and keeps it, so it gets the one from
  // useStable and not the runtime's own, which may be a new function on each render.
  const { isInteractive } = useStable({ isInteractive: runtime.isInteractive });
  const { acting } = runtime;
  const [{ phase, data, pending, message }, market] = useController<
    MarketSnapshot,
    MarketController
  >(() => createMarketIntelligenceController({ service, acting, isInteractive }), '');
  const isActive = runtime.foreground && runtime.isInteractive();
  // The cleanup runs when isActive turns false and on unmount, so each resume is matched by a
  // pause. pause can be returned bare because it does not rely on `this`.
  useEffect(() => {
    if (!isActive) return;
    market.resume();
    return market.pause;
  }, [market, isActive]);
  // Armed in the error phase only. refresh itself still does nothing while the page is inactive or
  // a command is held.
  useNetworkBack(phase === 'error', market.refresh);
  // A failure sets data to null, so this turns false again after an error, just as it is before
  // the first read ends.
  useParkable(runtime.canParkRef, data !== null);

  // Keeps the row as it was when its button was pressed: a later refresh replaces data but not
  // this copy. It also outlives a pause, since the dialog is then only given `open` as false.
  const [decision, setDecision] = useState<MarketDecision | null>(null);
  // pending is tested apart from the phase because a command with an unknown outcome leaves the
  // phase at 'ready' with pending true; the phase alone would unlock the buttons then.
  const isLocked = !isActive || pending || phase !== 'ready';
  // A message with pending offers a retry of the same request; without pending it is a plain
  // error. The skeleton needs missing data, so a refresh keeps the old dashboard in view. In
  // onRemember, a truthy result from tellOffline stops the command from being sent.
  return (
    <AdminPage
      label="Market Intelligence"
      text="Osserva gruppi di opportunità pubbliche, salva un riepilogo e valuta una proposta. Nessuna decisione modifica annunci, visibilità, ordine dei risultati o notifiche."
      isReady={data !== null || phase === 'error'}
      actions={
        <Button size="sm" disabled={!isActive} onClick={runtime.onClose}>
          Indietro
        </Button>
      }
      refresh={{
        label: 'Aggiorna',
        busy: phase === 'loading',
        disabled: !isActive || pending,
        onClick: market.refresh,
      }}
    >
      {!isActive && <Note>Azioni in pausa.</Note>}
      {message && !pending && <ErrorBox>{message}</ErrorBox>}
      {message && pending && (
        <CommandNotice retryLabel="Verifica la stessa richiesta" onRetry={market.retry}>
          {message}
        </CommandNotice>
      )}
      {phase === 'loading' && !data && <ListSkeleton label="Lettura dei dati disponibili…" />}
      {phase === 'command' && <Note role="status">Registrazione della decisione…</Note>}
      {data && (
        <>
          <Summary data={data} />
          <MarketSteps
            data={data}
            isLocked={isLocked}
            onRemember={(source_key) =>
              tellOffline() || void market.command({ action: 'remember', source_key })
            }
            onDecide={setDecision}
          />
        </>
      )}
      {runtime.onOpenMonitor && (
        <Button
          icon={StatisticsIcon}
          className="self-start"
          disabled={!isActive}
          onClick={runtime.onOpenMonitor}
        >
          Apri il Monitor operativo
        </Button>
      )}
      {decision && (
        <MarketDecisionDialog
          decision={decision}
          open={isActive}
          isLocked={isLocked}
          onClose={() => setDecision(null)}
          onCommand={market.command}
        />
      )}
    </AdminPage>
  );
}

/**
 * The tiles read stats and not the list lengths, because the lists stop at 50 rows: with 60 saved
 * memories the tile says 60 while the list holds 50 at most.
 */
function Summary({ data: { stats, generated_at } }: { data: MarketDashboard }) {
  return (
    <section aria-label="Riepilogo" className="flex flex-col gap-2">
      <p className="text-xs text-muted">
        Ultima lettura: {formatDate(generated_at, 'dateTime')}. Liste limitate a 50 elementi; i
        conteggi sono complessivi.
      </p>
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
        <StatTile label="Gruppi osservati" value={formatNumber(stats.signals)} />
        <StatTile label="Riepiloghi salvati" value={formatNumber(stats.memories)} />
        <StatTile label="Da revisionare" value={formatNumber(stats.drafts)} />
        <StatTile label="Proposte approvate" value={formatNumber(stats.approved)} />
      </div>
    </section>
  );
}
