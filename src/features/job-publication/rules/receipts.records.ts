import { type Checked, flag, having, integer, maybe, oneOf, readReply } from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { isAuthoredBy, storedJob } from '#features/jobs/announcement/job.records.ts';

export const publicationReceipt = having({
  ok: oneOf(true),
  /** The attempt had arrived before: `job` is then as it is today, perhaps closed since. */
  replayed: flag,
  job: storedJob,
  applied_revision: maybe(integer(1)),
});
export type PublicationReceipt = Checked<typeof publicationReceipt>;

/* These errors have no status on purpose: the outcome is unknown, so the attempt is kept. */

export function validatePublicationReceipt(
  reply: unknown,
  scope: ProfileTarget,
): PublicationReceipt {
  const receipt = readReply(publicationReceipt, reply);
  if (receipt && isAuthoredBy(receipt.job, scope)) return receipt;
  throw new Error(
    'La pubblicazione non è stata confermata. Riprova lo stesso invio per verificarne l’esito.',
  );
}

/** Also for the confirmation that a job is still open, whose command names no scope. */
export function validateEditReceipt(
  reply: unknown,
  scope: ProfileTarget,
  target: { id: string; revision: number; opportunity_scope?: unknown },
): PublicationReceipt {
  const receipt = validatePublicationReceipt(reply, scope);
  const { job, replayed } = receipt;
  const applied = target.revision + 1;
  const isTarget =
    job.id === target.id &&
    job.opportunity_scope === (target.opportunity_scope ?? job.opportunity_scope);
  const showsChange = replayed
    ? job.revision >= applied
    : job.revision === applied && job.status === 'aperta';
  if (isTarget && showsChange && receipt.applied_revision === applied) return receipt;
  throw new Error('Esito non confermato. Riprova lo stesso invio per verificarlo.');
}
