/*
 * Drives the controller from `createOwnedJobs` against a service made of mocks, through paging,
 * searching, closing, confirming and following a link. `open` hands back a started controller
 * whose first page is loaded and whose job is already chosen; a test then changes one mock's
 * answer, gives a command and compares the snapshot. Two tests render `OwnedJobsManager` and take
 * just the mocked service from `open`. Confirmation attempts live in localStorage, which the tests
 * share, so it is emptied before each of them.
 */
import { render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { jobFixture } from '#features/jobs/announcement/job.fixtures.ts';
import { tellOwnJobChange } from '#features/jobs/announcement/ownJobChanges.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { jobConfirmStorageKey } from './confirmAttempt.controller.ts';
import { createOwnedJobs } from './ownedJobs.controller.ts';
import OwnedJobsManager from './OwnedJobsManager.tsx';
import { ownedJobsDefaultFilters } from './ownedState.records.ts';

const owner = { context_type: 'company', context_id: 'c1', expected_account_id: 'giulia' } as const;
const job = jobFixture();
/**
 * Serves both ways: one test plants a damaged attempt under it, another looks whether an attempt
 * is still there.
 */
const key = jobConfirmStorageKey(owner, job.id);
const answer = { ok: true, ...owner, can_manage: true };
/**
 * Every list read gets this same page unless a test says otherwise, so pages can be told apart
 * only by the cursor that was asked for.
 */
const page = { ...answer, jobs: [job], has_more: true, next_cursor: { id: job.id } };

async function open() {
  const service = {
    listOwned: vi.fn().mockResolvedValue(page),
    getOwned: vi.fn().mockResolvedValue({ ...answer, job }),
    close: vi.fn(),
    confirmActive: vi.fn(),
  };
  const owned = createOwnedJobs({
    service,
    owner,
    jobId: null,
    initialFilters: ownedJobsDefaultFilters,
  });
  // Returns at once if the phase is still 'ready', so it waits for a new read only when the
  // command before it has already left that phase.
  const loaded = () => vi.waitUntil(() => owned.getSnapshot().phase === 'ready', { interval: 1 });
  owned.start();
  await loaded();
  // Has to come after the first page: `choose` ignores ids while the list is not ready, and ids
  // that the page does not hold.
  await owned.choose(job.id);
  return { service, owned, loaded, now: owned.getSnapshot };
}

beforeEach(() => localStorage.clear());

it('turns pages by their cursors, and a filter leads back to the first', async () => {
  const { service, owned, loaded } = await open();
  for (const go of [
    () => owned.turnTo(2),
    () => owned.turnTo(1),
    () => owned.turnTo(2),
    () => owned.setFilter('scope', 'career'),
  ]) {
    go();
    await loaded();
  }
  // One entry for each read: the start asks with null, page 2 with 'j1', page 1 with null again,
  // page 2 with 'j1', and the changed filter with null.
  expect(service.listOwned.mock.calls.map(([{ cursor }]) => cursor?.id ?? null)).toEqual([
    null,
    'j1',
    null,
    'j1',
    null,
  ]);
});

it('shows only the answer to the last search', async () => {
  const { service, owned, loaded, now } = await open();
  // Holds back the answer to 'f' until the one to 'fa' has arrived, so that the older answer comes
  // last.
  const slow = Promise.withResolvers();
  service.listOwned.mockReturnValueOnce(slow.promise);
  owned.setFilter('search', 'f');
  owned.setFilter('search', 'fa');
  await loaded();
  slow.resolve({ ...page, jobs: [] });
  // Lets the reactions to the late answer run first; without this turn the comparison would pass
  // before a wrongly accepted answer could show.
  await new Promise((resolve) => setTimeout(resolve));
  expect(now().data).toBe(page);
});

// An outage leaves the page readable, a refusal takes it away. The selection and the right to
// manage go in both cases.
it.each([
  [503, page],
  [403, null],
])('of a page whose refresh fails with %i, shows %o', async (status, data) => {
  const { service, owned, now } = await open();
  service.listOwned.mockRejectedValue(createBackendError(status));
  owned.refresh();
  await vi.waitUntil(() => now().phase === 'error', { interval: 1 });
  expect(now()).toMatchObject({ data, canManage: false, selected: null });
});

it('says that a failed close may have been carried out', async () => {
  const { service, owned, now } = await open();
  // The error carries no status and the job still reads as open, so neither a refusal nor a
  // success can be concluded.
  service.close.mockRejectedValue(new Error('Failed to fetch'));
  await owned.close();
  expect(now()).toMatchObject({ phase: 'error', uncertain: true, selected: null, data: null });
});

it('finds a job closed whose reply was lost', async () => {
  const { service, owned, loaded, now } = await open();
  service.close.mockRejectedValue(new Error('Failed to fetch'));
  // Set after `open`, so that the job was still open when it was chosen. The read that follows the
  // failed close then finds 'cancellata', which counts as success and leads to a fresh page.
  service.getOwned.mockResolvedValue({ ...answer, job: { ...job, status: 'cancellata' } });
  await owned.close();
  await loaded();
  expect(now()).toMatchObject({ uncertain: false, selected: null, data: page });
});

// The attempt goes only when the backend has decided: a plain 409 asks for a reload, a plain 403
// ends access. ACCOUNT_CHANGED also ends access but decides nothing about the attempt, so it
// stays. After a 503 the same attempt can be sent again, while INVALID_JOB_ID marks one that never
// can be.
it.each([
  [409, 'BACKEND_409', false, { selected: { needsReload: true, pendingConfirmation: null } }],
  [403, 'BACKEND_403', false, { phase: 'error' }],
  [409, 'ACCOUNT_CHANGED', true, { phase: 'error' }],
  [
    503,
    'BACKEND_503',
    true,
    { selected: { phase: 'ready', pendingConfirmation: expect.anything() } },
  ],
  [400, 'INVALID_JOB_ID', true, { selected: { isStuck: true } }],
])('a confirmation that fails with %i %s is kept: %s', async (status, code, isKept, state) => {
  const { service, owned, now } = await open();
  service.confirmActive.mockRejectedValue(createBackendError(status, code));
  await owned.confirmActive();
  expect(now()).toMatchObject(state);
  expect(localStorage.getItem(key) !== null).toBe(isKept);
});

it('opens a job whose stored confirmation is damaged, and frees it once that is discarded', async () => {
  // Cut-off JSON reads as 'damaged', which makes the job stuck and keeps `close` from reaching the
  // service. Discarding removes the entry and reads the job again, and the second close goes
  // through.
  localStorage.setItem(key, '{"attempt":');
  const { service, owned } = await open();
  await owned.close();
  expect(service.close).not.toHaveBeenCalled();
  await owned.discardConfirmation();
  await owned.close();
  expect(service.close).toHaveBeenCalledOnce();
});

it('reads the block of a company’s page again after a change on another page, and keeps it until then', async () => {
  const { service } = await open();
  const scope = { ...owner, isReady: true, role: 'owner' } as unknown as ActiveContext;
  const block = (active: boolean) => (
    <OwnedJobsManager presentation="profile" accountId="giulia" {...{ scope, service, active }} />
  );
  const { rerender } = render(block(true));
  await screen.findByRole('article');
  rerender(block(false));
  tellOwnJobChange();
  // Prepared after the change was told and used up by one call, so the error comes from a read
  // begun later, and the retry gets the answer set further down.
  service.listOwned.mockRejectedValueOnce(createBackendError());
  rerender(block(true));
  const retry = await screen.findByRole('button', { name: 'Riprova' });
  expect(screen.getByRole('article')).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Successivi' })).toBeNull();
  service.listOwned.mockResolvedValue({ ...page, jobs: [], has_more: false, next_cursor: null });
  retry.click();
  expect(await screen.findByText('Nessun annuncio aperto al momento')).toBeVisible();
});

it('opens the announcement of a notice, also from beyond the first page, once, and says what bars its confirmation', async () => {
  const { service } = await open();
  const linked = {
    ...{ ...job, id: 'j9', title: 'Falegname di bottega' },
    ccnl_compliance_status: 'non_compliant',
  };
  // The listed page holds only the fixture's job, so this one can be opened only by a read of its
  // id.
  service.getOwned.mockResolvedValue({ ...answer, job: linked });
  const scope = { ...owner, isReady: true, role: 'owner' } as unknown as ActiveContext;
  render(
    <MemoryRouter initialEntries={['/Annunci?job_id=j9']}>
      <OwnedJobsManager accountId="giulia" {...{ scope, service }} />
    </MemoryRouter>,
  );
  expect(await screen.findByRole('dialog', { name: linked.title })).toBeVisible();
  expect(screen.getByRole('button', { name: 'Conferma attivo' })).toBeDisabled();
  expect(screen.getByText('Compenso sotto il minimo del livello CCNL.')).toBeVisible();
  screen.getByRole('button', { name: 'Chiudi' }).click();
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(service.getOwned).toHaveBeenLastCalledWith({ ...owner, job_id: 'j9' });
});

// A definite refusal blames the active profile; an error without a status blames the connection.
it.each([
  [createBackendError(403, 'DENIED'), 'Annuncio non disponibile con il profilo attivo.'],
  [createBackendError(), 'Annuncio non aperto. Controlla la connessione e riprova.'],
])('says why the announcement of a notice does not open: %s', async (error, reason) => {
  const { service, owned, now } = await open();
  const tell = vi.spyOn(toast, 'error');
  service.getOwned.mockRejectedValue(error);
  await owned.follow('j9');
  expect(tell).toHaveBeenCalledExactlyOnceWith(reason);
  // Unlike a failed `choose`, a failed `follow` leaves the list as it was and only clears the
  // selection.
  expect(now()).toMatchObject({ phase: 'ready', selected: null });
  tell.mockRestore();
});
