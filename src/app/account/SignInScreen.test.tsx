import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, it, vi } from 'vitest';
import type { SessionRuntime } from '#app/session/session.records.ts';
import { authState, signedOut } from '#core/identity/auth.fixtures.ts';
import { AuthContext, type AuthState } from '#core/identity/auth.ts';
import { SignInScreen } from './SignInScreen.tsx';

/**
 * `change` is laid over the signed-out state and `commands` over the fixture runtime. The runtime
 * is built once, so drawing again passes the same object and the card sees a change of auth state
 * alone.
 */
function open(change: Partial<AuthState> = {}, commands: Partial<SessionRuntime> = {}) {
  const untilIdle = async () => {};
  const runtime = { ...authState().sessionRuntime, untilIdle, ...commands } as SessionRuntime;
  // Every draw starts from `signedOut` again, so a later `become` does not add to an earlier one:
  // what was changed before is lost unless it is passed again.
  const draw = (next: Partial<AuthState>) => (
    <AuthContext value={authState({ ...signedOut, ...next })}>
      <SignInScreen runtime={runtime} />
    </AuthContext>
  );
  const { rerender } = render(draw(change));
  return { user: userEvent.setup(), become: (next: Partial<AuthState>) => rerender(draw(next)) };
}

/**
 * Typing appends to what a field already holds, and the fields are filled in the order of the
 * object's keys.
 */
const fill = async (user: ReturnType<typeof userEvent.setup>, fields: Record<string, string>) => {
  for (const [label, text] of Object.entries(fields)) {
    await user.type(screen.getByLabelText(label), text);
  }
};
const newPassword = 'Nuova password (almeno 12 caratteri)';

it('sends nothing while the two passwords differ', async () => {
  const register = vi.fn();
  const { user } = open({}, { register });
  await user.click(screen.getByText('Crea un account'));
  const fields = { Email: 'a@b.it', [newPassword]: 'abbastanza lunga' };
  await fill(user, { ...fields, 'Ripeti la password': 'abbastanza lunga!' });
  await user.click(screen.getByRole('button', { name: 'Crea account' }));
  const repeated = screen.getByLabelText<HTMLInputElement>('Ripeti la password');
  expect(repeated).toHaveAccessibleDescription('Le password devono coincidere.');
  expect(register).not.toHaveBeenCalled();
  // One more character turns the password into "abbastanza lunga!", equal to the repetition. The
  // repetition itself is not touched, so its complaint goes away only because the password field
  // passes the change on.
  await fill(user, { [newPassword]: '!' });
  expect(repeated).toBeValid();
  await user.click(screen.getByRole('button', { name: 'Crea account' }));
  expect(register).toHaveBeenCalledWith('a@b.it', 'abbastanza lunga!');
});

describe('a failure', () => {
  it.each([
    ['', 'Verifica le credenziali'],
    ['AUTH_PASSWORD_TRANSPORT', 'Accesso non riuscito. Riprova.'],
    ['AUTH_TOO_OFTEN', 'Riprova più tardi o scegli «Password dimenticata?»'],
  ])('of a sign-in keeps the address and no secret %s', async (code, sentence) => {
    // An empty code stands for a failure without a known reason, which must still end in a
    // readable sentence.
    const refusal = Object.assign(new Error(), { code });
    const { user } = open({}, { signInWithPassword: vi.fn().mockRejectedValue(refusal) });
    await fill(user, { Email: 'a@b.it', Password: 'sbagliata' });
    await user.click(screen.getByRole('button', { name: 'Accedi' }));
    expect(await screen.findByRole('alert')).toHaveTextContent(sentence);
    expect(screen.getByLabelText('Email')).toHaveValue('a@b.it');
    // The card empties the password before it sends the command, so the field is blank whatever
    // the answer is.
    expect(screen.getByLabelText('Password')).toHaveValue('');
  });

  it.each([
    ['Password dimenticata?', 'Recupera password', {}],
    ['Crea un account', 'Crea account', { [newPassword]: 'abbastanza lunga' }],
  ])(
    'for too many letters leads to the field for the code that has arrived: %s',
    async (way, button, secrets) => {
      const refusal = Object.assign(new Error(), { code: 'AUTH_TOO_OFTEN' });
      const refuse = vi.fn().mockRejectedValue(refusal);
      const { user } = open({}, { requestRecovery: refuse, register: refuse });
      await user.click(screen.getByText(way));
      await fill(user, { Email: 'a@b.it', ...secrets });
      // Recovery has no secrets, so this loop does nothing there; registration has one password,
      // which has to be repeated before the form may be sent.
      for (const secret of Object.values(secrets))
        await fill(user, { 'Ripeti la password': secret });
      await user.click(screen.getByRole('button', { name: button }));
      expect(await screen.findByRole('alert')).toHaveTextContent('Usa l’ultimo codice ricevuto');
      expect(screen.getByLabelText('Codice ricevuto via email')).toBeEnabled();
    },
  );

  it('says nothing once the session is another', async () => {
    // Holds the reject function of the pending sign-in once the command has been called, so that
    // the test decides when it fails.
    let fail = (_error: Error) => {};
    const signInWithPassword = () => new Promise<true>((_, reject) => (fail = reject));
    const { user, become } = open({}, { signInWithPassword });
    await fill(user, { Email: 'a@b.it', Password: 'sbagliata' });
    await user.click(screen.getByRole('button', { name: 'Accedi' }));
    // The session changes while the sign-in is still waiting, so the failure that follows belongs
    // to a session that is gone.
    become({ authGeneration: 2 });
    fail(new Error());
    // Gives handlers already waiting on the rejected promise a turn; without it the missing alert
    // would prove nothing.
    await Promise.resolve();
    expect(screen.queryByRole('alert')).toBeNull();
    expect(screen.getByRole('button', { name: 'Accedi' })).toBeEnabled();
  });

  it.each([
    ['AUTH_PASSWORD_UNCHANGED', 'deve essere diversa'],
    ['AUTH_PASSWORD_WEAK', 'requisiti di sicurezza'],
    ['', 'Operazione non riuscita'],
  ])('of a new password is explained by its code %s', async (code, sentence) => {
    const updateRecoveredPassword = vi.fn().mockRejectedValue(Object.assign(new Error(), { code }));
    // The account and the generation are given through the auth state and expected again as
    // arguments of the update, which ties the new password to the recovery it was typed for.
    const { user } = open(
      { isRecoveringPassword: true, recoveryAccountId: 'sara', authGeneration: 7 },
      { updateRecoveredPassword },
    );
    const secret = 'abbastanza lunga';
    await fill(user, { [newPassword]: secret, 'Ripeti la password': secret });
    await user.click(screen.getByRole('button', { name: 'Salva password e torna all’accesso' }));
    expect(await screen.findByRole('alert')).toHaveTextContent(sentence);
    expect(updateRecoveredPassword).toHaveBeenCalledWith(secret, 'sara', 7);
  });
});

it('offers Google only where it works, and the way back from it', async () => {
  const cancelGoogle = vi.fn().mockRejectedValue(new Error());
  const { user, become } = open({}, { cancelGoogle });
  expect(screen.queryByText('Continua con Google')).toBeNull();
  // A pending Google sign-in replaces the form, and a cancellation that fails must say so on that
  // card.
  become({ isOAuthPending: true });
  await user.click(screen.getByRole('button', { name: 'Annulla accesso Google' }));
  expect(await screen.findByRole('alert')).toHaveTextContent('Annullamento non riuscito. Riprova.');
});
