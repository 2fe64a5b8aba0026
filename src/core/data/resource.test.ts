/*
 * Drives `createResource` through reads, hints and commands whose outcome the tests settle by
 * hand, so that each case fixes the order in which things arrive. Every call of the shared `read`
 * mock puts one open promise into `answers`, and its index is the number of that read within the
 * test, counted from 0 across all resources opened there. `open` serves the tests of plain
 * reading; `openLive` adds a channel for hints and commands. Many checks look at the state between
 * two answers.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Hints } from './hintSubscription.ts';
import { createResource } from './resource.ts';

type Answer = PromiseWithResolvers<string>;
let answers: Answer[];
const read = vi.fn();
/**
 * `open` compares by identity, so this very object is the one failure that counts as passing
 * there.
 */
const passing = new Error('busy');

function open(isCurrent = () => true) {
  const resource = createResource<string>({
    read,
    isCurrent,
    isPassing: (error) => error === passing,
  });
  const state = () => {
    const { status, value, refreshing } = resource.getSnapshot();
    return [status, value, refreshing];
  };
  return { ...resource, state };
}

// Emptying both the list and the mock lets indexes and call counts start at 0 in each test.
beforeEach(() => {
  answers = [];
  read.mockReset().mockImplementation(() => {
    const answer = Promise.withResolvers<string>();
    answers.push(answer);
    return answer.promise;
  });
});

it('reads once more, however often it is asked during a read', async () => {
  const { refresh, state } = open();
  const first = refresh();
  expect(state()).toEqual(['loading', null, false]);
  // Both requests made during the read are met by one further read, and whoever awaits `first`
  // finds its answer in place.
  void refresh();
  void refresh();
  answers[0]!.resolve('old');
  await vi.waitFor(() => expect(state()).toEqual(['ready', 'old', true]));
  answers[1]!.resolve('new');
  expect(await first).toBe(true);
  expect(state()).toEqual(['ready', 'new', false]);
  expect(read).toHaveBeenCalledTimes(2);
});

it('shows no answer that was asked for before what is shown was changed', async () => {
  const { refresh, update, state } = open();
  const first = refresh();
  answers[0]!.resolve('paused');
  await first;
  const second = refresh();
  // The change comes while the second read is under way, so that read's "paused" is dropped and a
  // third read follows.
  update(() => 'active');
  answers[1]!.resolve('paused');
  await vi.waitFor(() => expect(answers).toHaveLength(3));
  expect(state()).toEqual(['ready', 'active', true]);
  answers[2]!.resolve('active, as read');
  await second;
  expect(state()).toEqual(['ready', 'active, as read', false]);
});

it('keeps what it shows through a passing failure, and through no other', async () => {
  const { refresh, state, getSnapshot } = open();
  const run = async (settle: (answer: Answer) => void) => {
    const done = refresh();
    // This relies on `refresh` calling `read` at once when no other read is running.
    settle(answers.at(-1)!);
    return done;
  };
  // With nothing to show, even a passing failure gives the status "error". Once a value is there,
  // such a failure appears only in `error`, while any other removes the value.
  expect(await run(({ reject }) => reject(passing))).toBe(false);
  expect(state()).toEqual(['error', null, false]);
  await run(({ resolve }) => resolve('shown'));
  expect(await run(({ reject }) => reject(passing))).toBe(false);
  expect(state()).toEqual(['ready', 'shown', false]);
  expect(getSnapshot().error).toBe(passing);
  await run(({ reject }) => reject(new Error('gone')));
  expect(state()).toEqual(['error', null, false]);
});

it('keeps saying that nothing came while it asks again', async () => {
  const { refresh, state } = open();
  const first = refresh();
  answers[0]!.reject(passing);
  await first;
  const second = refresh();
  expect(state()).toEqual(['error', null, true]);
  // Queues a third read, so the failure of the second one is not the end and the state stays
  // "error" with `refreshing` set.
  void refresh();
  answers[1]!.reject(new Error('gone'));
  await vi.waitFor(() => expect(answers).toHaveLength(3));
  expect(state()).toEqual(['error', null, true]);
  answers[2]!.resolve('there');
  await second;
  expect(state()).toEqual(['ready', 'there', false]);
});

it.each([
  [100, 'loading'],
  [8000, 'error'],
])(
  'is called after a first read that failed in %i ms, while the next one runs: %s',
  async (ms, status) => {
    const { refresh, state } = open();
    const reading = refresh();
    void refresh();
    // Moves the clock instead of waiting. The spy still calls the real `Date.now` while the
    // argument is worked out, so the result is the real time plus `ms`.
    const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + ms);
    answers[0]!.reject(passing);
    await vi.waitFor(() => expect(answers).toHaveLength(2));
    now.mockRestore();
    expect(state()).toEqual([status, null, status === 'error']);
    answers[1]!.resolve('there');
    await reading;
    expect(state()).toEqual(['ready', 'there', false]);
  },
);

