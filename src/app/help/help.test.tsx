/*
 * Checks the help search twice over: directly, by the ids that a query and topic give, and through
 * the drawn page. The direct cases run against the real questions, so rewording an entry or
 * dropping one of its search words can fail them.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { expect, it } from 'vitest';
import HelpPage from './HelpPage.tsx';
import { searchHelpQuestions } from './help.ts';
import { helpQuestions } from './questions.ts';

const ids = (query: string, topic?: string) =>
  searchHelpQuestions(query, topic).map(({ id }) => id);

// Exact lists, in the order of helpQuestions. They cover missing accents, capitals, words in
// another order, a word that no entry holds beside one that does, and a blank query, which leaves
// the topic alone to choose.
it.each([
  ['e normale', 'all', ['context']],
  ['SCURO tema', 'all', ['theme']],
  ['spotify nessuno', 'all', []],
  ['  ', 'work', ['opportunities', 'apply', 'publish', 'cv', 'payment', 'interest', 'progress']],
  ['spotify', 'work', []],
])('"%s" in %s finds %j', (query, topic, found) => {
  expect(ids(query, topic)).toEqual(found);
});

// Here the entry need only be among the results: "cambiare nome" also finds 'context', whose
// answer holds both words. In "come posso cancellarmi dall'app?" the fillers drop out, and
// "cancellarmi" and "app" are both in the words of 'erasure'.
it.each([
  ['password', 'password'],
  ['ho dimenticato la password', 'password'],
  ['eliminare account', 'erasure'],
  ['eliminare l’account', 'erasure'],
  ["come posso cancellarmi dall'app?", 'erasure'],
  ['voglio cancellare il mio profilo', 'erasure'],
  ['bloccare', 'block'],
  ['bloccare qualcuno', 'block'],
  ['sbloccare una persona', 'block'],
  ['cambiare email', 'email'],
  ['cambiare nome', 'identity'],
  ['foto profilo', 'identity'],
  ['come mi candido?', 'apply'],
  ['pubblicare annuncio', 'publish'],
  ['creare azienda', 'company'],
  ['curriculum', 'cv'],
  ['chi ha visto il mio profilo', 'visitors'],
  ['scrivere messaggio', 'message'],
  ['aggiungere amici', 'connect'],
  ['eliminare post', 'post'],
  ['storie', 'story'],
  ['pagamento', 'payment'],
  ['profilo privato', 'visibility'],
  ['scaricare i miei dati', 'rights'],
  ['disattivare notifiche', 'notifications'],
  ['non mi arrivano le notifiche', 'notifications'],
  ['segnalare', 'report'],
  ['quanto costa', 'premium'],
  ['modalità scura', 'theme'],
  ['assistenza', 'problem'],
])('somebody new looks for "%s" and finds the answer', (query, id) => {
  expect(ids(query)).toContain(id);
});

it('takes an unknown topic for all of them', () => {
  expect(ids('', 'other')).toHaveLength(helpQuestions.length);
});

it('counts the answers, and leads back from an empty search to all of them', async () => {
  const person = userEvent.setup();
  render(<HelpPage />, { wrapper: MemoryRouter });
  expect(screen.getByText(`${helpQuestions.length} risposte trovate`)).toBeVisible();
  await person.click(screen.getByRole('button', { name: 'Privacy e dati' }));
  // Topic and text are both set, so the button must reset both: clearing the text alone would
  // leave the 4 privacy answers.
  await person.type(screen.getByRole('searchbox', { name: 'Cerca un argomento' }), 'diritti xyz');
  expect(screen.getByText('Nessuna risposta trovata')).toBeVisible();
  await person.click(screen.getByRole('button', { name: 'Mostra tutti gli argomenti' }));
  expect(screen.getByText(`${helpQuestions.length} risposte trovate`)).toBeVisible();
});
