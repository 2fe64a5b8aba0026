/*
 * Lets a person link or unlink Spotify and give or withdraw consent for showing the current track
 * on this profile. The panel holds no server state of its own: it draws what the settings
 * controller publishes and sends commands back through one function, send. Local state remembers
 * just the control that was pressed, to show which one is working. Link controls and consent
 * appear after a successful read, because each command is built on that read.
 */
import { type ComponentProps, useEffect, useState } from 'react';
import { formatDate } from '#core/display/format.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { Check } from '#ui/forms/Check.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Dot } from '#ui/marks/Dot.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { SpotifyConnection } from '../adapter/linkReplies.records.ts';
import { Cover } from '../cards/MusicCardFrame.tsx';
import type { SpotifyRuntime } from '../live/runtime.controller.ts';
import { sharedTrackStatusLabels, useShareRefresh } from '../shared/useSharedSpotifyActivity.ts';
import { openSpotifyAuthorization } from './openAuthorization.adapter.ts';
import {
  createSpotifySettingsController,
  type LinkSources,
  type SettingsState,
  type SpotifySettingsController,
} from './settings.controller.ts';

interface PanelProps extends LinkSources {
  acting: Acting;
  actingKey: string;
  /**
   * Gates three things: whether the controller may work, the read on return, and the retry after
   * an error.
   */
  foreground: boolean;
  /** Null where no track can be shared. */
  runtime: SpotifyRuntime | null;
}

const links = {
  disconnected: { tone: 'grey', text: 'Spotify non collegato' },
  connected: { tone: 'green', text: 'Spotify collegato' },
  reauthorization_required: { tone: 'amber', text: 'Spotify richiede una nuova autorizzazione' },
} as const;

/**
 * Has no text for superseded, so the panel has to filter that result out before the lookup.
 */
const results = {
  success: 'Autorizzazione completata.',
  denied: 'Autorizzazione rifiutata. Il collegamento precedente resta invariato.',
  failed: 'Autorizzazione non riuscita. Verifica lo stato prima di riprovare.',
  expired: 'Autorizzazione scaduta. Puoi avviarne una nuova.',
};

export default function SpotifySettingsPanel(props: PanelProps) {
  const { foreground, runtime } = props;
  const isWorker = props.acting.context_type === 'worker';
  // The controller asks this before it starts work and again after its requests, so the answer
  // must be that of the moment: false once the panel leaves the foreground or the document is
  // hidden.
  const { isCurrent } = useStable({ isCurrent: () => foreground && isDocumentVisible() });
  // The last outcome stays available as shown while busy is set. That is why the skeleton is
  // visible on the first read, when shown is null, and left to screen readers afterwards.
  const [{ busy, last: shown }, controller] = useController<
    SettingsState,
    SpotifySettingsController
  >(
    () =>
      createSpotifySettingsController({
        ...props,
        isCurrent,
        navigate: openSpotifyAuthorization,
      }),
    props.actingKey,
  );
  // Whoever comes back to the page may have ended an authorisation elsewhere.
  useEffect(() => {
    // Runs on mount too, not just on a return. If something is already running, refresh waits for
    // it and then reads once more.
    if (foreground) controller.refresh();
  }, [controller, foreground]);
  // A conflict is left out: it stays until the person reloads or comes back to the page.
  const hasFailed = foreground && shown?.phase === 'error';
  useNetworkBack(hasFailed, controller.refresh);

  /** The command that runs, or the consent that is being given or withdrawn. */
  const [pressed, setPressed] = useState<Command | boolean | null>(null);
  async function send(wanted: Command | boolean): Promise<void> {
    // The buttons are marked with aria-disabled, which by itself does not stop a click, so a
    // second command has to be turned away here. Reload skips the offline check and may end in the
    // error box.
    if (busy || (wanted !== 'reload' && tellOffline())) return;
    setPressed(wanted);
    // A boolean is the consent, a string is the name of the controller's method. Failed requests
    // come back as a phase and not as a rejection, so the reset below is reached without a
    // finally.
    await (typeof wanted === 'boolean' ? controller.setVisibility(wanted) : controller[wanted]());
    // Hands the checkbox back to the stored value. If consent was false and the person ticks it,
    // pressed is true and the box looks ticked at once; when the command is refused, null brings
    // false back.
    setPressed(null);
  }
  // Just the pressed button turns, while all of them are marked as disabled during any work, a
  // background read included.
  const press: Press = (command) => ({
    busy: pressed === command,
    'aria-disabled': busy !== null,
    onClick: () => void send(command),
  });

  // The reload button stands outside the phase branches, because after an error or a conflict it
  // is the one command left. ShareRefresh needs a worker, a runtime, a connected link and stored
  // consent, all four.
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
      {busy && (
        <Loading
          label={busy === 'loading' ? 'Verifica di Spotify…' : 'Operazione in corso…'}
          className={cx(shown && 'sr-only')}
        >
          <Skeleton className="h-80" />
        </Loading>
      )}
      {shown?.phase === 'error' && (
        <ErrorBox unasked>Stato Spotify non disponibile. Verifica la sessione e ricarica.</ErrorBox>
      )}
      {shown?.phase === 'conflict' && (
        <ErrorBox>Lo stato è cambiato. Ricarica prima di eseguire un nuovo comando.</ErrorBox>
      )}
      {shown?.phase === 'ready' && (
        <>
          {shown.result && shown.result !== 'superseded' && (
            <Note role="status" tone={shown.result === 'success' ? 'green' : 'amber'}>
              {results[shown.result]}
            </Note>
          )}
          <LinkControls link={shown.oauth.connection} press={press} />
          <Check
            className="border-t border-line"
            label={
              isWorker ? 'Mostra il brano nei miei Post' : 'Consenso Spotify per questo profilo'
            }
            hint="Collegare Spotify non attiva questo consenso. La condivisione mostra soltanto il brano corrente nei Post, per circa un minuto dopo un aggiornamento esplicito. Le sessioni private non vengono condivise e la riproduzione resta su Spotify."
            checked={typeof pressed === 'boolean' ? pressed : shown.settings.public_enabled}
            disabled={!shown.settings.can_manage_presentation}
            aria-disabled={busy !== null}
            onCheckedChange={(wanted) => void send(wanted)}
          />
          {isWorker &&
            runtime &&
            shown.oauth.connection?.status === 'connected' &&
            shown.settings.public_enabled && <ShareRefresh runtime={runtime} />}
        </>
      )}
      {isNativePlatform() && (
        <p className="text-xs text-muted">
          Dopo il consenso chiudi il browser con la X per tornare all’app. Se necessario, premi
          «Ricarica Spotify».
        </p>
      )}
      <Button variant="outline" icon={RetryIcon} className="sm:self-start" {...press('reload')}>
        Ricarica Spotify
      </Button>
    </Card>
  );
}

