/*
 * Drives held commands by hand-settled replies, so that each test can act between a send and its
 * answer and then check which end comes out: done, refused, unknown or dropped. The first three
 * tests use one command without a name. The next two open several commands under one `keptAs`,
 * which meet only through the module-wide stores of unsettled commands and kept forms, so they
 * also check that these end up empty. The last one tries the time limit by itself, on fake timers.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from './errors.ts';
import { createHeldCommand } from './heldCommand.ts';
import { forgetKeptForms, keptForms } from './keptForms.ts';
import { notArrived } from './refusals.ts';
import { withWriteTimeout } from './writeTimeout.ts';

interface Command {
  id: string;
}

/**
 * Replies stay open until `answer` settles them. It takes the newest from the end of the list, so
 * an older one that was left open can still be answered afterwards, as a late reply.
 */
function hold(isCurrent = () => true) {
  const replies: PromiseWithResolvers<string>[] = [];
  const send = vi.fn((_command: Readonly<Command>) => {
    const reply = Promise.withResolvers<string>();
    replies.push(reply);
    return reply.promise;
  });
  const command = createHeldCommand<Command, string>({ send, isCurrent });
  /** Settles the latest send, once it has begun. */
  const answer = async (reply: string | Error) => {
    // The send may begin a little after `give` or `repeat` returns, and without this wait there
    // could be no reply to take.
    await vi.waitFor(() => expect(replies).not.toHaveLength(0));
    const last = replies.pop()!;
    if (typeof reply === 'string') last.resolve(reply);
    else last.reject(reply);
  };
  return { command, send, answer };
}

it('keeps a command until a sure answer, and sends it unchanged meanwhile', async () => {
  const { command, send, answer } = hold();
  // Not awaited: the command is held before `give` first pauses, so the two calls below already
  // find it on its way.
  const first = command.give({ id: 'a' });
  // One at a time: neither another command nor the same one twice.
  expect(await command.give({ id: 'b' })).toEqual({ end: 'dropped' });
  expect(await command.repeat()).toEqual({ end: 'dropped' });
  await answer(createBackendError(503));
  expect(await first).toMatchObject({ end: 'unknown' });
  // Only a refusal can be waved away.
  command.dismiss();
  expect(command.getSnapshot()).toMatchObject({ status: 'unknown', held: { id: 'a' } });

  // The 503 left `a` held with no flight, which is the state in which `repeat` sends. Once `fatto`
  // has settled it nothing is held, so the last `repeat` is dropped and `send` counts two calls.
  const second = command.repeat();
  await answer('fatto');
  expect(await second).toEqual({ end: 'done', reply: 'fatto' });
  expect(send.mock.calls.map(([sent]) => sent)).toEqual([{ id: 'a' }, { id: 'a' }]);
  expect(await command.repeat()).toEqual({ end: 'dropped' });

  // A refusal frees the command at once: `held` is null although the status stays `refused` until
  // `dismiss` makes it idle.
  const refused = command.give({ id: 'c' });
  await answer(createBackendError(409));
  expect(await refused).toMatchObject({ end: 'refused', error: { status: 409 } });
  expect(command.held).toBeNull();
  command.dismiss();
  expect(command.getSnapshot().status).toBe('idle');
});

// The same failure ends in two ways. On a first attempt it proves that nothing was sent, so the
// command is let go. On a repetition the attempt before it, here the one answered by 503, may
// still have arrived, so the command stays.
it('is free again after a command that never left, but not after such a repetition', async () => {
  const { command, answer } = hold();
  const offline = command.give({ id: 'a' });
  await answer(notArrived('Sei offline.'));
  expect(await offline).toMatchObject({ end: 'refused' });

  const lost = command.give({ id: 'b' });
  await answer(createBackendError(503));
  // The first attempt must be over before the next line, because `repeat` is dropped while a
  // flight is open.
  await lost;
  const repeated = command.repeat();
  await answer(notArrived('Sei offline.'));
  expect(await repeated).toMatchObject({ end: 'unknown' });
  expect(command.held).toEqual({ id: 'b' });
});

