/*
 * Serves the commands about a worker's CVs by handing them to the domain together with the id of
 * the worker who asks.
 */
import { having, oneOf } from '#core/data/exact.ts';
import { cvFunction, maxCvBytes } from '#features/career/cv/studio/cvDocument.records.ts';
import { defineFunction } from '../core/procedure.ts';
import { cvCommand, manageCv } from '../domain/career/cvs.ts';
import { ownWorkerId } from '../domain/workerEditor/ownProfile.ts';

export default defineFunction({
  name: cvFunction,
  actor: 'context',
  accepts: cvCommand,
  maxUploadBytes: maxCvBytes,
  check: having({ success: oneOf(true) }),
  // The worker comes from the call's context, not from the payload.
  handler: (call) => ({
    success: true as const,
    ...manageCv(call, ownWorkerId(call.context), call.payload),
  }),
});