/**
 * These strings are also method names of the controller, called as controller[wanted](). Renaming
 * one side means renaming the other.
 */
type Command = 'reload' | 'begin' | 'cancel' | 'disconnect';
/** What makes a button send a command. It turns until the outcome is there. */
type Press = (command: Command) => ComponentProps<typeof Button>;

interface LinkControlsProps {
  link: SpotifyConnection | null;
  press: Press;
}

/**
 * Status decides the texts and how strongly the first button stands out: filled unless already
 * connected. Cancelling is offered with a pending attempt alone, the same condition under which
 * the controller accepts it.
 */
function LinkControls({ link, press }: LinkControlsProps) {
  if (!link) {
    return <Note>Il collegamento personale è gestito dal proprietario del profilo.</Note>;
  }
  const { status, pending_attempt: pending } = link;
  // Built ahead of the markup because its busy flag also decides the button's class.
  const disconnect = press('disconnect');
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
        <Button variant={status === 'connected' ? 'outline' : 'filled'} {...press('begin')}>
          {status === 'disconnected' ? 'Collega Spotify' : 'Autorizza di nuovo Spotify'}
        </Button>
        {pending && (
          <Button variant="outline" {...press('cancel')}>
            Annulla autorizzazione
          </Button>
        )}
        <Button
          variant="outline"
          tone="red"
          // On a phone the wheel would push the last word into a second line.
          className={cx(disconnect.busy && 'whitespace-nowrap')}
          {...disconnect}
        >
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

/**
 * The two entries after the spread replace the shared wording; the other statuses keep it.
 */
const shareTexts = {
  ...sharedTrackStatusLabels,
  idle: '',
  error: 'Aggiornamento non verificato. Ricarica Spotify prima di riprovare.',
};

/**
 * A component of its own, so that useShareRefresh runs just while the panel's conditions for
 * sharing hold. For any status but error, data-retry becomes undefined and React leaves the
 * attribute out.
 */
function ShareRefresh({ runtime }: { runtime: SpotifyRuntime }) {
  const { status, refresh } = useShareRefresh(runtime);
  return (
    <div className="flex flex-col sm:items-start">
      <Button
        data-retry={status === 'error' || undefined}
        busy={status === 'pending'}
        onClick={refresh}
      >
        Aggiorna brano condiviso
      </Button>
      <output className="text-muted not-empty:pt-2">{shareTexts[status]}</output>
    </div>
  );
}