it('hears no answer that it stopped waiting for', async () => {
  const { command, answer } = hold();
  const lost = command.give({ id: 'a' });
  // `lose` retires the attempt but leaves its flight, so the late reply still ends the sending. It
  // counts as dropped, and `a` stays held as unknown.
  command.lose();
  await answer('tardi');
  expect(await lost).toEqual({ end: 'dropped' });
  expect(command.held).toEqual({ id: 'a' });

  const released = command.repeat();
  // `release` clears the flight as well, so `b` can be given while the reply to `a` is still open.
  // `fatto` then goes to `b`, the newest, and `tardi` to `a`, whose flight is no longer the
  // current one and which therefore changes nothing.
  command.release();
  const next = command.give({ id: 'b' });
  expect(command.sending).toBe(true);
  await answer('fatto');
  expect(await next).toMatchObject({ end: 'done' });
  await answer('tardi');
  expect(await released).toEqual({ end: 'dropped' });
});

it('is found again by the next screen, on its way or unknown, until its end is sure', async () => {
  const open = (send: () => Promise<string>) =>
    createHeldCommand<Command, string>({ send, keptAs: 'sara post' });
  const reply = Promise.withResolvers<string>();
  const first = open(() => reply.promise);
  const carriedOut = first.carryOut({ id: 'a' });
  // With a `keptAs` name, disposing does not release the command, so its answer can still be found
  // under that name.
  first.dispose();

  const send = vi.fn(async () => 'fatto');
  const second = open(send);
  expect(second.getSnapshot()).toMatchObject({ status: 'sending', held: { id: 'a' } });
  // The screen that was left checks whether it still stands: its refusal says nothing.
  reply.reject(createBackendError(409));
  // A 409 would normally be a refusal. The attempt was retired by `dispose`, though, so it turns
  // into `unknown`, and the second screen that follows the same answer shows that.
  await vi.waitFor(() => expect(second.getSnapshot().status).toBe('unknown'));
  expect(await second.repeat()).toEqual({ end: 'done', reply: 'fatto' });
  // The first screen's own attempt ended as dropped, but `carryOut` went on waiting for the
  // command itself, which the second screen's repetition settled.
  expect(await carriedOut).toEqual({ end: 'done', reply: 'fatto' });
  expect(open(send).held).toBeNull();

  // Leaves `b` unknown under the same name, so that the next `open` would find it if signing out
  // did not forget it.
  send.mockRejectedValue(createBackendError(503));
  await second.give({ id: 'b' });
  forgetKeptForms();
  expect(open(send).held).toBeNull();
});

it('comes back in doubt when the application was ended before its answer', async () => {
  const open = (send: () => Promise<string>) =>
    createHeldCommand<Command, string>({ send, keptAs: 'sara chat', outlivesPage: true });
  // A promise that never settles stands for an application that ended before the reply.
  const first = open(() => new Promise(() => {}));
  void first.give({ id: 'a' });
  // Taken before the stores are emptied, this is the copy that a device would hold. `give` has
  // already put the command there, without waiting for an answer.
  const kept = keptForms.entries();
  first.dispose();
  forgetKeptForms();

  // The device's copy may be read before the screen is there, or after.
  const send = vi.fn(async () => 'fatto');
  const early = open(send);
  keptForms.restore(kept);
  await vi.waitFor(() => expect(early.getSnapshot().status).toBe('unknown'));
  expect(await early.give({ id: 'b' })).toEqual({ end: 'dropped' });
  // Stops listening but leaves the kept entry, from which `late` takes the command up as soon as
  // it is made.
  early.dispose();
  const late = open(send);
  await vi.waitFor(() => expect(late.getSnapshot().status).toBe('unknown'));
  await late.repeat();
  // One call in all: taking a command up sends nothing, and only `repeat` does. Its sure answer
  // also closes the kept entry.
  expect(send.mock.calls).toEqual([[{ id: 'a' }, expect.anything()]]);
  expect([late.held, keptForms.entries()]).toEqual([null, []]);
});

it('gives a write up after 25 seconds, and a failure at once is no exception', async () => {
  vi.useFakeTimers();
  // The handler is attached before the clock moves, so the rejection is caught when it comes and
  // can be compared as text.
  const silent = withWriteTimeout(() => new Promise(() => {})).catch(String);
  await vi.advanceTimersByTimeAsync(25_000);
  expect(await silent).toContain('Risposta non arrivata.');
  const failing = () => {
    throw new Error('subito');
  };
  // What other tests left behind may have a timer of its own.
  const others = vi.getTimerCount();
  await expect(withWriteTimeout(failing)).rejects.toThrow('subito');
  expect(vi.getTimerCount()).toBe(others);
});
