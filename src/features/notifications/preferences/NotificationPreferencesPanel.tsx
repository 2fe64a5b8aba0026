import { useEffect, useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { reflects } from '#core/data/reflects.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useIsShown } from '#core/hooks/useIsShown.ts';
import type { AccountRecord, AuthState } from '#core/identity/auth.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Switch } from '#ui/forms/Switch.tsx';
import { useUnsavedPage } from '#ui/forms/useUnsavedGuard.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { NotificationOperations } from '../inbox/inbox.records.ts';
import { SettingsCard } from '#features/settings/page/SettingsCard.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  accountWithPreferences,
  type NotificationPreferences,
  notificationPreferenceKeys,
  notificationPreferenceOptions,
} from './preferences.records.ts';

interface EntryProps {
  account: AccountRecord;
  service: Pick<NotificationOperations, 'updatePreferences'>;
  onReconcileAccount: AuthState['rereadAccount'];
}

export function NotificationPreferencesEntry(props: EntryProps) {
  const { account, onReconcileAccount } = props;
  // They may have been changed on another device since this session began.
  useEffect(() => void onReconcileAccount()?.catch(() => {}), [onReconcileAccount]);
  if (!accountWithPreferences(account)) {
    return (
      <ErrorBox unasked>
        Preferenze account non disponibili. Riapri le impostazioni dopo aver verificato la sessione.
      </ErrorBox>
    );
  }
  const { flash_nearby, flash_expiring, messages } = account.notification_preferences;
  return (
    <NotificationPreferencesPanel {...props} stored={{ flash_nearby, flash_expiring, messages }} />
  );
}

function NotificationPreferencesPanel(props: EntryProps & { stored: NotificationPreferences }) {
  const { account, service, stored, onReconcileAccount } = props;
  const [changes, setChanges] = useState<Partial<NotificationPreferences>>({});
  const values = { ...stored, ...changes };
  const [status, setStatus] = useState<'idle' | 'busy' | 'failed'>('idle');
  const isBusy = status === 'busy';
  useUnsavedPage(!isBusy && notificationPreferenceKeys.some((key) => values[key] !== stored[key]));
  const isShown = useIsShown();
  // A save whose answer was lost shows in the account once that is read again.
  const isStored = Object.keys(changes).length > 0 && reflects(stored, changes);

  async function readStored(): Promise<NotificationPreferences> {
    const fresh = await onReconcileAccount();
    if (fresh?.id !== account.id || !accountWithPreferences(fresh))
      throw codeError('ACCOUNT_RECONCILIATION_REQUIRED');
    const { flash_nearby, flash_expiring, messages } = fresh.notification_preferences;
    return { flash_nearby, flash_expiring, messages };
  }

  async function save(): Promise<void> {
    if (tellOffline()) return;
    setStatus('busy');
    try {
      // All three are sent: as this page last read them, they would undo what another device has saved.
      const latest = { ...(await readStored()), ...changes };
      const saved = await withWriteTimeout(() =>
        sendSurely(() => service.updatePreferences(latest, { expectedAccountId: account.id })),
      );
      if (saved.id !== account.id) throw codeError('PREFERENCES_NOT_CONFIRMED');
      await readStored();
      toast.success('Preferenze salvate.');
      setChanges({});
      setStatus('idle');
    } catch {
      if (!isShown.current)
        toast.error('Preferenze non confermate. Verificale nelle impostazioni.');
      setStatus('failed');
    }
  }

  return (
    <SettingsCard
      title="Preferenze Segnali"
      text="Queste preferenze valgono per tutto l’account. Non modificano i consensi Radar e non garantiscono la consegna delle notifiche push."
    >
      <div className="divide-y divide-line">
        {notificationPreferenceOptions.map(({ key, label, description }) => (
          <Switch
            key={key}
            label={label}
            aria-label={label}
            hint={description}
            checked={values[key]}
            disabled={isBusy}
            onCheckedChange={(isOn) => {
              setChanges({ ...changes, [key]: isOn });
              setStatus('idle');
            }}
          />
        ))}
      </div>
      <Button variant="filled" className="self-start" busy={isBusy} onClick={save}>
        {isBusy ? 'Salvataggio…' : 'Salva preferenze'}
      </Button>
      {status === 'failed' && !isStored && (
        <ErrorBox>Salvataggio non confermato. Verifica la sessione e riprova.</ErrorBox>
      )}
    </SettingsCard>
  );
}