it('uses no answer that comes after it was emptied or its screen has gone', async () => {
  const { refresh, reset, state } = open();
  const late = refresh();
  // After a reset the next refresh reads at once instead of queueing behind the old read, whose
  // answer then counts for nothing.
  reset();
  const now = refresh();
  answers[0]!.resolve('late');
  expect(await late).toBe(false);
  answers[1]!.resolve('now');
  await now;
  expect(state()).toEqual(['ready', 'now', false]);

  let current = true;
  const other = open(() => current);
  const left = other.refresh();
  current = false;
  // Index 2, since the first resource has used two answers already. The late one leaves the state
  // as it was at the start.
  answers[2]!.resolve('left');
  expect([await left, await other.refresh()]).toEqual([false, false]);
  expect(other.state()).toEqual(['loading', null, false]);
});

/**
 * Takes the options type from the function itself, with its type arguments filled in.
 */
type LiveOptions = Parameters<typeof createResource<string, { id: string }, string>>[0];

function openLive(options: Partial<LiveOptions> = {}) {
  const joined = Promise.withResolvers<void>();
  const leave = vi.fn();
  // Each join gets the same `leave` and the same `ready` promise, so calls of `leave` add up over
  // all channels of a resource.
  const hints = vi.fn<Hints>(() => Object.assign(leave, { ready: joined.promise }));
  const send = vi.fn<(command: { id: string }) => Promise<string>>();
  const onSettled = vi.fn();
  const resource = createResource<string, { id: string }, string>({
    ...options,
    read,
    hints,
    send,
    onSettled,
  });
  // Waits for the read of that index, answers it and waits until the value is shown. If the same
  // value is on screen already, the second wait ends at once.
  const answer = async (index: number, value: string) => {
    await vi.waitFor(() => expect(answers).toHaveLength(index + 1));
    answers[index]!.resolve(value);
    await vi.waitFor(() => expect(resource.getSnapshot().value).toBe(value));
  };
  const hint = () => hints.mock.lastCall![0]();
  // This alone starts the first read and joins the channel; no test has to call `refresh` for
  // that.
  resource.setActive(true);
  return { ...resource, joined, leave, hints, hint, send, onSettled, answer };
}

it('reads before its channel has joined and after, and keeps hints for its return', async () => {
  const { answer, joined, hint, setActive, dispose, leave } = openLive();
  await answer(0, 'first');
  joined.resolve();
  await answer(1, 'joined');
  // Leaving and coming back without a hint causes no read. The two hints that arrive while it is
  // inactive are made up for by a single read on return.
  setActive(false);
  setActive(true);
  setActive(false);
  hint();
  hint();
  expect(read).toHaveBeenCalledTimes(2);
  setActive(true);
  await answer(2, 'back');
  dispose();
  hint();
  // Three reads in all, and the channel was left only on disposal, not while the resource was
  // inactive.
  expect([read.mock.calls.length, leave.mock.calls.length]).toEqual([3, 1]);
});

it('goes on without a channel, and joins again at the next refresh', async () => {
  const { answer, joined, hints, refresh, getSnapshot } = openLive();
  // A channel that cannot be joined is no failure of the resource: the value is shown and `error`
  // stays null.
  joined.reject(new Error('blocked'));
  await answer(0, 'shown');
  expect(getSnapshot()).toMatchObject({ status: 'ready', error: null });
  void refresh();
  expect(hints).toHaveBeenCalledTimes(2);
});

it('joins a channel that stands late, and waits for it only until its screen has gone', async () => {
  const { answer, joined, hints, leave, dispose } = openLive();
  joined.reject(new Error('slow'));
  await answer(0, 'shown');
  // These callbacks belong to the first channel, even after a second one was joined.
  const [, { onClose, onBack }] = hints.mock.lastCall!;
  onClose();
  onBack();
  expect(hints).toHaveBeenCalledTimes(2);
  hints.mock.lastCall![1].onClose();
  // Both channels share this mock, so earlier calls are cleared to count only what disposal does.
  leave.mockClear();
  dispose();
  expect(leave).toHaveBeenCalledOnce();
  onBack();
  expect(hints).toHaveBeenCalledTimes(2);
});

