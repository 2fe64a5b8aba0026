/*
 * Checks how the form swaps between the terms a worker accepted and those announced since, and
 * what that does to the amount. Each test opens a candidate whose announcement has changed,
 * presses the button that proposes the new terms, then the one that leads back.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { AgreementCreateForm } from './AgreementCreateForm.tsx';
import type { AgreementCandidate } from './agreement.records.ts';

const author = { author_context_type: 'company', author_context_id: 'c1' } as const;
const job = {
  ...author,
  date: '2027-01-10',
  time_start: '08:00',
  time_end: null,
  location: 'Asti',
};

/**
 * The accepted terms become the candidate's job, and the change laid over them becomes
 * changed_job. returnToAccepted renders the same candidate without changed_job, as when the
 * announcement is put back.
 */
function open(accepted: object, change: object) {
  const worker = { context_type: 'worker', name: 'Sara' };
  const candidate = { id: 'a1', revision: 2, worker, job: { ...job, ...accepted } };
  const form = (changed_job?: object) => (
    <AgreementCreateForm
      candidate={{ ...candidate, changed_job } as AgreementCandidate}
      visible
      disabled={false}
      onClose={vi.fn()}
      onCreate={vi.fn()}
    />
  );
  const { rerender } = render(form({ ...candidate.job, ...change }));
  return { returnToAccepted: () => rerender(form()) };
}
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

it('offers an hour that the announcement has named since, and takes it back', () => {
  open({}, { time_end: '12:00' });
  const end = screen.getByLabelText('Orario di fine (facoltativo)');
  press('Proponi orario nuovo');
  expect(end).toHaveValue('12:00');
  press('Torna a quanto accettato');
  expect(end).toHaveValue('');
});

// 300 for the three days from 10 to 12 January is 100 a day, so the eleven days to the 20th make
// 1100. The typed 300 is below that minimum and is left alone on the way back, where it is enough
// again.
it('asks no less for each of the new days where the pay is a total sum', () => {
  const paid = { compensation_period: 'total', compensation_min: 300, compensation_max: 300 };
  open({ ...paid, date_end: '2027-01-12' }, { date_end: '2027-01-20' });
  const amount = screen.getByLabelText(/^Importo per l’unità/);
  press('Proponi ultimo giorno nuovo');
  expect(amount).toHaveValue('1100');
  expect(screen.getByText('Importo dell’annuncio: €1.100 totali.')).toBeVisible();
  fireEvent.change(amount, { target: { value: '300' } });
  expect(screen.getByText(/^Meno del minimo dell’annuncio, 1\.100,00/)).toBeVisible();
  press('Torna a quanto accettato');
  expect(amount).toHaveValue('300');
});

// The flash scope matters: there the pay follows the days in the form, so it can still be led back
// after changed_job is gone.
it('leads back from new days that the announcement has left again', () => {
  const paid = { compensation_period: 'total', compensation_min: 300, compensation_max: 300 };
  const accepted = { ...paid, opportunity_scope: 'flash', date_end: '2027-01-12' };
  const { returnToAccepted } = open(accepted, { date: '2027-01-18', date_end: '2027-01-28' });
  press('Proponi giorno nuovo');
  returnToAccepted();
  press('Torna a quanto accettato');
  expect(screen.getByLabelText(/^Data di inizio/)).toHaveValue('2027-01-10');
  expect(screen.getByText(/^Ultimo giorno: 12 /)).toBeVisible();
  expect(screen.getByLabelText(/^Importo per l’unità/)).toHaveValue('300');
  expect(screen.queryByRole('button', { name: 'Torna a quanto accettato' })).toBeNull();
});
