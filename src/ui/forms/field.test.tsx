/*
 * Tests the text fields together with the forms and buttons around them: cleaning of pasted text,
 * unfinished dates, the search limit, and forms that refuse to be sent. Small components hold the
 * state, since the fields are controlled. The later tests share the `onSend` mock, so those that
 * look at its calls clear it first.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { characterCount } from '#core/data/guards.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from './Field.tsx';
import { SearchField } from './SearchField.tsx';
import { TextArea } from './TextArea.tsx';

function Name() {
  const [name, setName] = useState('Sara');
  return <Field label="Nome" value={name} onChange={({ target }) => setName(target.value)} />;
}

it('drops the marks that a copied name brings, which would turn the direction of writing', async () => {
  render(<Name />);
  await userEvent.click(screen.getByLabelText('Nome'));
  // The tab becomes the space between the names, and the two invisible direction marks disappear.
  await userEvent.paste('\t\u202aConti\u202c');
  expect(screen.getByLabelText('Nome')).toHaveValue('Sara Conti');
});

function Day() {
  const [day, setDay] = useState('');
  return (
    <>
      <Field
        label="Giorno"
        type="date"
        value={day}
        onChange={({ target }) => setDay(target.value)}
      />
      <Button onClick={() => setDay('2026-01-31')}>Fine mese</Button>
      <Button onClick={() => setDay('')}>Svuota</Button>
    </>
  );
}

it('leaves an unfinished date in its field, and marks only what is empty', async () => {
  render(<Day />);
  const field = screen.getByLabelText<HTMLInputElement>('Giorno');
  // The spy stands in for the browser's own knowledge that only some parts of a date are filled
  // in, so the test can switch it on and off.
  const isUnfinished = vi.spyOn(field.validity, 'badInput', 'get').mockReturnValue(false);
  expect(field).toHaveAttribute('data-empty');
  await userEvent.click(screen.getByRole('button', { name: 'Fine mese' }));
  expect(field).toHaveValue('2026-01-31');
  expect(field).not.toHaveAttribute('data-empty');

  // On its way to 28/02 it is 31/02.
  isUnfinished.mockReturnValue(true);
  // A browser reports an unfinished date as an empty value, so `day` is now empty although the
  // field still shows parts.
  fireEvent.change(field, { target: { value: '' } });
  expect(field).not.toHaveAttribute('data-empty');
  // Without it Firefox drops the other parts.
  expect(field).toHaveAttribute('value', '2026-01-31');
  fireEvent.change(field, { target: { value: '2026-02-28' } });

  // Now the field is empty in earnest, with no parts left, and must be marked again.
  isUnfinished.mockReturnValue(false);
  await userEvent.click(screen.getByRole('button', { name: 'Svuota' }));
  expect(field).toHaveValue('');
  expect(field).toHaveAttribute('data-empty');

  // Its first parts change no value.
  isUnfinished.mockReturnValue(true);
  // With no change event to go by, the field has to look at its state when it is left.
  await userEvent.click(field);
  await userEvent.tab();
  expect(field).not.toHaveAttribute('data-empty');
});

function Search() {
  const [text, setText] = useState('');
  return <SearchField label="Cerca" value={text} onValueChange={setText} />;
}

it('stays in the search field when its cross clears it', async () => {
  render(<Search />);
  // The role is "searchbox" because no `results` are passed; with them it would be "combobox".
  const field = screen.getByRole('searchbox', { name: 'Cerca' });
  await userEvent.type(field, 'legno');
  await userEvent.click(screen.getByRole('button', { name: 'Cancella ricerca' }));
  expect(field).toHaveValue('');
  // The cross disappears with the text, so the focus would be lost if it were not moved.
  expect(field).toHaveFocus();
});

it('stays at the last search while the text is too long to look for', async () => {
  const onSearch = vi.fn();
  function Limited() {
    const [text, setText] = useState('');
    // Notes the call and then stores the text, so the field behaves as on a real page.
    const search = (next: string) => (onSearch(next), setText(next));
    return <SearchField label="Cerca" maxLength={5} value={text} onValueChange={search} />;
  }
  render(<Limited />);
  const field = screen.getByRole('searchbox', { name: 'Cerca' });
  await userEvent.click(field);
  // These 14 characters exceed the limit of 5, yet the field keeps them all; "legno" below has
  // exactly 5 and passes.
  await userEvent.paste('legno massello');
  expect(field).toHaveValue('legno massello');
  expect(field).toBeInvalid();
  expect(onSearch).not.toHaveBeenCalled();
  await userEvent.clear(field);
  await userEvent.paste('legno');
  // Only the last call is compared, because clearing the field is a change that fits and is
  // reported too.
  expect(onSearch.mock.lastCall).toEqual(['legno']);
});

/**
 * Prevents the default, so a form that is let through does not try to load a page.
 */
