/** The one clock. Expiry and timed work follow it, so a test or a seed can move through time. */
export interface Clock {
  ms(): number;
  /** The form in which tables and replies hold every time. */
  now(): string;
  after(ms: number): string;
  /** Stands still at this moment until it is moved again. */
  fix(at: string | number | Date): void;
  advance(ms: number): void;
  /** Runs with the machine's own time again. */
  release(): void;
}

export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;

export function createClock(): Clock {
  let fixed: number | null = null;
  const ms = () => fixed ?? Date.now();
  const after = (more: number) => new Date(ms() + more).toISOString();
  return {
    ms,
    after,
    now: () => after(0),
    fix(at) {
      fixed = new Date(at).getTime();
    },
    advance(more) {
      fixed = ms() + more;
    },
    release() {
      fixed = null;
    },
  };
}
