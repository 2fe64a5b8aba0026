/*
 * Tests the screens around the erasure of an account: the gate that stands before the application,
 * the panel that asks for a typed word, and the notice with a sign-out button. A fake service with
 * a fixed snapshot stands behind the gate and the panel. Since that snapshot never changes by
 * itself, the gate's tests move on by clicks or by rendering again with other props.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, it, vi } from 'vitest';
import type {
  AccountErasureSession,
  AccountErasureSnapshot,
} from '#backend/erasure/erasureSession.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { AccountErasurePanel } from './AccountErasurePanel.tsx';
import { AccountErasureResumeGate } from './AccountErasureResumeGate.tsx';
import { WebAppOnlyNotice } from './WebAppOnlyNotice.tsx';

/**
 * Builds the fake service. The given fields replace those of an idle snapshot, and the commands
 * are spies that resolve without changing it, so a click shows only which command was called and
 * with what.
 */
function erasure(change: Partial<AccountErasureSnapshot> = {}) {
  const idle: AccountErasureSnapshot = {
    initialized: true,
    busy: false,
    pending: false,
    stage: null,
    mode: null,
    error: null,
    preview: null,
  };
  const operation = () => vi.fn(async () => {});
  return {
    initialize: operation(),
    noteSignIn: vi.fn(),
    // Nobody is ever notified: the state is settled when the fake is made.
    subscribe: () => () => {},
    snapshot: () => ({ ...idle, ...change }),
    // The same id as the account below, so the pending erasure belongs to the person who is signed
    // in.
    pendingAccountId: () => (change.pending ? 'sara' : null),
    prepare: operation(),
    confirm: operation(),
    resume: operation(),
    status: operation(),
    cancel: operation(),
    recover: operation(),
    finish: operation(),
  } satisfies AccountErasureSession;
}

const sara: AccountRecord = { id: 'sara' };

