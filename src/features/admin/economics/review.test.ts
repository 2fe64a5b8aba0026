/*
 * Tests the path of a pay table command from pasted text to settled outcome. The first cases check
 * which payloads and replies are refused; the others run the real controller over a fake service.
 * They pin down when a failed command is kept for a retry, and how it moves between panels that
 * share a service and a lifetime key.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { readPreparedCreatePayload } from './batch.records.ts';
import { economicCalls } from './economicRequests.records.ts';
import { createEconomicTablesReviewController, preparedConflict } from './review.controller.ts';

const levels = [
  { level_code: 'A', level_name: 'Capo', minimum_hourly_gross: 9, valid_from: '2024-01-01' },
];
const source = { agreement_catalog_key: 'k', source_url: 'https://esempio.it/a.pdf', levels };
const prepared = { action: 'create', command_id: idOf(1), ...source };
const batch = {
  ...source,
  batch_key: idOf(2),
  status: 'pending_review',
  revision: 1,
  source_sha256: 'a'.repeat(64),
  notes: '',
  review_notes: '',
  created_at: '2026-01-01T10:00:00Z',
  updated_at: '2026-01-01T10:00:00Z',
};

// Each change spoils one thing in a payload that is otherwise valid. `JSON.stringify` leaves out
// undefined values, so the fourth case stands for a missing id.
it.each([
  { source_url: 'http://esempio.it/a.pdf' },
  { source_url: 'https://io@esempio.it/a.pdf' },
  { source_url: 'https://esempio.it/a b.pdf' },
  { command_id: undefined },
  { approved: true },
])('a pasted command with %j is refused', (change) => {
  expect(readPreparedCreatePayload(JSON.stringify({ ...prepared, ...change }))).toBeNull();
});

// A bad reply does not prove that nothing was done, so it must surface as 503 and not as one of
// the 4xx statuses that count as a refusal.
it.each([
  { source_url: 'javascript:alert(1)' },
  { status: 'draft' },
  { levels: [{}] },
  { more: 1 },
])('a table with %j leaves the outcome unknown', (change) => {
  const reply = { ok: true, batch: { ...batch, ...change } };
  const command = { action: 'preview', batch_key: idOf(2) } as const;
  expect(() => economicCalls.manageEconomicTables.read(reply, command)).toThrow(
    expect.objectContaining({ status: 503 }),
  );
});

function openReview() {
  const send = vi.fn<(command: object) => Promise<object>>();
  const service = {
    // Lists are answered here and never reach `send`, so the indexes in `send.mock.calls` count
    // just commands and previews.
    manageEconomicTables: async (command: { action: string }) =>
      command.action === 'list' ? { batches: [], next_cursor: null } : send(command),
  } as never;
  async function mount(lifetimeKey = 'a') {
    const review = createEconomicTablesReviewController({ service, accountId: 'a', lifetimeKey });
    review.resume();
    // `resume` starts a list, and the controller drops commands given while a read is on its way.
    // The test must wait, or its command would not be sent.
    await vi.waitFor(() => expect(review.getSnapshot().reading).toBe(false));
    return review;
  }
  return { send, mount };
}

// Both the first and the third case have status 409, yet only the third keeps the command: the
// error's code matters as well as its status.
it.each([
  [createBackendError(409, 'BACKEND_409'), false, preparedConflict],
  [createBackendError(415, 'BACKEND_415'), false, 'Operazione rifiutata.'],
  [createBackendError(409, 'ACCOUNT_CHANGED'), true, 'Esito da verificare.'],
  [createBackendError(503), true, 'Esito da verificare.'],
])('after %s the command is kept: %s', async (error, isKept, message) => {
  const { send, mount } = openReview();
  const review = await mount();
  send.mockRejectedValue(error);
  await review.executePreparedCreate(prepared);
  expect(review.getSnapshot().pending !== null).toBe(isKept);
  expect(review.getSnapshot().error).toContain(message);
});

it('a command on its way passes to the next panel of the same administrator', async () => {
  const { send, mount } = openReview();
  const first = await mount();
  // Holding the answer back lets the first panel be disposed of while its command is still on its
  // way.
  const answer = Promise.withResolvers<object>();
  send.mockReturnValueOnce(answer.promise);
  const sent = first.execute({ action: 'create', ...source });
  first.dispose();
  const second = await mount();
  // The answer now reaches a panel that no longer owns the slot. The second panel must go on
  // showing the command as uncertain, with no table selected.
  answer.resolve({ batch });
  await sent;
  expect(second.getSnapshot()).toMatchObject({ selected: null, pending: { uncertain: true } });
  // Another lifetime key has a slot of its own, so nothing is handed over.
  expect((await mount('b')).getSnapshot().pending).toBeNull();

  // The repeated command is answered with the table at revision 1 and `already_applied`, which
  // makes the controller read it again; the preview brings revision 4.
  send.mockResolvedValueOnce({ batch, already_applied: true });
  send.mockResolvedValueOnce({ batch: { ...batch, revision: 4 } });
  await second.retry();
  // Equality covers `command_id` too: a retry under a new id could be applied twice.
  expect(send.mock.calls[1]).toEqual(send.mock.calls[0]);
  expect(second.getSnapshot()).toMatchObject({ pending: null, selected: { revision: 4 } });
  // Once settled, the command has also left the slot, and a third panel finds nothing to restore.
  expect((await mount()).getSnapshot().pending).toBeNull();
});
