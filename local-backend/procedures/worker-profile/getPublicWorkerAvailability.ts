/*
 * Tells a viewer when a worker is available, as far as the worker's sections are open to them.
 * `requireSight` first refuses those who may not see the worker at all, and the `sections` it
 * returns then govern both the availability and the agenda.
 */
import { exact, oneOf } from '#core/data/exact.ts';
import { availabilitySummary } from '#features/worker-editor/adapter/workerReads.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { detailsForOthers, publicAgendaOf } from '../../domain/agenda/availability.ts';
import { availabilityOf } from '../../domain/workers/projection.ts';
import { requireSight } from '../../domain/workers/sight.ts';
import { namedWorker, visitingMembers, workerMembers } from '../../domain/workers/targets.ts';

const asked = exact({ ...workerMembers, ...visitingMembers, detail: oneOf('full', 'lightweight') });

export default defineProcedure({
  name: 'get_public_worker_availability',
  actor: 'viewer',
  accepts: asked,
  check: availabilitySummary,
  handler({ db, now, context, payload }) {
    const workerId = namedWorker(db, payload);
    const { sections } = requireSight(db, context, workerId, payload.preview_as_visitor);
    const full = availabilityOf(detailsForOthers(db, workerId)!, sections);
    // Takes the two larger parts out by name, so any other member, present or future, stays in the
    // lightweight reply.
    const { preferences: _preferences, flash_profile: _flash, ...switches } = full;
    // The agenda has a section of its own, so it can be null while `can_view` is true.
    return {
      ok: true as const,
      context_id: workerId,
      can_view: sections.availability,
      availability: payload.detail === 'full' ? full : switches,
      agenda: sections.availability_calendar ? publicAgendaOf({ db, now }, workerId) : null,
    };
  },
});
