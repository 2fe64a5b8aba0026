import { useEffect } from 'react';
import { formatDate } from '#core/display/format.ts';
import { useController } from '#core/hooks/useController.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Dot } from '#ui/marks/Dot.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { SpotifyConnection } from '../adapter/linkReplies.records.ts';
import { Cover } from '../cards/MusicCardFrame.tsx';
import { musicActing, type SpotifyRuntime } from '../live/runtime.controller.ts';
import { sharedTrackStatusLabels, useShareRefresh } from '../shared/useSharedSpotifyActivity.ts';
import { openSpotifyAuthorization } from './openAuthorization.adapter.ts';
import {
  createSpotifySettingsController,
  type LinkSources,
  type SpotifySettingsController,
} from './settings.controller.ts';

interface PanelProps extends LinkSources, ScopeBinding {
  authorityKey: string;
  foreground: boolean;
  /** Null where no track can be shared. */
  runtime: SpotifyRuntime | null;
}

const links = {
  disconnected: { tone: 'grey', text: 'Spotify non collegato' },
  connected: { tone: 'green', text: 'Spotify collegato' },
  reauthorization_required: { tone: 'amber', text: 'Spotify richiede una nuova autorizzazione' },
} as const;

const results = {
  success: 'Autorizzazione completata.',
  denied: 'Autorizzazione rifiutata. Il collegamento precedente resta invariato.',
  failed: 'Autorizzazione non riuscita. Verifica lo stato prima di riprovare.',
  expired: 'Autorizzazione scaduta. Puoi avviarne una nuova.',
};

export default function SpotifySettingsPanel(props: PanelProps) {
  const { foreground, runtime } = props;
  const isWorker = props.scope.context_type === 'worker';
  // Whoever comes back to the page may have ended an authorisation elsewhere: it starts afresh.
  const [state, controller] = useController<
    ReturnType<SpotifySettingsController['getSnapshot']>,
    SpotifySettingsController
  >(
    () =>
      createSpotifySettingsController({
        ...props,
        acting: musicActing(props),
        isCurrent: () => foreground && isDocumentVisible(),
        navigate: openSpotifyAuthorization,
      }),
    `${props.authorityKey} ${foreground}`,
  );
  useEffect(() => void controller.reload(), [controller]);
  const { phase } = state;
  const isBusy = phase === 'loading' || phase === 'saving';

  return (
    <Card as="section" aria-label="Collegamento e consenso Spotify" className="flex flex-col gap-3">
      <header className="flex items-center gap-3">
        <Cover />
        <h3 className="text-base font-semibold">{isWorker ? 'Spotify nei Post' : 'Spotify'}</h3>
      </header>
      <p className="text-pretty text-muted">
        Il collegamento è personale e appartiene al tuo account. Il consenso per questo profilo si
        gestisce separatamente.
      </p>
      {isBusy && (
        <Loading label={phase === 'loading' ? 'Verifica di Spotify…' : 'Operazione in corso…'}>
          <Skeleton className="h-80" />
        </Loading>
      )}
      {phase === 'error' && (
        <ErrorBox>Stato Spotify non disponibile. Verifica la sessione e ricarica.</ErrorBox>
      )}
      {phase === 'conflict' && (
        <ErrorBox>Lo stato è cambiato. Ricarica prima di eseguire un nuovo comando.</ErrorBox>
      )}
      {state.phase === 'ready' && (
        <>
          {state.result && state.result !== 'superseded' && (
            <Note role="status" tone={state.result === 'success' ? 'green' : 'amber'}>
              {results[state.result]}
            </Note>
          )}
          <LinkControls link={state.oauth.connection} controller={controller} />
          <Check
            className="border-t border-line"
            label={
              isWorker ? 'Mostra il brano nei miei Post' : 'Consenso Spotify per questo profilo'
            }
            hint="Collegare Spotify non attiva questo consenso. La condivisione mostra soltanto il brano corrente nei Post, per circa un minuto dopo un aggiornamento esplicito. Le sessioni private non vengono condivise e la riproduzione resta su Spotify."
            checked={state.settings.public_enabled}
            disabled={!state.settings.can_manage_presentation}
            onCheckedChange={controller.setVisibility}
          />
          {isWorker &&
            runtime &&
            state.oauth.connection?.status === 'connected' &&
            state.settings.public_enabled && <ShareRefresh runtime={runtime} />}
        </>
      )}
      {isNativePlatform() && (
        <p className="text-xs text-muted">
          Dopo il consenso chiudi il browser con la X per tornare all’app. Se necessario, premi
          «Ricarica Spotify».
        </p>
      )}
      <Button
        variant="outline"
        icon={RetryIcon}
        className="sm:self-start"
        disabled={isBusy}
        onClick={controller.reload}
      >
        Ricarica Spotify
      </Button>
    </Card>
  );
}

interface LinkControlsProps {
  link: SpotifyConnection | null;
  controller: SpotifySettingsController;
}

function LinkControls({ link, controller }: LinkControlsProps) {
  if (!link) {
    return (
      <Note tone="grey">Il collegamento personale è gestito dal proprietario del profilo.</Note>
    );
  }
  const { status, pending_attempt: pending } = link;
  return (
    <>
      <p className="flex items-center gap-2 font-semibold">
        <Dot tone={links[status].tone} />
        {links[status].text}
      </p>
      {pending && (
        <Note tone="amber">
          Autorizzazione in attesa. Scade il {formatDate(pending.expires_at, 'dateTime')}.
        </Note>
      )}
      <div className="flex flex-col gap-2 sm:flex-row sm:flex-wrap">
        <Button variant={status === 'connected' ? 'outline' : 'filled'} onClick={controller.begin}>
          {status === 'disconnected' ? 'Collega Spotify' : 'Autorizza di nuovo Spotify'}
        </Button>
        {pending && (
          <Button variant="outline" onClick={controller.cancel}>
            Annulla autorizzazione
          </Button>
        )}
        <Button variant="outline" tone="red" onClick={controller.disconnect}>
          Scollega Spotify da tutto questo account
        </Button>
      </div>
      <p className="text-xs text-muted">
        Scollegare rimuove le credenziali e annulla le autorizzazioni in attesa per tutti i profili
        di questo account.
      </p>
    </>
  );
}

const shareTexts = {
  ...sharedTrackStatusLabels,
  idle: '',
  error: 'Aggiornamento non verificato. Ricarica Spotify prima di riprovare.',
};

function ShareRefresh({ runtime }: { runtime: SpotifyRuntime }) {
  const { status, refresh } = useShareRefresh(runtime);
  return (
    <div className="flex flex-col sm:items-start">
      <Button busy={status === 'pending'} onClick={refresh}>
        Aggiorna brano condiviso
      </Button>
      <output className="text-muted not-empty:pt-2">{shareTexts[status]}</output>
    </div>
  );
}
