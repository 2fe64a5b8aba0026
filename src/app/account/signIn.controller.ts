import type { SessionRuntime } from '#app/session/session.records.ts';
import { signOutUnconfirmed } from '#app/session/signOut.ts';
import { errorCode } from '#core/data/errors.ts';
import { offlineText } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';

export const authScreenTitles = {
  login: 'Accedi',
  signup: 'Crea account',
  recover: 'Recupera password',
  confirmSignup: 'Conferma email',
  confirmRecovery: 'Verifica codice di recupero',
  newPassword: 'Scegli la nuova password',
} as const;
export type AuthMode = keyof typeof authScreenTitles;

type AuthCommand = AuthMode | 'resend' | 'google' | 'cancelGoogle' | 'finishSignOut';

export interface SignInState {
  busy: boolean;
  error: string;
  message: string;
  mode: AuthMode;
}

const initial: SignInState = { busy: false, error: '', message: '', mode: 'login' };

/** The same for every address, so that nobody learns here who has an account. */
const codeSent =
  'Se la richiesta può essere completata, riceverai un codice via email. Controlla anche la cartella Spam.';

const failures: Partial<Record<AuthCommand, string>> = {
  login: 'Accesso non riuscito. Verifica le credenziali e riprova.',
  google: 'Accesso Google non riuscito. Annulla e riprova.',
  cancelGoogle: 'Annullamento non riuscito. Riprova.',
  finishSignOut: signOutUnconfirmed.message,
};
const explanations: Record<string, string> = {
  AUTH_EMAIL_UNCONFIRMED:
    'Accesso non riuscito. Prima conferma la tua email con il codice che hai ricevuto.',
  // The password may be right: nobody has looked at it.
  AUTH_PASSWORD_TRANSPORT: 'Accesso non riuscito. Riprova.',
  AUTH_PASSWORD_UNCHANGED:
    'La nuova password deve essere diversa da quella attuale. Scegli una password diversa e riprova.',
  AUTH_PASSWORD_WEAK:
    'La password non soddisfa i requisiti di sicurezza. Usa da 12 a 128 caratteri e riprova.',
  AUTH_TOO_OFTEN: 'Troppi tentativi. Riprova più tardi.',
};
const lettersUsedUp = 'Troppe richieste. Usa l’ultimo codice ricevuto o riprova più tardi.';
/** Others may have used the attempts up. A code that has arrived works all the same. */
const tooOften: Partial<Record<AuthCommand, string>> = {
  login: 'Troppi tentativi. Riprova più tardi o scegli «Password dimenticata?».',
  signup: lettersUsedUp,
  recover: lettersUsedUp,
  resend: lettersUsedUp,
};

function explain(command: AuthCommand, error: unknown): string {
  if (!navigator.onLine) return offlineText;
  const code = errorCode(error) ?? '';
  return (
    (code === 'AUTH_TOO_OFTEN' ? tooOften[command] : undefined) ??
    explanations[code] ??
    failures[command] ??
    'Operazione non riuscita. Controlla i dati o richiedi un nuovo codice e riprova.'
  );
}

/**
 * One visit of the sign-in screen. When the session changes it is disposed of, and what is still on
 * its way then says nothing to whoever comes next.
 */
export function createSignInController(
  runtime: SessionRuntime,
  recovery: { accountId: string | null; generation: number },
) {
  const state = createSnapshot(initial);
  let disposed = false;

  const commands: Record<AuthCommand, (email: string, secret: string) => Promise<true>> = {
    login: runtime.signInWithPassword,
    signup: runtime.register,
    resend: runtime.resendConfirmation,
    recover: runtime.requestRecovery,
    confirmSignup: (email, code) => runtime.verifyEmail(email, code, 'signup'),
    confirmRecovery: (email, code) => runtime.verifyEmail(email, code, 'recovery'),
    newPassword: (_email, password) =>
      runtime.updateRecoveredPassword(password, recovery.accountId ?? '', recovery.generation),
    google: runtime.signInWithGoogle,
    cancelGoogle: runtime.cancelGoogle,
    finishSignOut: runtime.cancelGoogle,
  };
  /** Commands that send a code, and the mode that asks for it. */
  const awaitsCode: Partial<Record<AuthCommand, AuthMode>> = {
    signup: 'confirmSignup',
    resend: 'confirmSignup',
    recover: 'confirmRecovery',
  };

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    changeMode(mode: AuthMode) {
      if (!state.getSnapshot().busy) state.publish({ ...initial, mode });
    },
    async command(name: AuthCommand, email = '', secret = ''): Promise<void> {
      if (state.getSnapshot().busy) return;
      state.patch({ busy: true, error: '', message: '' });
      try {
        // The form is already there while the last session ends.
        await runtime.untilIdle();
        if (disposed) return;
        await commands[name](email, secret);
        const mode = awaitsCode[name];
        if (!disposed) state.patch({ busy: false, ...(mode && { mode, message: codeSent }) });
      } catch (error) {
        if (disposed) return;
        // The letter has come already: its code is asked for next.
        const code = errorCode(error);
        const isUnconfirmed = code === 'AUTH_EMAIL_UNCONFIRMED';
        const next = isUnconfirmed
          ? 'confirmSignup'
          : code === 'AUTH_TOO_OFTEN' && awaitsCode[name];
        const mode = next || state.getSnapshot().mode;
        state.patch({ busy: false, error: explain(name, error), mode });
      }
    },
    dispose() {
      disposed = true;
      state.clear();
    },
  });
}

export type SignInController = ReturnType<typeof createSignInController>;
