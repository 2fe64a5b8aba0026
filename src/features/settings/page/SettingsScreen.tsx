/*
 * Builds the settings page for the active profile: it waits for the scope, prepares the content of
 * the groups and hands it to `SettingsOrganizer` with the parsed location. The runtime supplies
 * the services, the guest panels and the callbacks for moving elsewhere, so choosing a group goes
 * out as a path and returns as a new search string. The one piece of state kept here is the
 * progress of signing out, which the account and profile panels share. Role and context type
 * decide which cards and groups are offered.
 */
import { type ReactNode, useState } from 'react';
import type { PrivacyService } from '#backend/facades/privacy.ts';
import type { AccountRecord, AuthState } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { calendarSettingsPath, type SettingsGroup, settingsPath } from '#core/routing/paths.ts';
import { parseSettingsLocation } from '#core/routing/settingsLocation.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ThemeSwitchFooter } from '#ui/forms/ThemeSwitchFooter.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import type { DigestService } from '#features/notifications/digest/digest.records.ts';
import { DigestPanel } from '#features/notifications/digest/DigestPanel.tsx';
import type { NotificationOperations } from '#features/notifications/inbox/inbox.records.ts';
import { NotificationPreferencesEntry } from '#features/notifications/preferences/NotificationPreferencesPanel.tsx';
import { PrivacyRequestsPanel } from '#features/settings/privacy/PrivacyRequestsPanel.tsx';
import { PrivacyReviewPanel } from '#features/settings/privacy/PrivacyReviewPanel.tsx';
import { AccountCards } from './AccountCards.tsx';
import { AppInfoCard } from './AppInfoCard.tsx';
import { settingsGroups } from './settings.records.ts';
import { SettingsCard } from './SettingsCard.tsx';
import { SettingsOrganizer, SettingsSection } from './SettingsOrganizer.tsx';

/** The panels of other features, each null where it is not offered. */
export type GuestPanels = Record<
  'radarConsent' | 'music' | 'erasure' | 'companyLifecycle',
  ReactNode
>;

/**
 * All that the page needs from outside. The location arrives in three parts: the search string
 * says where to go, the navigation key tells one visit from the next, and the restore flag turns
 * off the focusing of a section.
 */
export interface SettingsRuntime extends Pick<ScreenRuntime, 'acting' | 'scope'> {
  account: AccountRecord;
  /** Account, session and context: another one starts the page afresh. */
  actingKey: string;
  privacyService: PrivacyService;
  digestService: DigestService;
  /**
   * Narrowed to the single operation that the preferences entry may use, so a caller can pass a
   * smaller service.
   */
  notificationService: Pick<NotificationOperations, 'updatePreferences'>;
  /**
   * A null entry removes its section from the page, except for `music`, where a note takes its
   * place.
   */
  guests: GuestPanels;
  settingsSearch: string;
  settingsNavigationKey: string;
  settingsRestorePosition: boolean;
  /**
   * Choosing a group passes `replace: true`, while the button that leads to the calendar passes no
   * options.
   */
  onSettingsNavigate(path: string, options?: { replace: boolean }): void;
  onProfile(section?: 'visibility'): void;
  /** False when nobody knows whether it succeeded, null when the person stays. */
  onLogout(): Promise<boolean | null | undefined>;
  onReconcileAccount: AuthState['rereadAccount'];
}

/**
 * The inner component is mounted once the scope is ready, so its panels do not start with a
 * profile still being checked. If the scope stops being ready, `Settings` unmounts and its local
 * state goes with it.
 */
export default function SettingsScreen({ runtime }: { runtime: SettingsRuntime }) {
  if (!runtime.scope.isReady) return <Loading label="Verifica del profilo attivo…" />;
  // The key ties the whole subtree to one acting identity. When it changes, React discards the
  // visited panels, anything typed in them and the sign-out state, so none of it carries over to
  // another profile.
  return <Settings key={runtime.actingKey} runtime={runtime} />;
}

