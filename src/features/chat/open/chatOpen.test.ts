/*
 * Checks the reading of a chat-open receipt and the command that asks for one. The receipt cases
 * start from one accepted answer between a worker and a company and spoil it one point at a time.
 * The command cases go through begin, which supplies a mocked service and records the phases that
 * the command publishes.
 */
import { expect, it, vi } from 'vitest';
import type { ContextType } from '#core/identity/scope.ts';
import { createChatOpenCommand, validateChatOpenReceipt } from './chatOpen.controller.ts';

const context = (context_type: ContextType, context_id: string) => ({ context_type, context_id });
const [me, ada] = [context('worker', 'me'), context('company', 'ada')];
const connection = {
  status: 'accepted',
  conversation_id: 'talk',
  other_context_type: 'company',
  other_context_id: 'ada',
};
const opened = {
  success: true,
  canChat: true,
  status: 'accepted',
  actor_context_type: 'worker',
  actor_context_id: 'me',
  conversation_id: 'talk',
  connection,
};

it('takes only the conversation of these two', () => {
  expect(validateChatOpenReceipt(opened, me, ada)).toBe('talk');
  expect(validateChatOpenReceipt({ data: opened }, me, ada, 'talk')).toBe('talk');
  // The id with a space is changed in both places, so the two still agree and only its form can be
  // refused. The last case leaves the receipt whole and expects another conversation instead.
  const others: [object, string?][] = [
    [{ canChat: false }],
    [{ status: 'pending' }],
    [{ actor_context_id: 'somebody' }],
    [{ conversation_id: 'my talk', connection: { ...connection, conversation_id: 'my talk' } }],
    [{ conversation_id: 'other' }],
    [{ connection: { ...connection, other_context_id: 'bea' } }],
    [{ connection: null }],
    [{}, 'other'],
  ];
  for (const [change, expected] of others) {
    const check = () => validateChatOpenReceipt({ ...opened, ...change }, me, ada, expected);
    expect(check).toThrow('INVALID_CHAT_OPEN_CONFIRMATION');
  }
});

/**
 * The change is spread last, so a test can replace any dependency.
 */
function begin(change: object = {}) {
  const openContextConversation = vi.fn(async () => ({ data: opened }));
  const [onState, onOpened] = [vi.fn(), vi.fn()];
  const command = createChatOpenCommand({
    service: { openContextConversation },
    accountId: 'account',
    scope: { isReady: true, ...me },
    target: ada,
    canAct: () => true,
    onState,
    onOpened,
    ...change,
  });
  const phases = () => onState.mock.calls.map(([{ phase }]) => phase);
  return { command, openContextConversation, onOpened, phases };
}

it('opens once at a time, and forgets a chat that nobody wants any more', async () => {
  const { command, openContextConversation, onOpened, phases } = begin();
  // Both calls start before the first answer, so the second yields false without reaching the
  // service.
  expect(await Promise.all([command.open(), command.open()])).toEqual([true, false]);
  expect(openContextConversation).toHaveBeenCalledTimes(1);
  expect(onOpened).toHaveBeenCalledWith('talk');
  // Stopped before its answer, this attempt ends in false and publishes no second idle.
  const late = command.open();
  command.stop();
  expect(await late).toBe(false);
  expect(phases()).toEqual(['opening', 'idle', 'opening']);
  expect(command.locked).toBe(false);
});

it('has nothing to open with oneself, and says what it lacks', async () => {
  const alone = begin({ target: me });
  expect([await alone.command.open(), alone.phases()]).toEqual([false, []]);
  for (const lack of [{ accountId: '' }, { service: {} }, { target: null }]) {
    expect(() => begin(lack)).toThrow('READY_CHAT_OPEN_REQUIRED');
  }
  // An empty receipt ends as the error phase and false, not as a rejected promise.
  const refused = begin({ service: { openContextConversation: async () => ({ data: {} }) } });
  expect([await refused.command.open(), refused.phases()]).toEqual([false, ['opening', 'error']]);
});
