/*
 * Renders two settings cards, one with the account's data and a way to the profile, one for
 * signing out. It holds no state: the flags and handlers come from the parent, and a press only
 * calls back.
 */
import type { AccountRecord } from '#core/identity/auth.ts';
import { Button } from '#ui/commands/Button.tsx';
import { SignOutIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SettingsCard } from './SettingsCard.tsx';

interface AccountCardsProps {
  account: AccountRecord;
  profileWord: string;
  /**
   * While true, the profile button is disabled and the sign-out button is busy with another label.
   */
  isLeaving: boolean;
  /**
   * Shows the error under the sign-out button, independently of `isLeaving`: the parent has to
   * reset it when a new attempt begins, or both appear together.
   */
  hasFailed: boolean;
  onProfile(): void;
  onSignOut(): void;
}

export function AccountCards(props: AccountCardsProps) {
  const { account, profileWord, isLeaving, hasFailed, onProfile, onSignOut } = props;
  // Anything but a string, such as null, becomes an empty name, which is shown as a dash like an
  // empty email.
  const name = typeof account.full_name === 'string' ? account.full_name : '';
  return (
    <>
      <SettingsCard level={2} title="Informazioni account">
        <div className="flex flex-col gap-1 wrap-anywhere">
          <p>
            <b className="font-semibold">Email:</b> {account.email || '—'}
          </p>
          <p>
            <b className="font-semibold">Nome:</b> {name || '—'}
          </p>
        </div>
        <p className="text-pretty text-muted">
          Questi dati appartengono all’account. Per modificare i dati professionali apri il profilo.
        </p>
        <Button className="self-start" disabled={isLeaving} onClick={onProfile}>
          Vai al profilo {profileWord}
        </Button>
      </SettingsCard>
      <SettingsCard level={2} title="Sessione">
        <Button
          variant="outline"
          tone="red"
          icon={SignOutIcon}
          className="self-start"
          busy={isLeaving}
          onClick={onSignOut}
        >
          {isLeaving ? 'Disconnessione…' : 'Disconnetti questo account'}
        </Button>
        {hasFailed && <ErrorBox>Disconnessione non confermata. Riprova.</ErrorBox>}
        <p className="text-xs text-pretty text-muted">
          La gestione degli altri dispositivi e dei metodi di accesso non è ancora disponibile in
          questa pagina.
        </p>
      </SettingsCard>
    </>
  );
}
