/*
 * Renders the job cards and the detail sheet from one fixture and checks what a reader sees and
 * can press. Most cases change a few members of the fixture and look for text that must appear or
 * must stay away. The others follow clicks to the callbacks they should reach.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { buildJobCardData } from '../announcement/cardData.records.ts';
import { jobFixture } from '../announcement/job.fixtures.ts';
import { JobCard } from './JobCard.tsx';
import { JobDetailSheet } from './JobDetailSheet.tsx';
import { JobExtendedCard } from './JobExtendedCard.tsx';

const job = jobFixture();

it('opens a job once, and is no button without a way to open it', () => {
  const onOpen = vi.fn();
  render(
    <>
      <JobExtendedCard job={job} data={buildJobCardData(job)} onOpen={onOpen} />
      <JobCard job={job} />
    </>,
  );
  // `getByRole` throws on more than one match, so this line also proves that the card without
  // `onOpen` renders no button.
  fireEvent.click(screen.getByRole('button'));
  fireEvent.click(screen.getByText('Ferrero Legno'));
  // Two clicks must give exactly two calls. A click on the button that also reached a handler of
  // the card around it would add a third.
  expect(onOpen.mock.calls).toEqual([[job], [job]]);
});

/**
 * Returns all the text of the sheet as one string. Use it once per test: a second open dialog
 * would make `getByRole` throw.
 */
function detailOf(change: Parameters<typeof jobFixture>[0]) {
  render(<JobDetailSheet open job={jobFixture(change)} onClose={() => {}} />);
  return screen.getByRole('dialog', { name: 'Dettaglio annuncio' }).textContent;
}

it('names who offers the job, and leads to their page', () => {
  const onOpenAuthor = vi.fn();
  render(<JobDetailSheet open job={job} onClose={() => {}} onOpenAuthor={onOpenAuthor} />);
  fireEvent.click(screen.getByRole('button', { name: 'Pubblicata da Ferrero Legno' }));
  expect(onOpenAuthor).toHaveBeenCalledWith({ context_type: 'company', context_id: 'c1' });
});

it('shows the minimums and the source of a compliant job', () => {
  // The scheme is in capitals on purpose: the link must appear whatever the case of `https`.
  expect(detailOf({ ccnl_source_url: 'HTTPS://contratti.example/1' })).toMatch(
    /1\.654,41.*24 ore\/settimana/,
  );
  expect(screen.getByRole('link').getAttribute('rel')).toBe('noreferrer');
});

it('shows neither minimums that were not met nor a source that could run code', () => {
  expect(
    detailOf({ ccnl_compliance_status: 'pending_review', ccnl_source_url: 'javascript:alert(1)' }),
  ).not.toContain('1.654,41');
  // `queryByRole` gives null where `getByRole` would throw, which is what a check for absence
  // needs.
  expect(screen.queryByRole('link')).toBeNull();
});

it('says on the card and in the detail that the pay is below the minimum', () => {
  const meagre = jobFixture({ ccnl_compliance_status: 'non_compliant' });
  const warning = 'Compenso sotto il minimo del livello CCNL.';
  render(<JobExtendedCard job={meagre} data={buildJobCardData(meagre)} />);
  expect(screen.getByRole('article')).toHaveTextContent(warning);
  expect(detailOf(meagre)).toContain(warning);
});

it('keeps the declarations of a Flash job to its author', () => {
  const text = detailOf({
    opportunity_scope: 'flash',
    compensation_period: 'total',
    conditions: { arrangement: 'presto', eligibility_reviewed: true },
  });
  expect(text).toContain('Il totale copre tutti i giorni indicati.');
  expect(text).not.toContain('Ho verificato');
});