function Settings({ runtime }: { runtime: SettingsRuntime }) {
  const { acting, account, guests, privacyService, onProfile, onSettingsNavigate } = runtime;
  // Decides the wording, the context label, the button in the company card and, together with the
  // lifecycle guest panel, whether the company group is listed.
  const isCompany = acting.context_type === 'company';
  const profileWord = isCompany ? 'azienda' : 'lavoratore';
  // `busy` covers the time from the click until `onLogout` settles; `failed` is handed to the
  // account cards as `hasFailed`.
  const [signOut, setSignOut] = useState<'idle' | 'busy' | 'failed'>('idle');
  const isLeaving = signOut === 'busy';

  // Does not reject: both an unclear result and a thrown error end as `failed`, so the event
  // handler can call it without waiting for it.
  async function leave(): Promise<void> {
    setSignOut('busy');
    try {
      // The strict comparison matters, since `null` and `undefined` are falsy too but must lead
      // back to `idle`. So `false` gives `failed`, while `true`, `null` and `undefined` give
      // `idle`.
      setSignOut((await runtime.onLogout()) === false ? 'failed' : 'idle');
    } catch {
      setSignOut('failed');
    }
  }

  // These are elements, not running components: building the record on each render mounts nothing,
  // and the organizer places an entry in the page once its group has been visited. The record type
  // asks for an entry per group, so `company` is present even when its row is not listed. The
  // names given to `SettingsSection` are what a destination's section is matched against, so
  // renaming one breaks the addresses that point to it. Where a guest panel is null, its section
  // is missing and the organizer focuses the group heading instead.
  const panels: Record<SettingsGroup, ReactNode> = {
    account: (
      <AccountCards
        {...{ account, profileWord, isLeaving }}
        hasFailed={signOut === 'failed'}
        onProfile={() => onProfile()}
        onSignOut={leave}
      />
    ),
    profile: (
      <>
        <SettingsCard
          title={`Gestisci il profilo ${profileWord}`}
          text="Modifica dati, visibilità e strumenti professionali nel profilo attivo. Usi gli stessi editor e gli stessi salvataggi."
        >
          <Button className="self-start" disabled={isLeaving} onClick={() => onProfile()}>
            Gestisci il profilo
          </Button>
        </SettingsCard>
        <SettingsSection name="visibility">
          <SettingsCard
            title="Chi può vedere cosa"
            text="Community, web, foto e visibilità delle sezioni sono scelte distinte. Apri gli strumenti del profilo per modificarle."
          >
            <Button className="self-start" onClick={() => onProfile('visibility')}>
              Apri visibilità nel profilo
            </Button>
          </SettingsCard>
        </SettingsSection>
        {guests.radarConsent && (
          <SettingsSection name="radar">{guests.radarConsent}</SettingsSection>
        )}
        <SettingsCard
          title="Blocchi"
          text="I controlli di blocco restano nei percorsi già disponibili. Il centro dei profili bloccati non è ancora disponibile qui."
        />
      </>
    ),
    connections: (
      <>
        {guests.music ? (
          <SettingsSection name="spotify">{guests.music}</SettingsSection>
        ) : (
          <Note>Il collegamento Spotify non è disponibile per questa configurazione.</Note>
        )}
        <SettingsSection name="calendar">
          <SettingsCard
            title="Google Calendar"
            text="Collegamento, importazione ed esportazione si gestiscono nell’Agenda. Consensi e disponibilità dipendono dal profilo e dalle capacità attive."
          >
            <Button className="self-start" onClick={() => onSettingsNavigate(calendarSettingsPath)}>
              Apri Agenda e collegamenti Calendar
            </Button>
          </SettingsCard>
        </SettingsSection>
      </>
    ),
    notifications: (
      <>
        <NotificationPreferencesEntry
          account={account}
          service={runtime.notificationService}
          onReconcileAccount={runtime.onReconcileAccount}
        />
        <DigestPanel service={runtime.digestService} acting={acting} />
        <SettingsCard
          title="Permessi del dispositivo"
          text="Le preferenze dell’account non garantiscono la consegna delle notifiche. La gestione dei permessi push da questa pagina non è ancora disponibile."
        />
      </>
    ),
    preferences: (
      <SettingsCard title="Tema" text="Questa preferenza riguarda l’app su questo dispositivo.">
        <ThemeSwitchFooter />
      </SettingsCard>
    ),
    data: (
      <>
        <SettingsSection name="rights">
          <PrivacyRequestsPanel
            service={privacyService}
            acting={acting}
            isOwner={runtime.scope.role === 'owner'}
          />
        </SettingsSection>
        {account.role === 'admin' && (
          <PrivacyReviewPanel service={privacyService} accountId={account.id} />
        )}
        {guests.erasure && <SettingsSection name="erasure">{guests.erasure}</SettingsSection>}
      </>
    ),
    support: <AppInfoCard />,
    company: (
      <>
        {guests.companyLifecycle && <SettingsSection>{guests.companyLifecycle}</SettingsSection>}
        <SettingsCard
          title="Azienda e team"
          text="Membri, ruoli, verifica e proprietà restano negli strumenti autorizzati. Vedi soltanto le azioni consentite dal servizio."
        >
          {isCompany && (
            <Button className="self-start" onClick={() => onProfile()}>
              Apri gestione azienda
            </Button>
          )}
        </SettingsCard>
      </>
    ),
  };

  // The company group is listed for a company profile and also for a worker whose runtime carries
  // the lifecycle panel; that worker sees the card without its management button. Groups and
  // destination are worked out separately, so an address may name `company` while the row is
  // absent, and the organizer handles that with its fallback. Choosing a group asks for the
  // current history entry to be replaced, so browsing through groups does not pile up steps for
  // the back button.
  return (
    <SettingsOrganizer
      groups={settingsGroups({ company: isCompany || Boolean(guests.companyLifecycle) })}
      panels={panels}
      destination={parseSettingsLocation(runtime.settingsSearch)}
      navigationKey={runtime.settingsNavigationKey}
      restorePosition={runtime.settingsRestorePosition}
      contextLabel={isCompany ? 'Profilo attivo: Azienda' : 'Profilo attivo: Lavoratore'}
      onChoose={(group) => onSettingsNavigate(settingsPath(group), { replace: true })}
    />
  );
}
