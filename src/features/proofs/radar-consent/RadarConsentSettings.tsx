/*
 * Shows the Radar consent of the active profile and lets those who may manage it edit and save.
 * The outer component waits for a scope key, and the panel then creates a controller that owns
 * loading, draft, saving and messages. Fields send edits to that controller and the button asks it
 * to save; the panel itself derives everything from the state returned. The consent text version
 * and history are shown below the form, also to readers who cannot edit.
 */
import { useEffect } from 'react';
import { formatDate } from '#core/display/format.ts';
import { useController } from '#core/hooks/useController.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import type { RadarPreferences } from '#features/network/consent/radarConsent.records.ts';
import type { SettingsDrafts } from '#features/settings/page/settingsDrafts.controller.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import {
  type RadarConsentMessage,
  radarConsentMessages,
  type RadarConsentService,
} from './consent.records.ts';
import { RadarConsentFields } from './RadarConsentFields.tsx';
import {
  createRadarPreferencesController,
  type RadarConsentState,
  type RadarPreferencesController,
} from './radarPreferences.controller.ts';

interface RadarConsentSettingsProps {
  acting: Acting;
  accountId: string;
  authGeneration: number;
  scope: ScopeRef;
  service: RadarConsentService;
  drafts?: SettingsDrafts;
}

const title = 'Controllo Talent Radar';

export default function RadarConsentSettings(props: RadarConsentSettingsProps) {
  const { accountId, authGeneration, scope } = props;
  const scopeKey = contextScopeKey(accountId, scope);
  // Without a scope key no controller is created and nothing is loaded. The panel is a separate
  // component because its hooks must not come after this early return.
  if (!scopeKey) return <Loading label="Verifica del profilo attivo…" />;
  // The identity changes with the account's scope or with authGeneration, so a new sign-in in the
  // same scope gives a different one.
  return <RadarConsentPanel {...props} identity={`${scopeKey} ${authGeneration}`} />;
}

function RadarConsentPanel(props: RadarConsentSettingsProps & { identity: string }) {
  const { service, acting, drafts, identity } = props;
  // The controller is handed service, acting and drafts when it is created. Those values do not
  // form part of identity, which is built from the scope key and authGeneration.
  const [state, consent] = useController<RadarConsentState, RadarPreferencesController>(
    () => createRadarPreferencesController({ service, acting, drafts }),
    identity,
  );
  // Loads on mount and again whenever a different controller is returned. The promise is
  // discarded, so failures have to show through phase.
  useEffect(() => void consent.refresh(), [consent]);
  const { phase, data, draft, message } = state;
  const hasFailed = phase === 'error';
  // Called on every render, as hooks must be, with the flag saying whether the load has failed.
  // Both refresh here and edit below are passed as bare functions, so they must work without a
  // receiver.
  useNetworkBack(hasFailed, consent.refresh);
  const profile = acting.context_type === 'worker' ? 'lavoratore' : 'azienda';
  // The form depends on data and draft, not on phase, so it stays visible but disabled while
  // saving. The save button stands outside the fieldset and uses busy instead. Keying Message by
  // its value mounts a new one when the message changes.
  return (
    <SectionCard
      title={title}
      text={`Consenso separato e revocabile per il profilo ${profile}. Nessuna partecipazione viene attivata automaticamente.`}
    >
      {phase === 'loading' && (
        <Loading label="Verifica delle preferenze…">
          <Skeleton className="h-120 rounded-md" />
        </Loading>
      )}
      {phase === 'error' && (
        <ErrorBox unasked retryLabel="Ricarica preferenze" onRetry={() => void consent.refresh()}>
          Preferenze non disponibili. Verifica la sessione e riprova.
        </ErrorBox>
      )}
      {data && draft && (
        <>
          {!data.can_manage && (
            <Note>
              Sola lettura: le preferenze sono gestite dai responsabili autorizzati dal server.
            </Note>
          )}
          <fieldset
            disabled={phase !== 'ready' || !data.can_manage}
            className="flex min-w-0 flex-col gap-4"
          >
            <RadarConsentFields draft={draft} onChange={consent.edit} />
          </fieldset>
          {message && <Message key={message} message={message} />}
          {data.can_manage && (
            <Button variant="filled" busy={phase === 'saving'} onClick={() => void consent.save()}>
              {phase === 'saving' ? 'Salvataggio…' : 'Salva preferenze Radar'}
            </Button>
          )}
          <ConsentRecord data={data} />
        </>
      )}
    </SectionCard>
  );
}

function Message({ message }: { message: RadarConsentMessage }) {
  const isSaved = message === 'saved';
  // Two messages pass false to useInSight, all others pass true, including 'saved'. A new message
  // that should not be brought into view belongs in this condition.
  const followsPress = message !== 'consent_required' && message !== 'draft_changed';
  return (
    <Note
      ref={useInSight<HTMLDivElement>(followsPress)}
      role={isSaved ? 'status' : 'alert'}
      tone={isSaved ? 'green' : 'amber'}
    >
      {radarConsentMessages[message]}
    </Note>
  );
}

/**
 * Keyed by event_type: an event without an entry here would leave its history row with a time but
 * no label.
 */
const eventLabels = {
  activated: 'Radar attivato',
  paused: 'Radar in pausa',
  withdrawn: 'Consenso revocato',
  permissions_updated: 'Permessi aggiornati',
};

function ConsentRecord({ data }: { data: RadarPreferences }) {
  // Rows appear in the order received. They hold no state of their own, so the index is enough as
  // a key.
  const history = data.consent_history;
  return (
    <>
      <div className="flex flex-col gap-1 text-xs text-muted">
        <p>
          Il Radar non può rifiutare automaticamente una candidatura. Nessun punteggio deriva da
          follower, visualizzazioni o frequenza di pubblicazione.
        </p>
        <p>Versione consenso: {data.preference.consent_version}</p>
      </div>
      <Disclosure
        title={`Cronologia consenso (${history.length})`}
        className="-mx-4 -mb-4 overflow-hidden rounded-b-lg border-t border-line"
      >
        <ol className="flex flex-col gap-1 text-muted">
          {history.map(({ event_type, occurred_at }, index) => (
            // oxlint-disable-next-line react/no-array-index-key
            <li key={index}>
              {eventLabels[event_type]} ·{' '}
              <time dateTime={occurred_at}>{formatDate(occurred_at, 'dateTime')}</time>
            </li>
          ))}
        </ol>
      </Disclosure>
    </>
  );
}
