import { hasStatus } from '#core/data/refusals.ts';

/** Commands that change nothing, and so may be sent while another one waits for its answer. */
export const lifecycleReadActions: ReadonlySet<string> = new Set([
  'list',
  'inspect',
  'recovery_queue',
]);

/** The backend refused the command for good; after any other failure it may have been carried out. */
export const isFinalLifecycleFailure = hasStatus(400, 401, 403, 404, 409, 413, 429);
