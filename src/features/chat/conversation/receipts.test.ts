/*
 * Runs the receipt controller on fake timers against a service that notes its calls. `show` passes
 * in a list in which one's own message follows the incoming ones, so the target is not simply the
 * last entry.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { chat, messageOf } from './conversation.fixtures.ts';
import { createChatReceiptController, type ReceiptInput } from './receipts.controller.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const sent: string[] = [];
  // Also serves as the reply, from which the controller reads updatedCount. Tests change it
  // between steps.
  const backend = { isDown: false, updatedCount: 1 };
  async function tell({
    mode = 'read',
    last_message_id,
  }: {
    mode?: string;
    last_message_id: string;
  }) {
    // Noted before the failure, so lost attempts count as well.
    sent.push(`${mode} ${last_message_id}`);
    if (backend.isDown) throw new Error('down');
    return backend as never;
  }
  const told = { onChanged: vi.fn(), onError: vi.fn(), onRecorded: vi.fn() };
  const service = { acknowledgeDelivery: tell, markSeen: tell };
  const receipts = createChatReceiptController({ service, chat, accountId: 'a1', ...told });
  const show = (ids: string, rest: Partial<ReceiptInput> = {}, cursors = {}) =>
    receipts.update({
      snapshot: {
        messages: [
          ...ids.split('').map((id) => messageOf(id)),
          messageOf('mine', { is_mine: true }),
        ],
        currentParticipant: { ...chat, ...cursors },
      },
      ready: true,
      visible: true,
      focused: true,
      atIncoming: true,
      ...rest,
    });
  return { sent, backend, receipts, show, ...told };
}

it('reads a message after half a second of attention, which a newer one starts anew', async () => {
  const { sent, show } = open();
  // a is interrupted after 400 ms, and b starts a new 500. Showing the same list at 800 does not
  // restart it, so b is read at 900.
  show('a');
  await vi.advanceTimersByTimeAsync(400);
  show('ab');
  await vi.advanceTimersByTimeAsync(400);
  show('ab');
  expect(sent).toEqual(['delivered a', 'delivered b']);
  await vi.advanceTimersByTimeAsync(100);
  expect(sent.slice(2)).toEqual(['read b']);
});

// In the last row the delivery cursor stands on one's own message, which lies beyond a and
// therefore covers it.
it.each([
  [{ focused: false }, {}, ['delivered a']],
  [{ atIncoming: false }, {}, ['delivered a']],
  [{ visible: false }, {}, []],
  [{}, { last_delivered_message_id: 'mine', last_read_message_id: 'a' }, []],
])('with %j and cursors %j sends %j', async (input, cursors, expected) => {
  const { sent, show } = open();
  show('a', input, cursors);
  await vi.runAllTimersAsync();
  expect(sent).toEqual(expected);
});

it('sends a lost receipt once more, then only when asked, and one that moved nothing wakes nobody', async () => {
  const { sent, backend, receipts, show, onChanged, onError } = open();
  Object.assign(backend, { isDown: true, updatedCount: 0 });
  show('a');
  await vi.runAllTimersAsync();
  // One error for each mode, although each was attempted twice.
  expect(onError).toHaveBeenCalledTimes(2);
  backend.isDown = false;
  receipts.retry();
  await vi.runAllTimersAsync();
  // Two attempts in each of two modes make four; the retry adds one for each, which makes six.
  expect(sent).toHaveLength(6);
  expect(onChanged).not.toHaveBeenCalled();
});

it('tells when what had failed turns out to be recorded', async () => {
  const { backend, show, onRecorded } = open();
  backend.isDown = true;
  show('a');
  await vi.runAllTimersAsync();
  // Only the delivery is settled by this; the failed read receipt remains, so nothing is reported
  // until both cursors have reached a.
  show('a', {}, { last_delivered_message_id: 'a' });
  expect(onRecorded).not.toHaveBeenCalled();
  show('a', {}, { last_delivered_message_id: 'a', last_read_message_id: 'a' });
  expect(onRecorded).toHaveBeenCalledOnce();
});
