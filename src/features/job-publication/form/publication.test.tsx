/*
 * Drives the whole publication route in a rendered page, from a draft in local storage to the
 * calls of a stubbed service. Each test seeds the draft, presses the buttons an author would
 * press, and then checks the page, the stored draft or the requests. Jobs and drafts share one
 * account and profile, so storage is emptied before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { StrictMode } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { queryClient } from '#core/data/queryClient.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import type { OwnedJobsService } from '#features/jobs/adapter/ownedJobs.records.ts';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { jobDraftStorageKey } from './jobDraft.controller.ts';
import JobPublicationRoute from './JobPublicationRoute.tsx';

const actor = { context_type: 'company', context_id: 'c1' } as const;
/**
 * Complete enough for a Flash job to pass both steps, so a test that only publishes need not type
 * anything.
 */
const values = {
  title: 'Cameriere',
  category: 'eventi',
  description: 'Una sera.',
  location: 'Napoli',
  date: '2030-05-01',
  time_start: '18:00',
  time_end: '23:00',
  compensation_min: '12',
  conditions: { arrangement: 'presto', eligibility_reviewed: true, activation_acknowledged: true },
};
const keyOf = (job?: JobRequest) => jobDraftStorageKey('giulia', actor, job?.id);
/**
 * A removed draft comes out as null, because JSON.parse(null) is null; the assertion only quiets
 * the type check.
 */
const stored = (job?: JobRequest) => JSON.parse(localStorage.getItem(keyOf(job))!);
const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));

function open(draft: object, job?: JobRequest) {
  // The draft must be stored before rendering, since the form reads it as it opens. Spread last,
  // the test's own draft can replace the mode or the whole set of values.
  localStorage.setItem(keyOf(job), JSON.stringify({ version: 1, mode: 'flash', values, ...draft }));
  // One answer serves both the list and the single job: an edit receives its job, a new
  // announcement an empty list.
  const answer = async () => ({
    ok: true,
    ...actor,
    can_manage: true,
    ...(job ? { job } : { jobs: [] }),
  });
  // Succeeds by default. Tests queue a single rejection in front of this, so the next call goes
  // through.
  const create = vi.fn().mockResolvedValue({ job: jobFixture() });
  render(
    <StrictMode>
      <MemoryRouter>
        <QueryClientProvider client={queryClient}>
          <JobPublicationRoute
            accountId="giulia"
            scope={{ ...emptyActiveContext('giulia'), ...actor, isReady: true }}
            service={{ create }}
            ownedService={{ listOwned: answer, getOwned: answer } as unknown as OwnedJobsService}
            catalogService={{ catalog: vi.fn() }}
            editJobId={job?.id ?? null}
            onDone={vi.fn()}
            onPublished={vi.fn()}
            onConfigureCcnl={vi.fn()}
          />
        </QueryClientProvider>
      </MemoryRouter>
    </StrictMode>,
  );
  return create;
}

async function publish(): Promise<void> {
  // The presses run in turn because each button appears only after the step before it; the two
  // 'Continua' leave steps one and two.
  for (const name of ['Continua', 'Continua', 'Pubblica annuncio']) await press(name);
}

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
});

it('makes a new attempt after a refusal, and sends a double press once', async () => {
  const create = open({});
  create.mockRejectedValueOnce(createBackendError(422, 'BACKEND_422'));
  await publish();
  await screen.findByRole('alert');
  // After the refusal the attempt is gone but the typed values remain, which is what allows a new
  // one.
  expect(stored()).toMatchObject({ attempt: null, values });
  await userEvent.dblClick(screen.getByRole('button', { name: 'Pubblica annuncio' }));
  const ids = create.mock.calls.map(([request]) => request.publication_id);
  // Two calls in all: the refused one and a single one for the double press. Two distinct ids show
  // that the second did not reuse the refused attempt.
  expect([ids.length, new Set(ids).size]).toEqual([2, 2]);
  expect(stored()).toBeNull();
});

