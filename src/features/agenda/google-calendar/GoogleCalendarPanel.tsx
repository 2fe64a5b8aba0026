/*
 * Connects the owner of the active context with Google Calendar and shows the state of that link.
 * The outer component settles whether there is a service and an owner; only then is the inner one
 * mounted, which creates the controller. The controller's snapshot then decides what appears:
 * state, error, message, unconfirmed command, and the buttons that fit. User actions go back as
 * link.command, link.retry or link.refresh, and onSynced reaches the controller as its onChanged
 * callback.
 */
import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { ExternalIcon, RetryIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { AgendaSnapshot, AgendaWindow } from '../adapter/agenda.records.ts';
import {
  type CalendarController,
  type CalendarControllerSnapshot,
  createGoogleCalendarController,
  isTransfer,
} from './calendar.controller.ts';
import type { CalendarCommand, GoogleCalendarService } from './calendar.records.ts';
import { CalendarTransfers } from './CalendarTransfers.tsx';
import { openCalendarAuthorization } from './authorization.adapter.ts';

interface PanelProps {
  /**
   * Null where the calendar is not offered; the panel then shows a note and creates no controller.
   */
  service: GoogleCalendarService | null;
  acting: Acting;
  /**
   * Handed both to the controller and to useController, so the two agree on which lifetime the
   * link belongs to.
   */
  lifetimeKey: string;
  isOwner: boolean;
  /**
   * When false the content is hidden and the controller is told, but the panel stays mounted.
   */
  foreground: boolean;
  range: AgendaWindow;
  agenda: AgendaSnapshot | null;
  onSynced(): void;
}

/**
 * Shared by two cases: the context is known not to be the owner's, or the controller reports that
 * access was forbidden.
 */
const ownerOnly = (
  <Note>Google Calendar è disponibile solo al proprietario del contesto attivo.</Note>
);

/**
 * Keyed by connection status. The pill is shown only for a configured view.
 */
const states = {
  connected: <StatusPill tone="green">Collegamento attivo</StatusPill>,
  reauthorization_required: (
    <StatusPill tone="amber">Google richiede una nuova autorizzazione</StatusPill>
  ),
  disconnected: <StatusPill>Nessun collegamento attivo</StatusPill>,
};

export function GoogleCalendarPanel({ service, ...props }: PanelProps) {
  if (!service) {
    return (
      <Note title="Google Calendar non ancora disponibile">
        L’Agenda continua a funzionare. Il collegamento richiede configurazione e verifiche
        dedicate.
      </Note>
    );
  }
  // The inner component is separate because its hooks may not stand behind these conditions, and
  // so that nobody but an owner starts a controller.
  return props.isOwner ? <OwnersPanel {...props} service={service} /> : ownerOnly;
}

function OwnersPanel(props: PanelProps & { service: GoogleCalendarService }) {
  const { service, acting, lifetimeKey, foreground } = props;
  // The controller takes its callback when it is created, while the parent may pass a new function
  // on any render; useStable stands between the two.
  const { onChanged } = useStable({ onChanged: props.onSynced });
  const [state, link] = useController<CalendarControllerSnapshot, CalendarController>(
    () =>
      createGoogleCalendarController({
        ...{ service, acting, lifetimeKey, onChanged },
        navigateAuthorization: openCalendarAuthorization,
      }),
    lifetimeKey,
  );
  // Runs after mounting as well as on each change, so a new controller also learns whether it is
  // in the foreground.
  useEffect(() => link.setForeground(foreground), [link, foreground]);
  const { view, pending, busy, loading } = state;
  // Means that the panel has nothing to show: an error while an earlier view is still there does
  // not count, nor does a failure in the background.
  const hasFailed = foreground && !view && state.error !== null;
  useNetworkBack(hasFailed, link.refresh);
  // This return must stay below the hooks. Placed above them, a change of forbidden would alter
  // the number of hooks between renders, which React does not allow.
  if (state.forbidden) return ownerOnly;

  const isWorking = busy || loading;
  // False as well while no view has been read.
  const isConnected = view?.connection.status === 'connected';
  // The cancel button must stay within reach in all three cases, including a begin or cancel that
  // was never confirmed. The connect button, by contrast, disappears as soon as any command is
  // pending.
  const isAuthorizing =
    state.awaitingAuthorization || pending?.action === 'begin' || pending?.action === 'cancel';
  // The content is hidden rather than removed in the background, so ticks and choices in the child
  // components survive a pause. Transfers are locked both during work and while a command is
  // unconfirmed; disconnecting waits only for loading.
  return (
    <Card as="section" aria-label="Google Calendar privato" className="flex flex-col gap-3">
      <SectionHeading>Google Calendar</SectionHeading>
      {!foreground && <p className="text-muted">Collegamento in pausa.</p>}
      <div hidden={!foreground} className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center justify-between gap-3">
          {view?.configured && states[view.connection.status]}
          <Button size="sm" icon={RetryIcon} busy={loading} onClick={() => void link.refresh()}>
            Verifica stato Google Calendar
          </Button>
        </div>
        {loading && !view && (
          <Loading label="Verifica in corso…" className="flex flex-col gap-2">
            <Skeleton className="h-4 w-48" />
            <Skeleton className="h-4 w-32" />
          </Loading>
        )}
        {state.error && <ErrorBox unasked={!view}>{state.error}</ErrorBox>}
        {state.message && <Outcome>{state.message}</Outcome>}
        {view && !view.configured && (
          <Note>
            Il collegamento Google Calendar non è ancora configurato. L’Agenda rimane disponibile.
          </Note>
        )}
        {pending && (
          <Unconfirmed pending={pending} busy={isWorking} onRetry={() => void link.retry()} />
        )}
        {view?.configured && !isConnected && !pending && (
          <Button
            variant="outline"
            icon={ExternalIcon}
            disabled={isWorking}
            onClick={() => void link.command({ action: 'begin' })}
          >
            Collega Google Calendar nel browser
          </Button>
        )}
        {view?.configured && isAuthorizing && (
          <Button disabled={isWorking} onClick={() => void link.command({ action: 'cancel' })}>
            Annulla tentativo di autorizzazione
          </Button>
        )}
        {view?.configured && isConnected && (
          <CalendarTransfers
            {...{ view, pending }}
            range={props.range}
            agenda={props.agenda}
            isWorker={acting.context_type === 'worker'}
            locked={isWorking || pending !== null}
            onCommand={(intent) => void link.command(intent)}
          />
        )}
        {view && (
          <Disconnect
            disabled={loading}
            onDisconnect={() => void link.command({ action: 'disconnect' })}
          />
        )}
      </div>
    </Card>
  );
}

/**
 * The output element is a polite live region, so the message can be announced without taking the
 * focus.
 */
function Outcome({ children }: { children: string }) {
  return (
    <output>
      <Note ref={useInSight<HTMLDivElement>()} tone="green">
        {children}
      </Note>
    </output>
  );
}

/**
 * Each entry completes the sentence about the unconfirmed operation, so it carries its own
 * preposition.
 */
const actionNames = {
  begin: 'di collegamento',
  cancel: 'di annullamento',
  disconnect: 'di scollegamento',
  import: 'di importazione',
  export: 'di esportazione',
};

function Unconfirmed(props: { pending: CalendarCommand; busy: boolean; onRetry(): void }) {
  const { pending } = props;
  // Only a transfer may be repeated as it was. For the other commands onRetry is left undefined
  // and a paragraph tells the user to read the state again instead.
  const canRetry = isTransfer(pending);
  return (
    <CommandNotice
      busy={props.busy}
      retryLabel="Riprova lo stesso comando Calendar"
      onRetry={canRetry ? props.onRetry : undefined}
    >
      <p>
        Operazione {actionNames[pending.action]} non confermata. Nessuna nuova sincronizzazione
        viene avviata automaticamente.
      </p>
      {pending.action === 'import' && (
        <p>
          Consenso alla condivisione dei soli orari del comando: {pending.share_busy ? 'sì' : 'no'}.
        </p>
      )}
      {!canRetry && <p>Rileggi lo stato; per OAuth annulla il tentativo prima di ricominciare.</p>}
    </CommandNotice>
  );
}

/**
 * Offered whenever there is a view, whatever the connection status.
 */
function Disconnect({ disabled, onDisconnect }: { disabled: boolean; onDisconnect(): void }) {
  const [isSure, setIsSure] = useState(false);
  return (
    <div className="flex flex-col items-start">
      <Check
        className="text-xs text-muted"
        label="Rimuovi da Quillorant il collegamento e gli eventi Google importati. Gli eventi originali e già esportati in Google Calendar restano, così come l’accesso Google all’app."
        checked={isSure}
        onCheckedChange={setIsSure}
      />
      <Button
        size="sm"
        tone="red"
        disabled={disabled || !isSure}
        onClick={() => {
          // The tick is used up before the command goes out, so a further disconnect needs a fresh
          // confirmation even if this one fails.
          setIsSure(false);
          onDisconnect();
        }}
      >
        Scollega Google Calendar
      </Button>
    </div>
  );
}