const onSend = vi.fn((event: { preventDefault(): void }) => event.preventDefault());

/**
 * The button stands outside the form and belongs to it by id, so blocking must work without a
 * common parent. `fault` shows only once a name is written, which leaves the form without that
 * fault at first.
 */
function Letter({ countOf, fault }: { countOf?: (text: string) => number; fault?: string }) {
  const [text, setText] = useState('');
  const [name, setName] = useState('');
  return (
    <>
      <form id="letter" onSubmit={onSend}>
        <Field
          label="Nome"
          fault={name ? fault : undefined}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <TextArea
          label="Testo"
          maxLength={10}
          countOf={countOf}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </form>
      <Button type="submit" form="letter">
        Invia
      </Button>
    </>
  );
}

async function write(field: string, text: string) {
  await userEvent.click(screen.getByLabelText(field));
  await userEvent.paste(text);
}
/**
 * A function, so that each use finds the button as it is at that moment.
 */
const sendButton = () => screen.getByRole('button', { name: 'Invia' });

it('takes the whole of a text that is too long, says by how much, and sends nothing', async () => {
  onSend.mockClear();
  render(<Letter />);
  const text = screen.getByLabelText('Testo');
  // "Dodici segni" has 12 characters against a limit of 10, hence the 2 too many below.
  await write('Testo', 'Dodici segni');
  expect(text).toHaveValue('Dodici segni');
  expect(text).toBeInvalid();
  expect(text).toHaveAccessibleDescription('Scrivi al massimo 10 caratteri.');
  expect(screen.getByText('2 di troppo')).toBeVisible();
  expect(sendButton()).toHaveAttribute('aria-disabled', 'true');

  // Enter in a field of one line sends the form without the button, so this way must be barred as
  // well.
  await userEvent.type(screen.getByLabelText('Nome'), 'Sara{Enter}');
  expect(text).toHaveFocus();
  // Takes the focus away first; otherwise the next check would pass even if the button did
  // nothing.
  await userEvent.click(screen.getByLabelText('Nome'));
  await userEvent.click(sendButton());
  expect(text).toHaveFocus();
  expect(onSend).not.toHaveBeenCalled();

  // Read out once, however much is typed: only the number changes.
  const said = document.getElementById(text.getAttribute('aria-describedby')!)!;
  const changes = new MutationObserver(() => {});
  changes.observe(said, { subtree: true, childList: true, characterData: true });
  // Leaves 11 characters, one too many.
  await userEvent.type(text, '{Backspace}');
  expect(screen.getByText('1 di troppo')).toBeVisible();
  expect(changes.takeRecords()).toEqual([]);

  // White space at the end is not sent, so it does not count.
  await userEvent.type(text, '{Backspace} {Enter}');
  expect(text).toBeValid();
  expect(sendButton()).not.toHaveAttribute('aria-disabled');
  await userEvent.click(sendButton());
  expect(onSend).toHaveBeenCalledOnce();
});

it('counts as the backend does where that counts as people do', async () => {
  render(<Letter countOf={characterCount} />);
  // Each of these takes two UTF-16 units, so ten make 20 units but 10 characters, just within the
  // limit.
  await write('Testo', '😀'.repeat(10));
  expect(screen.getByLabelText('Testo')).toBeValid();
});

it('leads to a field that is known to be wrong, with a button that can be pressed', async () => {
  onSend.mockClear();
  render(<Letter fault="Scrivi un numero" />);
  await write('Nome', 'dieci');
  expect(screen.getByLabelText('Nome')).toHaveAccessibleDescription('Scrivi un numero');
  // Unlike text that is too long, this fault leaves the button on, and pressing it leads to the
  // field.
  expect(sendButton()).not.toHaveAttribute('aria-disabled');
  await userEvent.click(sendButton());
  expect(screen.getByLabelText('Nome')).toHaveFocus();
  expect(onSend).not.toHaveBeenCalled();
});
