/*
 * Runs the draft controller against a scripted backend, with the real receipt check between the
 * two. Each test queues its answers through `openDraft`, drives the draft, then reads the snapshot
 * or the recorded commands. Together they pin down the phase that follows an answer, when a
 * request gets a new id, and which calls are ignored while a request is under way or in doubt.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { checkInboundRequestReceipt, type InboundRequestCommand } from './request.records.ts';
import { createInboundRequestDraft } from './requestDraft.controller.ts';

/** Each answer is a status that fails, or what the stored request differs in. */
function openDraft(...answers: (number | object)[]) {
  const sent: InboundRequestCommand[] = [];
  const sender = { companyId: 'c1', workerProfileId: 'w1', expected_account_id: 'a1' };
  const draft = createInboundRequestDraft(sender, async (command) => {
    sent.push(command);
    // One answer is used up per send, in order. An object is spread over a matching request, so
    // `{}` gives a receipt that passes.
    const answer = answers.shift();
    if (typeof answer === 'number') throw createBackendError(answer);
    const { action, type, message, companyNeedId: company_need_id } = command;
    const request = {
      id: 'r1',
      company_id: 'c1',
      worker_profile_id: 'w1',
      type,
      message,
      company_need_id,
    };
    const receipt = { ok: true, scope: 'created_request', action, can_manage: false };
    return checkInboundRequestReceipt(
      { ...receipt, requests: [{ ...request, ...answer }] },
      command,
    );
  });
  // The kind and title give the field its opening words, so `submit` has a message to send without
  // `setMessage`.
  draft.open('need_interest', { id: 'n1', title: 'Cuoco' });
  return { draft, sent };
}

it.each([
  [{}, 'sent'],
  [{ message: 'altro' }, 'uncertain'],
  [{ company_need_id: null }, 'uncertain'],
  [503, 'uncertain'],
  [400, 'draft'],
  [404, 'error'],
  [409, 'error'],
])('after %j the draft is %s', async (answer, phase) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { draft } = openDraft(answer);
  await draft.submit();
  expect(draft.getSnapshot()).toMatchObject({ phase, submitting: false });
});

it('keeps the id of a refused message until the message changes', async () => {
  const { draft, sent } = openDraft(400, 400, {});
  await draft.submit();
  await draft.submit();
  draft.setMessage(' Buongiorno ');
  await draft.submit();
  // The trimmed words are what is sent, and `setMessage` drops the prepared request, so the third
  // send makes a new id.
  const [first, same, changed] = sent;
  expect(same).toEqual(first);
  expect(changed).toMatchObject({
    message: 'Buongiorno',
    source: 'need_card',
    companyNeedId: 'n1',
  });
  expect(changed!.client_request_id).not.toBe(first!.client_request_id);
});

it('can only be verified while it may have arrived, and not left while it is sent', async () => {
  const { draft, sent } = openDraft(503, 400, {});
  // `submit` sets `submitting` before it first waits, so the `close` and second `submit` that
  // follow find it true and do nothing.
  const sending = draft.submit();
  draft.close();
  await Promise.all([sending, draft.submit()]);
  draft.setMessage('altro');
  await draft.submit();
  // A 400 returns the draft to editing only after a `create`. For a `receipt` it leaves the doubt
  // standing, so a second check is needed.
  await draft.verify();
  expect(draft.getSnapshot().phase).toBe('uncertain');
  await draft.verify();
  expect(sent.map(({ action }) => action)).toEqual(['create', 'receipt', 'receipt']);
  expect(draft.getSnapshot()).toMatchObject({ phase: 'sent', targetId: 'n1' });
});
