/*
 * Exercises sending an application against real `localStorage`, with only the backend call
 * replaced, and then the checks on replies. The send tests ask what stays stored after each
 * outcome, since a stored command is what a later sender repeats. The reply tests start from one
 * item that passes and change a single thing about it. All senders share one intent and so one
 * storage key, which is why tests clear or overwrite it first.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { applicationCalls } from '../adapter/applicationCalls.records.ts';
import { jobFixture } from '../announcement/job.fixtures.ts';
import { offerText } from '../announcement/terms.records.ts';
import { assertSameOffer } from './answer.controller.ts';
import { applicationAttemptStorageKey, type ApplicationIntent } from './attempt.records.ts';
import { checkApplicationPage, type JobApplication } from './jobApplication.records.ts';
import { createApplicationSend } from './send.controller.ts';

const me = { context_type: 'worker', context_id: 'w1' } as const;
const intent: ApplicationIntent = {
  acting: { ...me, expected_account_id: 'a1' },
  action: 'apply',
  targetId: 'j1',
};
const key = applicationAttemptStorageKey(intent);
const values = { opportunity_scope: 'career', expected_revision: 1, message: ' Eccomi ' } as const;
/**
 * A plain application that worker w1 sent and that still waits. Its parties, direction and rights
 * agree with each other, so each test can break one of them.
 */
const item = {
  ...{ id: 'p1', revision: 1, status: 'in_attesa', application_type: 'application' },
  ...{ job: jobFixture(), job_request_id: 'j1', opportunity_scope: 'career' },
  ...{ applicant: me, applicant_context_type: 'worker', applicant_context_id: 'w1' },
  ...{ job_author_context_type: 'company', job_author_context_id: 'c1' },
  job_owner: { context_type: 'company', context_id: 'c1' },
  ...{ author_context_type: 'worker', author_context_id: 'w1' },
  ...{ actor_is_job_owner: false, direction: 'sent', can_decide: false, can_accept: false },
  ...{ chat_available: true, can_open_chat: false },
  ...{ can_create_agreement: false, can_view_agreements: false },
} as JobApplication;

/**
 * Each call makes a new sender on the same storage, like a screen opened anew or a second tab.
 */
function openSend(storage: Storage | null = localStorage) {
  const call = vi.fn<(command: object) => Promise<JobApplication>>();
  const onDenied = vi.fn<() => void>();
  const options = { intent, storage, call, onDenied, onSuccess() {} };
  return { call, onDenied, ...createApplicationSend(options) };
}

// Columns: the error, the phase it leads to, and whether access counts as lost. The two 409 rows
// differ by code: a changed account is uncertain and keeps the command, a plain 409 is a refusal
// and removes it.
it.each([
  [createBackendError(409, 'BACKEND_409'), 'stale', false],
  [createBackendError(403, 'BACKEND_403'), 'stale', true],
  [createBackendError(409, 'ACCOUNT_CHANGED'), 'uncertain', true],
  [createBackendError(422, 'BACKEND_422'), 'uncertain', false],
  [createBackendError(503, 'INVALID_APPLICATION_RESPONSE'), 'uncertain', false],
])('keeps the command only while it may have arrived: %#', async (error, phase, denied) => {
  localStorage.clear();
  const { call, onDenied, send, getSnapshot, stored } = openSend();
  call.mockRejectedValue(error);
  await send(values);
  expect(getSnapshot()).toMatchObject({ phase, denied });
  expect(onDenied).toHaveBeenCalledTimes(Number(denied));
  // Only an uncertain outcome may leave a record behind, because only then is there something to
  // repeat.
  expect(stored().attempt !== null).toBe(phase === 'uncertain');
});

