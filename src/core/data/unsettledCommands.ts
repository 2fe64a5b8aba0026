interface Unsettled {
  readonly command: object;
  /** The end of its last attempt, which may still be on its way. */
  readonly answer: Promise<unknown>;
}

const kept = new Map<string, Unsettled>();
const ends = new WeakMap<object, PromiseWithResolvers<unknown>>();

function endOf(command: object): PromiseWithResolvers<unknown> {
  const end = ends.get(command) ?? Promise.withResolvers<unknown>();
  ends.set(command, end);
  return end;
}

/**
 * Commands that were sent and have no sure answer yet, by the name of what they change. They outlive
 * their screens, so that nobody who comes back is offered to do the same a second time. In memory only.
 */
export const unsettledCommands = Object.freeze({
  find: (name: string | undefined) => (name === undefined ? undefined : kept.get(name)),
  has: (command: object) => [...kept.values()].some((one) => one.command === command),
  keep(name: string | undefined, command: object, answer: Promise<unknown>) {
    if (name !== undefined) kept.set(name, { command, answer });
  },
  /** Forgets the command, and tells everybody who waits for it how it ended. */
  settle(command: object, outcome: unknown) {
    for (const [name, one] of kept) if (one.command === command) kept.delete(name);
    endOf(command).resolve(outcome);
  },
  whenSettled: (command: object) => endOf(command).promise,
  /** Whoever signs in next must not send what somebody else has begun. */
  forget: () => kept.clear(),
});
