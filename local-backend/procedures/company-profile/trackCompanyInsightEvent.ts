/*
 * Takes events from clients and counts visits to a company's profile. The acting context and its
 * sight of the company are settled first, whatever the event; a visit is stored only for a
 * `profile_view` that meets every condition, and the reply tells whether it was counted.
 */
import { contextType, exact, oneOf, optional, text } from '#core/data/exact.ts';
import { insightReceipt } from '#features/company-management/adapter/companyCalls.records.ts';
import {
  insightEventTypes,
  insightExtra,
  insightTargetTypes,
} from '#features/company-management/adapter/inboundRequests.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { isOfTeam } from '../../domain/companies/profiles.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { actingContext } from '../../domain/contexts.ts';

const event = exact({
  companyId: text(1, 120),
  eventType: oneOf(...insightEventTypes),
  targetType: oneOf(...insightTargetTypes),
  targetId: optional(text(1, 120)),
  actorContextType: contextType,
  actorContextId: text(1, 120),
  extra: optional(insightExtra),
});

const sameVisitMs = 30 * 60_000;

/** Only visits are taken from clients: requests are counted where they are stored. */
export default defineProcedure({
  name: 'track_company_insight_event',
  actor: 'account',
  accepts: event,
  check: insightReceipt,
  handler({ db, account, clock, now, payload }) {
    const { companyId, eventType } = payload;
    const viewer = actingContext(db, account.id, payload.actorContextType, payload.actorContextId);
    const { isOperating } = requireCompanySight(db, viewer, companyId);
    // Only counted visits are stored, so the half hour runs from the last counted one: after a
    // visit at 10:00, one at 10:20 is left out and one at 10:40 counts again, though only 20
    // minutes lie between these two.
    const isKnown = db.get(
      'SELECT 1 FROM company_visit WHERE company_id = ? AND viewer_id = ? AND viewed_at > ?',
      companyId,
      viewer.id,
      clock.after(-sameVisitMs),
    );
    // The team is checked by account and not by acting context, so members do not raise the count
    // by visiting under another of their contexts.
    const counted =
      eventType === 'profile_view' &&
      isOperating &&
      !isKnown &&
      !isOfTeam(db, companyId, account.id);
    if (counted) {
      db.insert('company_visit', {
        company_id: companyId,
        viewer_type: viewer.type,
        viewer_id: viewer.id,
        viewed_at: now,
      });
    }
    return { ok: true as const, counted };
  },
});
