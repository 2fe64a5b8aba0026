import { beforeEach, expect, it, vi } from 'vitest';
import { createResource } from './resource.ts';

type Answer = PromiseWithResolvers<string>;
let answers: Answer[];
const read = vi.fn();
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
  void refresh();
  void refresh();
  answers[0]!.resolve('old');
  await vi.waitFor(() => expect(state()).toEqual(['ready', 'old', true]));
  answers[1]!.resolve('new');
  expect(await first).toBe(true);
  expect(state()).toEqual(['ready', 'new', false]);
  expect(read).toHaveBeenCalledTimes(2);
});

it('keeps what it shows through a passing failure, and through no other', async () => {
  const { refresh, state, getSnapshot } = open();
  const run = async (settle: (answer: Answer) => void) => {
    const done = refresh();
    settle(answers.at(-1)!);
    return done;
  };
  expect(await run(({ reject }) => reject(passing))).toBe(false);
  expect(state()).toEqual(['error', null, false]);
  await run(({ resolve }) => resolve('shown'));
  expect(await run(({ reject }) => reject(passing))).toBe(false);
  expect(state()).toEqual(['ready', 'shown', false]);
  expect(getSnapshot().error).toBe(passing);
  await run(({ reject }) => reject(new Error('gone')));
  expect(state()).toEqual(['error', null, false]);
});

it('uses no answer that comes after it was emptied or its screen has gone', async () => {
  const { refresh, reset, state } = open();
  const late = refresh();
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
  answers[2]!.resolve('left');
  expect([await left, await other.refresh()]).toEqual([false, false]);
  expect(other.state()).toEqual(['loading', null, false]);
});
