/*
 * Checks where the keyboard goes on when the focused element disappears, and who owns the focus
 * after a press that gave none. keepFocusInPlace runs around each test: it remembers the place of
 * what was focused last, and its observer looks for an heir once that element is gone. Whether the
 * heir gets the focus depends on the last press, by key or by pointer.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { focusOwner, isFocusLost, keepFocusInPlace } from './focus.ts';

let stop = () => {};
beforeEach(() => void (stop = keepFocusInPlace()));
afterEach(() => stop());

/**
 * Rows vanish when pressed, and the last button gives way to a link. All stand inside `main`,
 * because placeOf finds no heir outside a main or a dialog.
 */
function Requests() {
  const [rows, setRows] = useState(['Anna', 'Bruno', 'Carla']);
  const [isAsking, setAsking] = useState(false);
  return (
    <main>
      <ul>
        {rows.map((name) => (
          <li key={name}>
            <button type="button" onClick={() => setRows(rows.filter((row) => row !== name))}>
              {name}
            </button>
          </li>
        ))}
      </ul>
      <p>
        {isAsking ? (
          <a href="#sure">Sicuro?</a>
        ) : (
          <button type="button" onClick={() => setAsking(true)}>
            Svuota
          </button>
        )}
      </p>
    </main>
  );
}

const press = async (name: string) => {
  // The focus comes first, since the place is remembered on focusin, before the press removes the
  // element.
  act(() => screen.getByRole('button', { name }).focus());
  await userEvent.keyboard('{Enter}');
  return document.activeElement;
};

it('goes on from what took the place of a removed row or button', async () => {
  render(<Requests />);
  // Bruno's row stood at index 1 of the list, where Carla's stands now. The heir is the row
  // itself, not the button in it.
  expect(await press('Bruno')).toHaveProperty('textContent', 'Carla');
  // Whoever knows a better place may still move it there, until the person goes on.
  expect(isFocusLost()).toBe(true);
  // Any key ends the stopgap, and the focus then counts as settled where it is.
  await userEvent.keyboard('{Shift}');
  expect(isFocusLost()).toBe(false);
  // Carla was at index 1 and one row is left, so the index is cut to 0, which is Anna.
  expect(await press('Carla')).toHaveProperty('textContent', 'Anna');
  // With no row left there is no heir, and the list around them takes the focus.
  expect(await press('Anna')).toBe(screen.getByRole('list'));
  expect(await press('Svuota')).toBe(screen.getByRole('link', { name: 'Sicuro?' }));
});

it('goes on for a screen reader, which presses without a key', () => {
  render(<Requests />);
  const button = screen.getByRole('button', { name: 'Bruno' });
  act(() => button.focus());
  // No key and no pointerdown come before this click, so it does not count as a pointer's. The
  // wait is needed because the observer reports after the change.
  act(() => button.click());
  return waitFor(() => expect(document.activeElement).toHaveProperty('textContent', 'Carla'));
});

it('goes on after a question that a mouse answered, though the row goes only later', async () => {
  render(
    <>
      <Requests />
      <div role="alertdialog">
        <button type="button">Rimuovi</button>
      </div>
    </>,
  );
  // A pointerdown inside an alertdialog does not count as one by pointer. Otherwise the row's
  // later removal would leave the focus nowhere.
  await userEvent.click(screen.getByRole('button', { name: 'Rimuovi' }));
  const opener = screen.getByRole('button', { name: 'Bruno' });
  act(() => opener.focus());
  act(() => opener.click());
  await waitFor(() => expect(document.activeElement).toHaveProperty('textContent', 'Carla'));
});

it('leaves a finger or a mouse alone', async () => {
  render(<Requests />);
  // This pointerdown lies outside any menu or question, so the heir is found but gets no focus.
  await userEvent.click(screen.getByRole('button', { name: 'Bruno' }));
  expect(document.activeElement).toBe(document.body);
});

it('counts a pressed button as the owner of the focus, also where it got none, until the person goes on', async () => {
  // Preventing the default of mousedown keeps the focus from the button, as in the browsers that
  // give a pressed button none.
  render(
    <main>
      <p>Testo</p>
      <section>
        <button type="button" onMouseDown={(event) => event.preventDefault()}>
          Invita
        </button>
      </section>
      <input aria-label="Nome" />
    </main>,
  );
  const button = screen.getByRole('button', { name: 'Invita' });
  await userEvent.click(button);
  expect([document.activeElement, focusOwner()]).toEqual([document.body, button]);
  // A hidden button cannot take the focus, so it is no owner; it is still remembered and would
  // count again once shown.
  button.parentElement!.hidden = true;
  expect(focusOwner()).toBe(document.body);
  button.parentElement!.hidden = false;

  // A pointerdown anywhere else forgets the button.
  await userEvent.click(screen.getByText('Testo'));
  expect(focusOwner()).toBe(document.body);
  await userEvent.click(button);
  await userEvent.tab();
  // Tab moved the focus and so forgot the button; after the blur nothing brings it back as owner.
  act(() => (document.activeElement as HTMLElement).blur());
  expect(focusOwner()).toBe(document.body);
  await userEvent.click(screen.getByLabelText('Nome'));
  await userEvent.click(button);
  // The field kept the focus and does not contain the button, so the field stays the owner. The
  // button counts only when the focus lies on something around it.
  expect(focusOwner()).toBe(screen.getByLabelText('Nome'));
});
