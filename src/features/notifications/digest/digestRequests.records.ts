/*
 * Turns a digest command into a database request: the action picks the entry, both entries call
 * the same procedure, and only generating demands a `mutation_id`.
 */
import { actor } from '#backend/commandParts.records.ts';
import { byAction, needed, rpc } from '#backend/operation.records.ts';
import { attemptId } from '#core/data/exact.ts';

const refusal = 'INVALID_DIGEST_COMMAND';
const acting = actor(refusal);

/** The summary of one account in one context. */
export const manageUserDigest = byAction(
  {
    get: rpc('manage_user_digest', refusal, acting),
    generate: rpc('manage_user_digest', refusal, [
      ...acting,
      needed('mutation_id', attemptId, refusal),
    ]),
  },
  refusal,
);
