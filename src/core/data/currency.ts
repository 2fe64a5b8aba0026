import { createBackendError } from './errors.ts';

/** Asked after every `await`: does the answer still belong to what is on screen? */
export type IsCurrent = () => boolean;

export interface CallOptions {
  expectedAccountId?: string;
  assertCurrent?: () => void;
}

/**
 * Tells the latest run from earlier ones. `begin` retires every run before it; `retire` ends all,
 * so that nothing that arrives later is used.
 */
export function createLatest(isCurrent: IsCurrent = () => true) {
  let turn = 0;
  return Object.freeze({
    begin(): IsCurrent {
      const mine = ++turn;
      return () => mine === turn && isCurrent();
    },
    retire() {
      turn += 1;
    },
  });
}

/**
 * Turns a test into the throwing form that the backend caller takes. `isGivenUp` tells the error from
 * the backend's own conflicts: the command may have been carried out.
 */
export function assertWhile(isCurrent: IsCurrent, code: string): () => void {
  return () => {
    if (!isCurrent()) throw Object.assign(createBackendError(409, code), { isGivenUp: true });
  };
}
