import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { AgreementCreateForm } from './AgreementCreateForm.tsx';
import type { AgreementCandidate } from './agreement.records.ts';

it('offers an hour that the announcement has named since, and takes it back', () => {
  const author = { author_context_type: 'company', author_context_id: 'c1' } as const;
  const job = {
    ...author,
    date: '2027-01-10',
    time_start: '08:00',
    time_end: null,
    location: 'Asti',
  };
  const candidate = {
    id: 'a1',
    revision: 2,
    worker: { context_type: 'worker', name: 'Sara' },
    job,
  };
  render(
    <AgreementCreateForm
      candidate={{ ...candidate, changed_job: { ...job, time_end: '12:00' } } as AgreementCandidate}
      visible
      disabled={false}
      onClose={vi.fn()}
      onCreate={vi.fn()}
    />,
  );
  const end = screen.getByLabelText('Orario di fine (facoltativo)');
  fireEvent.click(screen.getByRole('button', { name: 'Proponi orario nuovo' }));
  expect(end).toHaveValue('12:00');
  fireEvent.click(screen.getByRole('button', { name: 'Torna a quanto accettato' }));
  expect(end).toHaveValue('');
});