it('leads back to the conditions when the catalogue changed meanwhile', async () => {
  // The conflict arises on a new announcement, so there is no edited job to reload and the author
  // returns to step two.
  open({}).mockRejectedValueOnce(createBackendError(409, 'BACKEND_409'));
  await publish();
  await screen.findByText(/I dati sono cambiati/);
  expect(screen.getByText(/^Passaggio/).textContent).toBe('Passaggio 2 di 3');
});

it('lets the author discard an attempt that can never be sent, and keeps what was typed', async () => {
  // This stored attempt has no payload and cannot be resent, so the discard button is there from
  // the start. The refusal with INVALID_JOB_PUBLICATION then brings the same button back for an
  // attempt the form made itself.
  const create = open({ attempt: { id: 'short' } });
  create.mockRejectedValueOnce(createBackendError(400, 'INVALID_JOB_PUBLICATION'));
  await press('Scarta l’invio salvato');
  await publish();
  await press('Scarta l’invio salvato');
  await screen.findByDisplayValue('Cameriere');
  expect(stored().attempt).toBeNull();
});

it('opens a closed job only to finish a pending edit', async () => {
  const job = jobFixture({ status: 'cancellata', revision: 5, opportunity_scope: 'flash' });
  // The job stands at revision 5 and the attempt at 3. Id and scope match, which is enough for the
  // draft to be recognised as belonging to this job.
  const target = { id: job.id, revision: 3, opportunity_scope: 'flash' };
  const create = open({ attempt: { id: 'a'.repeat(20), payload: { data: {}, target } } }, job);
  create.mockRejectedValueOnce(createBackendError(409, 'BACKEND_409'));
  await press('Riprova lo stesso invio');
  // The retry repeats the stored id and revision 3, not the job's current 5, so it remains the
  // same request.
  expect(create.mock.calls[0]![0]).toMatchObject({
    mutation_id: 'a'.repeat(20),
    expected_revision: 3,
  });
  // Reloading ends the pending edit, and without one the cancelled job can no longer be opened.
  await press('Ricarica annuncio e catalogo');
  await screen.findByText('Questo annuncio non è più aperto e non può essere modificato.');
});

it('leaves a thirteenth skill in its field instead of dropping it', async () => {
  // Twelve skills fill the list, so 'Tornio' stays in skillDraft. The step still goes on, and both
  // texts are kept in the draft.
  const required_skills_text = Array.from({ length: 12 }, (_, at) => `skill ${at}`).join(', ');
  open({ mode: 'freelance', values: { ...values, required_skills_text, skillDraft: 'Tornio' } });
  await press('Continua');
  expect(screen.getByText('Passaggio 2 di 3')).toBeTruthy();
  expect(stored().values).toMatchObject({ required_skills_text, skillDraft: 'Tornio' });
});

it('does not go on without the optional last day while that is unfinished', async () => {
  const conditions = {
    ...{ engagement: 'ongoing', deliverables: 'Turni', estimated_commitment: 'Due sere' },
    ...{ workplace_mode: 'onsite', payment_terms: 'A fine mese', expenses: 'none' },
    vat_required: true,
  };
  open({ mode: 'freelance', values: { ...values, required_skills_text: 'Sala', conditions } });
  await press('Continua');
  const lastDay = await screen.findByLabelText<HTMLInputElement>(/^Scadenza dell’incarico/);
  // A half-typed date leaves the input's value empty, just like an untouched optional field;
  // badInput is what tells them apart. The test sets it directly, and removing it lets the same
  // press reach step three.
  const isUnfinished = vi.spyOn(lastDay.validity, 'badInput', 'get').mockReturnValue(true);
  await press('Continua');
  expect(lastDay).toHaveFocus();
  isUnfinished.mockReturnValue(false);
  await press('Continua');
  await screen.findByText('Passaggio 3 di 3');
});
