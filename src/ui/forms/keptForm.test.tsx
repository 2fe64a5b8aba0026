/*
 * Tests a form whose typed text outlives re-reads, errors, a change of owner and the end of the
 * application. `Page` joins the three parts: `useOpenForm` knows whether the form is open,
 * `useResource` reads and sends the card, and `useKeptForm` holds the text. The tests change what
 * `read` and `send` answer, trigger a re-read through `hint`, and then look at the field or at
 * what was sent.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { StrictMode } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { forgetKeptForms, keptForms } from '#core/data/keptForms.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { Field } from './Field.tsx';
import { KeptForm } from './KeptForm.tsx';
import { useKeptForm, useOpenForm } from './useKeptForm.ts';

interface Card {
  name: string;
  town: string;
}

const read = vi.fn<() => Promise<Card>>();
const send = vi.fn<(card: Card) => Promise<void>>();
/**
 * Filled in when `Page` subscribes, so a test can call it only after rendering.
 */
let hint: () => void;

function Page({ owner = 'sara' }) {
  const editor = useOpenForm(owner);
  const card = useResource({
    key: owner,
    read,
    send,
    hints(onHint) {
      hint = onHint;
      return null;
    },
    // Only a save that succeeded closes the form; after a refused one it stays open with its text.
    onSettled: ({ end }) => end === 'done' && editor.close(),
  });
  // Called before the early returns, as hooks must be, so it needs blank values until the card is
  // there.
  const form = useKeptForm(editor.key, card.value ?? { name: '', town: '' });
  if (!card.value) return <p>{card.status}</p>;
  if (!editor.isOpen) return <button onClick={editor.open}>Modifica</button>;
  return (
    <KeptForm form={form} busy={card.isBusy} locked={card.isLocked} onSubmit={card.give}>
      <Field label="Nome" {...form.field('name')} />
      <Field label="Città" {...form.field('town')} />
      <button type="submit">Salva</button>
      <button type="button" onClick={() => editor.leave()}>
        Annulla
      </button>
    </KeptForm>
  );
}

const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));
/**
 * Inside `act`, so the renders that follow the new answer are done before the test goes on.
 */
const reread = () => act(async () => hint());
const name = () => screen.getByLabelText('Nome');

async function startTyping() {
  // StrictMode runs effects twice on mounting, which shows whether text survives a clean-up in
  // between.
  const page = render(<Page />, { wrapper: StrictMode });
  await press('Modifica');
  await userEvent.type(name(), ' Neri');
  return page;
}

// `mockReset` also drops answers queued with `Once` that a test did not use up.
beforeEach(() => {
  read.mockReset().mockResolvedValue({ name: 'Sara', town: 'Roma' });
  send.mockReset().mockResolvedValue();
});

it('keeps text through re-reads, an error view and a refused save, until it is saved', async () => {
  await startTyping();
  read.mockRejectedValueOnce(createBackendError(503));
  await reread();
  expect(name()).toHaveFocus();
  await press('Salva');
  // After the failed re-read the form still shows and keeps the focus, but it does not send.
  expect(send).not.toHaveBeenCalled();

  read.mockRejectedValueOnce(createBackendError(403));
  await reread();
  // This error takes the form off the page, so its text has to be kept outside the component.
  await screen.findByText('error');
  read.mockResolvedValue({ name: 'Sara', town: 'Bari' });
  await reread();
  send.mockRejectedValueOnce(createBackendError(400));
  await press('Salva');
  // The first save is refused and the second goes through. It sends the typed name with the new
  // town, as the untouched field follows the re-read.
  await press('Salva');
  expect(send.mock.lastCall![0]).toEqual({ name: 'Sara Neri', town: 'Bari' });
  await press('Modifica');
  // `read` still answers "Sara", so the field shows that nothing typed was left behind after the
  // save.
  expect(name()).toHaveValue('Sara');
});

it.each([
  ['Mantieni le mie modifiche', 'Sara Neri'],
  ['Usa i dati aggiornati', 'Sara Blu'],
])('overwrites no change made elsewhere before "%s"', async (choice, sent) => {
  await startTyping();
  // The same field was changed on both sides, so the person has to choose before anything is sent.
  read.mockResolvedValue({ name: 'Sara Blu', town: 'Roma' });
  await reread();
  await press('Salva');
  expect(send).not.toHaveBeenCalled();
  await press(choice);
  await press('Salva');
  expect(send.mock.lastCall![0].name).toBe(sent);
});

it('takes the own text, which comes back trimmed, for nobody else’s change', async () => {
  await startTyping();
  await userEvent.type(name(), ' ');
  // The field holds "Sara Neri " with a space at its end. The answer differs only by that space,
  // so there is no conflict, and the space stays for the "Blu" that follows.
  read.mockResolvedValue({ name: 'Sara Neri', town: 'Roma' });
  await reread();
  await userEvent.type(name(), 'Blu');
  await press('Salva');
  expect(send.mock.lastCall?.[0].name).toBe('Sara Neri Blu');
});

it('has nothing unsaved once the same was saved elsewhere', async () => {
  await startTyping();
  await userEvent.type(name(), ' ');
  read.mockResolvedValue({ name: 'Sara Neri', town: 'Roma' });
  await reread();
  // The text equals what was read apart from the space, so leaving closes the form at once.
  await press('Annulla');
  expect(await screen.findByRole('button', { name: 'Modifica' })).toBeVisible();
});

it('shows typed text to no other owner, and to nobody after the session', async () => {
  const { rerender } = await startTyping();
  rerender(<Page owner="marco" />);
  await screen.findByRole('button', { name: 'Modifica' });
  rerender(<Page />);
  // Back at the first owner the form is open without a press, with its text.
  await waitFor(() => expect(name()).toHaveValue('Sara Neri'));
  act(forgetKeptForms);
  await press('Modifica');
  expect(name()).toHaveValue('Sara');
});

it('comes back when the application was ended, and says that it may have arrived', async () => {
  // A promise that never settles keeps the save on its way until the page is gone.
  send.mockReturnValue(new Promise(() => {}));
  const page = await startTyping();
  await press('Salva');
  // Taken before the unmount, as what would have been stored when the application ended;
  // forgetting the forms then leaves memory as after a fresh start.
  const kept = keptForms.entries();
  page.unmount();
  act(forgetKeptForms);

  send.mockReset().mockResolvedValue();
  render(<Page />, { wrapper: StrictMode });
  await press('Modifica');
  // Restored after the form was opened, so the kept text must also reach a form already on the
  // page.
  act(() => keptForms.restore(kept));
  expect(name()).toHaveValue('Sara Neri');
  expect(screen.getByText(/^Lo stavi inviando/)).toBeVisible();
  await press('Salva');
  await screen.findByRole('button', { name: 'Modifica' });
  // Neither the text nor the mark of the earlier sending remains after the save.
  expect(keptForms.entries()).toEqual([]);
});
