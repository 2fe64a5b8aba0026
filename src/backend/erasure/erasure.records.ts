import { codeError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  count,
  exact,
  flag,
  hash,
  having,
  list,
  maybe,
  oneOf,
  optional,
  text,
  uuidString,
} from '#core/data/exact.ts';

/** How far an account's erasure has come, in the order of its progress. */
export const erasureStages = [
  'unconfirmed',
  'requested',
  'quiesced',
  'frozen',
  'files_deleted',
  'data_deleted',
  'complete',
  'cancelled',
] as const;
export type ErasureStage = (typeof erasureStages)[number];

const stage = oneOf(...erasureStages);

/**
 * What this device remembers of an erasure until the person has seen its end. The capability proves
 * that the erasure is theirs once the account, and with it every session, is gone.
 */
export const erasureJournal = also(
  exact({
    version: oneOf(1),
    account_id: uuidString,
    job_id: uuidString,
    capability: hash,
    mode: oneOf('confirm', 'recover', 'continue', 'retired_plan'),
    stage,
  }),
  (journal) => journal.mode !== 'retired_plan' || journal.stage === 'cancelled',
);
export type ErasureJournal = Checked<typeof erasureJournal>;

export const erasureCommand = exact({
  action: oneOf('prepare', 'confirm', 'recover', 'retire_plan', 'cancel'),
  operation_id: optional(uuidString),
  plan_id: optional(uuidString),
  confirmation: optional(oneOf('DELETE_ACCOUNT')),
  capability: optional(hash),
});
export type ErasureCommand = Checked<typeof erasureCommand>;

/** Sent to the gateway that also answers a device without a session. */
export const erasureRequest = exact({
  action: oneOf('status', 'continue'),
  job_id: uuidString,
  capability: hash,
  mode: optional(oneOf('admin_reset')),
});
export type ErasureRequest = Checked<typeof erasureRequest>;

export const erasurePreview = having({
  ok: oneOf(true),
  blocked: maybe(flag),
  reason: maybe(text()),
  companies: maybe(list(having({ name: text(1) }))),
  workers: maybe(count),
  plan_id: maybe(uuidString),
});
export type ErasurePreview = Checked<typeof erasurePreview>;

export const erasureProgress = having({ ok: oneOf(true), job_id: uuidString, stage });
export const planRetirement = having({ ok: oneOf(true), plan_retired: maybe(flag) });
export const erasureCancellation = having({ ok: oneOf(true), stage: oneOf('cancelled') });

export const erasureError = (code: string, status = 409) => codeError(code, { status });
