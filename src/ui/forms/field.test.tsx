import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { Field } from './Field.tsx';
import { SearchField } from './SearchField.tsx';

function Name() {
  const [name, setName] = useState('Sara');
  return <Field label="Nome" value={name} onChange={({ target }) => setName(target.value)} />;
}

it('drops the marks that a copied name brings, which would turn the direction of writing', async () => {
  render(<Name />);
  await userEvent.click(screen.getByLabelText('Nome'));
  await userEvent.paste('\t\u202aConti\u202c');
  expect(screen.getByLabelText('Nome')).toHaveValue('Sara Conti');
});

function Search() {
  const [text, setText] = useState('');
  return <SearchField label="Cerca" value={text} onValueChange={setText} />;
}

it('stays in the search field when its cross clears it', async () => {
  render(<Search />);
  const field = screen.getByRole('searchbox', { name: 'Cerca' });
  await userEvent.type(field, 'legno');
  await userEvent.click(screen.getByRole('button', { name: 'Cancella ricerca' }));
  expect(field).toHaveValue('');
  expect(field).toHaveFocus();
});