describe('the gate before the application', () => {
  // Renders the gate for a signed-in account with nothing else going on; a test names only the
  // props that differ.
  function open(
    service: AccountErasureSession,
    change: Partial<Parameters<typeof AccountErasureResumeGate>[0]> = {},
  ) {
    const props = {
      service,
      account: sara,
      signIn: null,
      checking: false,
      recovery: false,
      login: <p>Accesso</p>,
      onLogin: async () => true,
      onFinished: vi.fn(),
      children: <p>Applicazione</p>,
      ...change,
    };
    const { rerender } = render(<AccountErasureResumeGate {...props} />);
    return {
      ...props,
      // Merges into the props given to open, not into those of the last call: after become({
      // account: null }), a call that doesn't name the account brings the first one back.
      become: (next: object) => rerender(<AccountErasureResumeGate {...props} {...next} />),
    };
  }
  const frozen = { pending: true, stage: 'frozen' } as const;

  // Each row gives the name, the changes to the snapshot, the changes to the props and the text
  // that must appear.
  it.each<[string, Partial<AccountErasureSnapshot>, object, string]>([
    ['nothing is pending', {}, {}, 'Applicazione'],
    ['a password is recovered', frozen, { recovery: true }, 'Accesso'],
    ['the session is checked', {}, { checking: true }, 'Riprendo la sessione…'],
    ['the journal is not read yet', { initialized: false }, {}, 'Riprendo la sessione…'],
    ['an erasure goes on', frozen, {}, 'Rimozione dei file personali'],
    ['it goes on and nobody is signed in', frozen, { account: null }, 'Verifica stato'],
  ])('while %s', async (_name, snapshot, change, shown) => {
    open(erasure(snapshot), change);
    expect(await screen.findByText(shown)).toBeInTheDocument();
  });

  it('lets a device take over an erasure that it does not know', async () => {
    const service = erasure();
    // Only the account's record tells of the erasure here; the service's own snapshot has nothing
    // pending. The job id in the record is what recover must receive.
    const account = { ...sara, account_erasure_pending: true, account_erasure_job_id: 'job' };
    open(service, { account });
    await userEvent.click(await screen.findByRole('button', { name: /Recupera il controllo/ }));
    expect(service.recover).toHaveBeenCalledWith('sara', 'job');
    expect(screen.getAllByRole('button')).toHaveLength(1);
  });

  it('offers no command over the reset that an administrator has begun', async () => {
    open(erasure(), {
      account: { ...sara, account_erasure_pending: true, account_reset_pending: true },
    });
    // The texts are compared as a whole list, so an additional command or another order fails too.
    const names = (await screen.findAllByRole('button')).map(({ textContent }) => textContent);
    expect(names).toEqual(['Verifica stato', 'Esci']);
  });

  it.each([
    ['quiesced', true],
    ['frozen', false],
  ] as const)('at "%s" it can be called off: %s', async (stage, may) => {
    open(erasure({ pending: true, stage }));
    await screen.findByText('Continua cancellazione');
    // The query gives null for a missing button, so the comparison turns its presence into the
    // boolean of the row.
    expect(screen.queryByText('Annulla prima della rimozione') !== null).toBe(may);
  });

  it('tells of a refusal until somebody signs in anew', () => {
    const service = erasure();
    const receipt = () => ({ isCurrent: () => true, isInteractive: () => true });
    const signIn = receipt();
    const { become } = open(service, { signIn });
    // Calls made for the first render don't count; from here on only those caused by a change of
    // props do.
    service.noteSignIn.mockClear();
    // The check that a refused call causes on a phone.
    become({ signIn, account: null, checking: true });
    // The account is back with the very same receipt object, so this is not a new sign-in.
    become({ signIn });
    expect(service.noteSignIn).not.toHaveBeenCalled();
    // A second receipt behaves alike but is another object, and that alone makes it a new sign-in.
    become({ signIn: receipt() });
    expect(service.noteSignIn).toHaveBeenCalledOnce();
  });

  it('signs out for a new sign-in, and comes back to the erasure after it', async () => {
    const error = { status: 401, code: 'ERASURE_OPERATION_UNCONFIRMED' };
    const { become } = open(erasure({ ...frozen, error }));
    await userEvent.click(await screen.findByRole('button', { name: 'Ripeti l’accesso' }));
    // In the table above a missing account shows "Verifica stato" during a frozen erasure. After
    // the click on "Ripeti l’accesso" the same props must show the login instead.
    become({ account: null });
    expect(screen.getByText('Accesso')).toBeInTheDocument();
    become({ account: sara });
    expect(screen.getByText('Rimozione dei file personali')).toBeInTheDocument();
  });
});

it('erases only for the exact word', async () => {
  const service = erasure({ preview: { ok: true, blocked: false, workers: 1, plan_id: 'plan' } });
  render(<AccountErasurePanel service={service} accountId="sara" onLogin={() => {}} />);
  const confirm = screen.getByRole('button', { name: /Elimina definitivamente account/ });
  const word = screen.getByLabelText('Scrivi ELIMINA');
  // The second word is right but for its trailing space, and it must come last: the next step
  // removes that space and so leaves exactly "ELIMINA".
  for (const typed of ['elimina', 'ELIMINA ']) {
    await userEvent.clear(word);
    await userEvent.type(word, typed);
    expect(confirm).toBeDisabled();
  }
  await userEvent.type(word, '{Backspace}');
  await userEvent.click(confirm);
  // The plan id comes from the preview, so what is confirmed is the plan that was shown.
  expect(service.confirm).toHaveBeenCalledWith('sara', 'plan');
});

it('says that a sign-out was not confirmed', async () => {
  // The sign-out resolves with false rather than throwing. The notice must show that as an alert
  // and leave the button enabled for another try.
  const onLogout = vi.fn(async () => false);
  render(<WebAppOnlyNotice onLogout={onLogout} />);
  await userEvent.click(screen.getByRole('button', { name: 'Esci' }));
  expect(await screen.findByRole('alert')).toHaveTextContent('Uscita non riuscita. Riprova.');
  expect(screen.getByRole('button', { name: 'Esci' })).toBeEnabled();
});
