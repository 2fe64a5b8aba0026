import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { expect, it } from 'vitest';
import HelpPage from './HelpPage.tsx';
import { helpQuestions, searchHelpQuestions } from './help.ts';

const ids = (query: string, topic?: string) =>
  searchHelpQuestions(query, topic).map(({ id }) => id);

it.each([
  ['e normale', 'all', ['context']],
  ['SCURO tema', 'all', ['theme']],
  ['spotify nessuno', 'all', []],
  ['  ', 'work', ['opportunities', 'interest', 'progress']],
  ['spotify', 'work', []],
])('"%s" in %s finds %j', (query, topic, found) => {
  expect(ids(query, topic)).toEqual(found);
});

it('takes an unknown topic for all of them', () => {
  expect(ids('', 'other')).toHaveLength(helpQuestions.length);
});

it('counts the answers, and leads back from an empty search to all of them', async () => {
  const person = userEvent.setup();
  render(<HelpPage />, { wrapper: MemoryRouter });
  expect(screen.getByText('15 risposte trovate')).toBeVisible();
  await person.click(screen.getByRole('button', { name: 'Privacy e dati' }));
  await person.type(screen.getByRole('searchbox', { name: 'Cerca un argomento' }), 'diritti xyz');
  expect(screen.getByText('Nessuna risposta trovata')).toBeVisible();
  await person.click(screen.getByRole('button', { name: 'Mostra tutti gli argomenti' }));
  expect(screen.getByText('15 risposte trovate')).toBeVisible();
});