it('sends once for a double press, and the same again after the screen closed on it', async () => {
  localStorage.clear();
  const first = openSend();
  first.call.mockResolvedValue(item);
  // Neither press is awaited, so the second one meets a command that is still being sent and
  // returns.
  const presses = [first.send(values), first.send(values)];
  // Closed before the reply is handled: the outcome is dropped, and the record stays although the
  // backend said yes.
  first.dispose();
  await Promise.all(presses);
  const second = openSend();
  second.call.mockResolvedValue(item);
  // The new text is ignored, because a stored command goes before any new values.
  await second.send({ ...values, message: 'Un altro testo' });
  expect(first.call).toHaveBeenCalledOnce();
  // Equal in full, the `submission_id` included, which marks it as the same command and not a
  // second application.
  expect(second.call.mock.calls[0]![0]).toEqual(first.call.mock.calls[0]![0]);
  expect(second.call.mock.calls[0]![0]).toMatchObject({ message: 'Eccomi' });
  expect(localStorage.getItem(key)).toBeNull();
});

it('sends an answer only while it waits on the terms that were on screen, also after a reload', async () => {
  localStorage.clear();
  const shown = offerText(jobFixture({ compensation_min: 100 }));
  // No reply is set up for this call, so the send does not succeed and its record stays. The next
  // line reads `shown` back through a new sender, as after a reload.
  await openSend().send(values, shown);
  const kept = openSend().stored().attempt!.shown!;
  // Answers as the list of applications would now, with one that waits for a decision unless
  // `change` says otherwise.
  const answer = (change: Partial<JobApplication>) => {
    const items = [{ ...item, can_decide: true, ...change }];
    const applications = async () => ({ items, has_more: false, next_cursor: null });
    return assertSameOffer({ applications }, { ...intent.acting, application_id: 'p1' }, kept);
  };
  const [same, less] = [100, 40].map((compensation_min) => jobFixture({ compensation_min }));
  // A confirmation makes another revision of the same offer.
  await answer({ job: { ...same!, revision: 9 } });
  // The pay fell from 100 to 40 while the application waits, so the text differs from the one
  // shown and the answer is stopped.
  await expect(answer({ job: less! })).rejects.toMatchObject({ status: 409 });
  // The terms differ here too, but nothing waits any more, so there is nothing to compare and the
  // check passes.
  await answer({ job: less!, can_decide: false });
});

it('sends nothing that it cannot store, nor over a record that it cannot read', async () => {
  // Readable JSON with the right version and action, but its payload lacks what the rule asks for.
  localStorage.setItem(key, '{"version":1,"action":"apply","payload":{}}');
  // The second sender has no storage: what it would write cannot be read back, so it must not send
  // either.
  for (const { send, call } of [openSend(), openSend(null)]) {
    await send(values);
    expect(call).not.toHaveBeenCalled();
  }
  // The unreadable record is still there: a send neither overwrites nor removes it.
  expect(openSend().stored().storageError).toBe(true);
});

const page = (change: object) => ({
  ...{ ok: true, ...me, has_more: false, next_cursor: null },
  items: [{ ...item, ...change }],
});

// Each row breaks one rule. A list item has no message, not even an empty one; a sent application
// can be neither received nor decided; a waiting one has no open chat; a collaboration offer needs
// a company as applicant; and job j2 is not the j1 that was applied for.
it.each([
  { message: '' },
  { revision: 3 },
  { direction: 'received' },
  { can_decide: true },
  { can_open_chat: true },
  { can_create_agreement: true },
  { application_type: 'collaboration_offer' },
  { job: jobFixture({ id: 'j2' }) },
])('refuses a page for one item with %o', (change) => {
  // The unchanged page must pass first, which shows that the refusal below comes from the change
  // alone.
  expect(checkApplicationPage(page({}), me).items).toHaveLength(1);
  expect(() => checkApplicationPage(page(change), me)).toThrow(
    expect.objectContaining({ code: 'INVALID_APPLICATION_RESPONSE' }),
  );
});

it('takes no answer for confirmed that the reply does not show', () => {
  // Says `ok: true`, yet the application in it is still `in_attesa` while the command asked for
  // `accettata`.
  const reply = { ok: true, ...me, application: { ...item, message: '' } };
  const asked = { ...me, application_id: 'p1', mutation_id: 'm', expected_revision: 1 };
  expect(() =>
    applicationCalls.updateApplication.read(reply, { ...asked, status: 'accettata' }),
  ).toThrow(expect.objectContaining({ code: 'INVALID_APPLICATION_RESPONSE' }));
});
