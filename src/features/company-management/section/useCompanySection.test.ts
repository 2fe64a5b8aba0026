/*
 * Drives the section hook with a fake read and a fake send, and checks what stays on screen, what
 * the promise of a command tells and what the host page hears. Each case starts from `open`, which
 * mounts the hook for company `one` and waits for the first read. It then changes the next
 * answers, acts, and looks at the result. A read gives back the company's id as its text, so the
 * data itself shows which company it came from.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { type SectionHost, useCompanySection } from './useCompanySection.ts';

interface Data {
  role: string;
  text: string;
}

const scopeOf = (context_id: string): SectionHost['scope'] => ({
  isReady: true,
  context_type: 'company',
  context_id,
});

/**
 * Strict mode runs the effects, cleans them up and runs them again, so the hook must note its
 * current key anew after a cleanup. Props given to `rerender` replace the earlier ones and are
 * laid over the defaults.
 */
async function open(options: { hasConflicts?: boolean; reportsUncertain?: boolean } = {}) {
  const read = vi.fn(
    async ({ companyId }: { companyId: string }): Promise<Data> => ({
      role: 'admin',
      text: companyId,
    }),
  );
  const send = vi.fn<() => Promise<Data>>();
  const host = { onAccessChanged: vi.fn<() => void>(), onAccessUncertain: vi.fn<() => void>() };
  const { result, rerender } = renderHook(
    (change: Partial<SectionHost>) =>
      useCompanySection<Data, string>(
        { ...host, accountId: 'a', scope: scopeOf('one'), expectedRole: 'admin', ...change },
        {
          name: 'test',
          scopeChanged: { code: 'GONE', text: 'Cambiato' },
          roleOf: ({ role }) => role,
          read,
          // The command is the text it wants to see. After `saved`, a read that finds `saved`
          // proves it was carried out, and one that finds `other` does not.
          shows: ({ text }, sent) => text === sent,
          prepare: () => send,
          ...options,
        },
      ),
    { initialProps: {}, reactStrictMode: true },
  );
  await waitFor(() => expect(result.current.phase).toBe('ready'));
  return { ...host, read, send, result, rerender };
}

// The columns are the status of the failed send, the options of the section, the phase, and how
// often the page hears of changed and of uncertain access. The two rows with 409 differ only in
// the option: without `hasConflicts` a conflict counts as an unknown outcome. A 400 explains
// itself, so the section stays usable.
it.each([
  [400, {}, 'ready', 0, 0],
  [403, {}, 'error', 1, 0],
  [409, { hasConflicts: true }, 'conflict', 0, 0],
  [409, { reportsUncertain: true }, 'uncertain', 0, 1],
  [503, { hasConflicts: true }, 'uncertain', 0, 0],
])(
  'after a %i (%o) it is %s, and keeps what it showed',
  async (status, options, phase, changed, uncertain) => {
    const { result, send, onAccessChanged, onAccessUncertain } = await open(options);
    send.mockRejectedValue(createBackendError(status));
    // Not awaited: when the outcome is unknown the promise stays open until a later read settles
    // it, and the test would hang.
    await act(async () => void result.current.mutate('save'));
    await waitFor(() => expect(result.current.phase).toBe(phase));
    expect(result.current).toMatchObject({ phase, saving: false, data: { text: 'one' } });
    expect(onAccessChanged).toHaveBeenCalledTimes(changed);
    expect(onAccessUncertain).toHaveBeenCalledTimes(uncertain);
  },
);

it.each([
  ['saved', true],
  ['other', false],
])('after an unknown outcome it waits for the person, who finds %j', async (text, isDone) => {
  const { result, send, read, rerender } = await open();
  send.mockRejectedValue(createBackendError(503));
  let saved: Promise<boolean> | undefined;
  await act(async () => {
    saved = result.current.mutate('saved');
  });
  await waitFor(() => expect(result.current.phase).toBe('uncertain'));
  // A new revision makes the section read again by itself. That read finds `one`, the doubt
  // outlasts it, and the next command is turned down unsent.
  rerender({ readRevision: 2 });
  await waitFor(() => expect(result.current.refreshing).toBe(false));
  expect(await act(() => result.current.mutate('another'))).toBe(false);
  read.mockResolvedValue({ role: 'admin', text });
  // While a command is in doubt, a refresh also settles it, which is what lets the first promise
  // resolve.
  await act(() => result.current.refresh());
  expect(await saved).toBe(isDone);
  const error = isDone ? null : expect.stringContaining('non è stata salvata');
  expect(result.current).toMatchObject({ phase: 'ready', error, data: { text } });
  // Whatever the read found, the command was not sent a second time.
  expect(send).toHaveBeenCalledOnce();
});

it('makes a command over the newest data, of which no hint has told', async () => {
  const { result, read, send } = await open();
  read.mockResolvedValue({ role: 'admin', text: 'theirs' });
  send.mockResolvedValue({ role: 'admin', text: 'both' });
  // A command given as a function is made from a fresh read. Null means there is nothing to do, so
  // nothing is sent, yet the newly read data is shown.
  const make = vi.fn<(latest: Data) => string | null>(() => null);
  expect(await act(() => result.current.mutate(make))).toBe(false);
  expect(send).not.toHaveBeenCalled();
  expect(result.current).toMatchObject({ saving: false, data: { text: 'theirs' } });
  expect(await act(() => result.current.mutate(make.mockReturnValue('both')))).toBe(true);
  expect(make).toHaveBeenLastCalledWith({ role: 'admin', text: 'theirs' });

  // When the read before the command fails there is no data to build on: the count of sends stays
  // at one.
  read.mockRejectedValue(createBackendError(503));
  expect(await act(() => result.current.mutate(make))).toBe(false);
  expect(result.current).toMatchObject({ phase: 'error', saving: false });
  expect(send).toHaveBeenCalledOnce();
});

it('takes one command at a time, and drops a reply for a company that was left', async () => {
  const { result, send, rerender } = await open();
  // Held open, so that the company can change while the command is still on its way.
  const reply = Promise.withResolvers<Data>();
  send.mockReturnValue(reply.promise);
  // Both are given in one go, without waiting for the first, and only one may be sent.
  act(() => void Promise.all([result.current.mutate('a'), result.current.mutate('b')]));
  await waitFor(() => expect(send).toHaveBeenCalledOnce());
  rerender({ scope: scopeOf('two') });
  await act(async () => reply.resolve({ role: 'viewer', text: 'late' }));
  await waitFor(() =>
    expect(result.current).toMatchObject({ phase: 'ready', saving: false, data: { text: 'two' } }),
  );
});

it('tells the page of another role once, and still shows the reply', async () => {
  const { result, read, onAccessChanged } = await open();
  // The role differs from the expected `admin`. The page is told, but the reply is not thrown
  // away.
  read.mockResolvedValue({ role: 'viewer', text: 'read' });
  await act(() => result.current.refresh());
  expect(onAccessChanged).toHaveBeenCalledOnce();
  expect(result.current.data?.text).toBe('read');
});
