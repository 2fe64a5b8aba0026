/*
 * Shows one card whose form follows the mode kept by the controller hook, while addresses and
 * secrets stay in the browser's own inputs. On submit the values are read through the form's ref,
 * the repetition is compared, the secret fields are emptied and the command is sent. An error of
 * the controller goes before one of the auth state, and some auth errors become a note or another
 * card instead. While an outside sign-in or an unfinished sign-out is pending, a card with a
 * single button takes the form's place.
 */
import { type FormEvent, useEffect, useEffectEvent, useRef } from 'react';
import type { SessionRuntime } from '#app/session/session.records.ts';
import { freshSignInAsked, recoveryRefused } from '#app/session/runtimeState.ts';
import { signOutUnconfirmed } from '#app/session/signOut.ts';
import { useAuth } from '#core/identity/auth.ts';
import { isFocusLost } from '#core/page/focus.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { type AuthMode, authScreenTitles } from './signIn.controller.ts';
import { useAuthScreenController } from './useAuthScreenController.ts';

/** Cut by the browser, a password that was pasted would be another one. */
const notTooLong = { pattern: '.{0,128}', title: 'Scrivi al massimo 128 caratteri.' };
/**
 * These must match the `name` of the fields below. The address is left out on purpose of the
 * lookup, so it survives a failed attempt and a change of form.
 */
const secretFields = ['password', 'confirmation', 'code'];
/**
 * A mode without an entry falls back to `backToLogin`. The empty list of `newPassword` is not
 * nullish, so that form gets no links at all.
 */
const links: Partial<Record<AuthMode, [AuthMode, string][]>> = {
  login: [
    ['signup', 'Crea un account'],
    ['recover', 'Password dimenticata?'],
    ['confirmSignup', 'Conferma la tua email'],
  ],
  newPassword: [],
};
/** Who has just asked for a code will type it next. */
const focus = (input: HTMLInputElement | null) => input?.focus();

/** What was begun and must end before anybody can sign in. */
const outside = {
  title: 'Accesso Google',
  text: 'Completa l’accesso nella pagina Google. Se hai chiuso la pagina, annulla e riprova.',
  button: 'Annulla accesso Google',
  command: 'cancelGoogle',
} as const;
/**
 * Has the same shape as `outside`, so one card can draw either. `as const` keeps the command as a
 * literal name instead of any string.
 */
const leaving = {
  title: 'Disconnessione',
  text: 'L’uscita dal tuo account non è ancora confermata.',
  button: 'Riprova',
  command: 'finishSignOut',
} as const;

const backToLogin: [AuthMode, string][] = [['login', 'Torna all’accesso']];

