import { anyId } from '#backend/commandParts.records.ts';
import { check, needed } from '#backend/operation.records.ts';
import { attemptId, contextType, integer } from '#core/data/exact.ts';

/** Who acts on announcements and applications; the id may have any form. */
export const jobContext = (code: string, typeCode = code) => [
  needed('context_type', contextType, typeCode),
  anyId('context_id', code),
];

export const revision = (code: string) => needed('expected_revision', integer(1), code);

/** A change of an announcement as it was read; sent again, it is known by its id. */
export const jobRevisionAttempt = [
  revision('INVALID_JOB_REVISION'),
  anyId('mutation_id', 'INVALID_JOB_MUTATION_ID'),
  check(({ mutation_id }) => attemptId(mutation_id), 'INVALID_JOB_MUTATION_ID'),
];
