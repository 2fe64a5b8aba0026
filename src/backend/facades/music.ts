type Command = (...args: unknown[]) => unknown;

/**
 * The same service, whose one operation also makes every reader of the shown music read again:
 * what others may see can have changed even when the answer never came.
 */
export function refreshingActivity<S extends object | null>(
  service: S,
  operation: string,
  activity: { invalidate(command: unknown): void } | null,
): S {
  if (!service) return service;
  const run = (service as Record<string, Command>)[operation]!;
  const refreshing = {
    ...service,
    async [operation](...args: unknown[]) {
      try {
        return await run(...args);
      } finally {
        activity?.invalidate(args[0]);
      }
    },
  };
  return Object.freeze(refreshing) as S;
}