it('takes one command at a time, lets hints wait for it and reads it back once', async () => {
  const { answer, hint, send, give, onSettled, getSnapshot } = openLive();
  await answer(0, 'before');
  const reply = Promise.withResolvers<string>();
  send.mockReturnValue(reply.promise);
  const saved = give({ id: 'a' });
  // The hint arrives while the command is on its way. It causes no read of its own: the one read
  // after the reply serves both.
  hint();
  // A second command is dropped, not queued.
  expect(await give({ id: 'b' })).toEqual({ end: 'dropped' });
  expect(read).toHaveBeenCalledTimes(1);
  reply.resolve('ok');
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  // The reply alone does not end the command: `saving` stays set, and `onSettled` waits, until the
  // record was read back.
  expect(getSnapshot()).toMatchObject({ saving: true, value: 'before' });
  expect(onSettled).not.toHaveBeenCalled();
  await answer(1, 'after');
  expect(await saved).toEqual({ end: 'done', reply: 'ok' });
  expect(onSettled.mock.calls).toEqual([[await saved, { id: 'a' }]]);
  expect([read.mock.calls.length, getSnapshot().saving]).toEqual([2, false]);
});

/** The record lists what was carried out. */
const findReply = (value: string, { id }: { id: string }, before: string | null) =>
  value.includes(id) && !before?.includes(id) ? 'found' : null;

it.each([
  // After a lost reply: what the next read shows, what is seen then, and what one press makes of it.
  ['done', findReply, 'a', 'idle', [], 1],
  ['not done', findReply, '-', 'unknown', ['refused'], 1],
  ['known by its id', undefined, 'a', 'unknown', ['done'], 2],
] as const)(
  'a command whose reply was lost, %s',
  async (_case, find, shown, status, afterPress, sent) => {
    const { answer, hint, send, give, repeat, onSettled, getSnapshot } = openLive({
      ...(find && { findReply: find }),
    });
    const ends = () => onSettled.mock.calls.map(([{ end }]) => end);
    await answer(0, 'before');
    send.mockRejectedValueOnce(passing).mockResolvedValue('reply');
    const given = give({ id: 'a' });
    // Without `findReply` the command ends as "unknown" with no read of its own, so a hint has to
    // bring about the next one.
    if (!find) {
      await given;
      hint();
    }
    await answer(1, shown);
    await vi.waitFor(() => expect(getSnapshot().saving).toBe(false));
    expect(getSnapshot().command.status).toBe(status);
    const first = status === 'idle' ? 'done' : 'unknown';
    expect([(await given).end, ends()]).toEqual([find ? first : 'unknown', [first]]);

    // No other read and no other command ends the doubt.
    if (status === 'unknown') expect(await give({ id: 'b' })).toEqual({ end: 'dropped' });
    // What a press does depends on `findReply`. With it, the record is read again, and since
    // "other" lacks an "a" the command ends as refused without being sent twice. Without it, the
    // same command is sent once more. After "idle" there is nothing to repeat.
    const pressed = repeat();
    if (status === 'unknown') await answer(2, 'other');
    await pressed;
    expect(ends()).toEqual([first, ...afterPress]);
    expect(send.mock.calls.map(([{ id }]) => id)).toEqual(Array(sent).fill('a'));
    expect(getSnapshot().command.held).toBeNull();
  },
);

it('takes nothing that was there before for a command whose reply was lost', async () => {
  const { answer, send, give, getSnapshot } = openLive({ findReply });
  // The record holds "a" before the command is given, so finding it afterwards proves nothing and
  // the doubt stays.
  await answer(0, 'a');
  send.mockRejectedValueOnce(passing);
  const given = give({ id: 'a' });
  await answer(1, 'a');
  expect((await given).end).toBe('unknown');
  expect(getSnapshot().command.status).toBe('unknown');
});

it('closes the form of a command that a later read finds, also on the screen that comes next', async () => {
  const left = openLive({ findReply, keptAs: 'sara notes' });
  await left.answer(0, 'before');
  left.send.mockRejectedValue(passing);
  // Unlike the promise of `give`, this one stays open while the outcome is unknown, even after its
  // own screen was disposed of.
  const saved = left.carryOut({ id: 'a' });
  await left.answer(1, 'still before');
  await vi.waitFor(() => expect(left.getSnapshot().command.status).toBe('unknown'));
  left.dispose();

  // The same `keptAs` hands the open command over to this resource, which is why it drops command
  // "b".
  const next = openLive({ findReply, keptAs: 'sara notes' });
  expect(await next.give({ id: 'b' })).toEqual({ end: 'dropped' });
  // Counting goes on from the two reads of the first screen. The texts before the last avoid the
  // letter "a", which `findReply` would take for the command.
  await next.answer(2, 'still nothing');
  expect(next.getSnapshot().command.status).toBe('unknown');
  next.hint();
  await next.answer(3, 'a');
  // The read of the second screen settles the promise of the first, with the reply that
  // `findReply` gave.
  expect(await saved).toEqual({ end: 'done', reply: 'found' });
  await vi.waitFor(() => expect(next.onSettled.mock.lastCall![0].end).toBe('done'));
  expect(next.getSnapshot().command.status).toBe('idle');
  expect(next.send).not.toHaveBeenCalled();
});