/** Sign-in, registration and recovery in one card. It keeps nothing but what stands in its fields. */
export function SignInScreen({ runtime }: { runtime: SessionRuntime }) {
  const auth = useAuth<SessionRuntime>();
  const { mode, command, changeMode, ...state } = useAuthScreenController(runtime, auth);
  const form = useRef<HTMLFormElement>(null);

  // Being signed in counts as busy too, so the form cannot be sent again while it is still on the
  // page.
  const busy = state.busy || auth.isLoadingAuth || auth.isAuthenticated;
  // Whoever went on to another form has read why the session ended.
  const isFirst = mode === 'login' || mode === 'newPassword';
  // Compared by identity, not by text: this one value is a request to sign in again and is shown
  // as a note, not as an error.
  const isAsked = isFirst && auth.authError === freshSignInAsked;
  // The controller's own error wins. The auth error is shown only on the two first forms, and
  // gives way to a message: after a code was sent, for example, an old session error would only
  // confuse.
  const error = state.error || (isFirst && !isAsked && !state.message && auth.authError?.message);
  const isNew = mode === 'signup' || mode === 'newPassword';
  const hasCode = mode === 'confirmSignup' || mode === 'confirmRecovery';
  const choosesFirst = mode === 'newPassword' && auth.choosesFirstPassword;
  const title = choosesFirst ? 'Scegli la password' : authScreenTitles[mode];
  const message =
    state.message ||
    (choosesFirst && 'Email confermata. Scegli la password con cui accederai.') ||
    (isAsked && freshSignInAsked.message);

  // Gives undefined before the form is mounted and null when the present mode does not draw that
  // field, so callers have to expect both.
  const field = (name: string) =>
    form.current?.elements.namedItem(name) as HTMLInputElement | null | undefined;
  /** What was said against a field's last value no longer holds. */
  const noteChange = (name: string) => field(name)?.dispatchEvent(new Event('input'));
  // Setting a value from code fires no input event. It is sent by hand, or a complaint set in
  // `submit` would stay on the emptied repetition and keep the browser from submitting the form.
  function clearSecrets() {
    for (const name of secretFields) {
      const input = field(name);
      if (input) input.value = '';
      noteChange(name);
    }
  }

  // The fields were disabled meanwhile, and the secret one has to be typed again.
  const focusSecret = useEffectEvent(() => {
    // The first field that the mode draws gets the focus: the code, else the password, else the
    // address, as in `recover`. Nothing moves unless the focus was lost.
    if (isFocusLost()) (field('code') ?? field('password') ?? field('email'))?.focus();
  });
  // A disabled field cannot take the focus, so the effect waits until `busy` ends. Having `busy`
  // among the dependencies also makes it run again when a second attempt fails with the same
  // sentence.
  useEffect(() => {
    if (state.error && !busy) focusSecret();
  }, [state.error, busy]);

  // Runs after the browser has checked the required fields, lengths and patterns, so only the
  // comparison of the two passwords is left to do here.
  function submit(event: FormEvent) {
    event.preventDefault();
    // Has to be read before `clearSecrets` empties the fields.
    const secret = field(hasCode ? 'code' : 'password')?.value ?? '';
    const confirmation = field('confirmation');
    // Modes without a repetition find no such field and go straight on.
    if (confirmation && confirmation.value !== secret) {
      confirmation.setCustomValidity('Le password devono coincidere.');
      // A custom message keeps a field invalid until it is set to an empty string. The next input
      // does that, whether it is typed here or passed on by `noteChange` from the password field.
      confirmation.addEventListener('input', () => confirmation.setCustomValidity(''), {
        once: true,
      });
      confirmation.reportValidity();
      return;
    }
    clearSecrets();
    // A code loses its blanks, so "123 456" is sent as "123456", while a password goes out exactly
    // as typed. For `newPassword` there is no address field and undefined is passed.
    void command(mode, field('email')?.value, hasCode ? secret.replace(/\s/g, '') : secret);
  }

  function sendNewCode() {
    // Checks the address alone. Validating the whole form would fail on the empty code, which is
    // the very thing being asked for.
    if (!field('email')?.reportValidity()) return;
    clearSecrets();
    // The code form serves two purposes: a registration has its letter sent again, a recovery is
    // simply asked for once more.
    void command(mode === 'confirmSignup' ? 'resend' : 'recover', field('email')?.value);
  }

  // This early return stands after the hooks, which React needs to be called in the same order on
  // each render.
  if (auth.isOAuthPending) {
    // The same pending flag covers both cases; the identity of the auth error tells an unconfirmed
    // sign-out from an open Google page.
    const wayOut = auth.authError === signOutUnconfirmed ? leaving : outside;
    return (
      <Card className="flex flex-col gap-4">
        {error && <ErrorBox>{error}</ErrorBox>}
        <section aria-label={wayOut.title} className="flex flex-col gap-4">
          <h2 className="text-xl font-bold">{wayOut.title}</h2>
          <output className="text-pretty text-muted">{wayOut.text}</output>
          <Button
            data-retry={wayOut === leaving || undefined}
            busy={state.busy}
            onClick={() => void command(wayOut.command)}
          >
            {wayOut.button}
          </Button>
        </section>
      </Card>
    );
  }

  // A session that could not be checked may still be there.
  const canCheckAgain =
    !state.error && !auth.isRecoveringPassword && auth.authError !== recoveryRefused;
  // Retry checks the session again, so it is offered for an error of the auth state and not for a
  // refused command, which has to be filled in and sent anew.
  const alert = error && (
    <ErrorBox onRetry={canCheckAgain ? () => void auth.checkAppState() : undefined}>
      {error}
    </ErrorBox>
  );

  return (
    <Card className="flex flex-col gap-4">
      {alert}
      <form ref={form} aria-label={title} onSubmit={submit} className="flex flex-col gap-4">
        <h2 className="text-xl font-bold">{title}</h2>
        {message && (
          <Note role="status" tone="sky">
            {message}
          </Note>
        )}
        <fieldset disabled={busy} className="flex min-w-0 flex-col gap-4">
          {mode !== 'newPassword' && (
            <Field
              label="Email"
              name="email"
              type="email"
              autoComplete="username"
              autoCapitalize="off"
              spellCheck={false}
              enterKeyHint={mode === 'recover' ? 'send' : 'next'}
              required
            />
          )}
          {(mode === 'login' || isNew) && (
            <Field
              key={isNew ? 'new' : 'current'}
              label={isNew ? 'Nuova password (almeno 12 caratteri)' : 'Password'}
              name="password"
              type="password"
              autoComplete={isNew ? 'new-password' : 'current-password'}
              minLength={isNew ? 12 : undefined}
              {...notTooLong}
              // Refused as different, the repetition may now be right.
              onInput={() => noteChange('confirmation')}
              required
            />
          )}
          {isNew && (
            <Field
              label="Ripeti la password"
              name="confirmation"
              type="password"
              autoComplete="new-password"
              minLength={12}
              {...notTooLong}
              required
            />
          )}
          {hasCode && (
            <>
              <Field
                label="Codice ricevuto via email"
                name="code"
                inputMode="numeric"
                autoComplete="one-time-code"
                // Whoever copies it from a letter takes blanks along.
                pattern="\s*([0-9]\s*){6,10}"
                title="Il codice ha da 6 a 10 cifre"
                hint="Il codice è monouso. Se è scaduto, richiedine uno nuovo."
                ref={state.message ? focus : undefined}
                required
              />
              <Button className="self-start" size="sm" onClick={sendNewCode}>
                Invia un nuovo codice
              </Button>
            </>
          )}
          <Button type="submit" variant="filled" busy={busy}>
            {busy
              ? 'Verifica in corso…'
              : choosesFirst
                ? 'Salva password ed entra'
                : mode === 'newPassword'
                  ? 'Salva password e torna all’accesso'
                  : title}
          </Button>
          {mode === 'login' && runtime.googleAvailable && (
            <Button
              variant="outline"
              onClick={() => {
                // The typed password is of no use to a sign-in at Google and must not wait in the
                // field meanwhile.
                clearSecrets();
                void command('google');
              }}
            >
              Continua con Google
            </Button>
          )}
          <div className="flex flex-wrap justify-center empty:hidden">
            {(links[mode] ?? backToLogin).map(([next, text]) => (
              <Button
                key={next}
                variant="plain"
                size="sm"
                onClick={() => {
                  // Empties the fields while the old form is still drawn. The address field stays
                  // mounted between modes that both have it, so its text is carried over.
                  clearSecrets();
                  changeMode(next);
                }}
              >
                {text}
              </Button>
            ))}
            {/* Without a password nobody comes back: a new account is not left before it has one. */}
            {mode === 'newPassword' && !choosesFirst && (
              <Button variant="plain" onClick={() => void auth.logout()}>
                Annulla e disconnetti
              </Button>
            )}
          </div>
        </fieldset>
      </form>
    </Card>
  );
}
