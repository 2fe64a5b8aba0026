/*
 * Answers a company's questions to the Radar in one of three ways: the opportunities it can
 * compare with, one worker, or a page of workers. The first returns early; the other two share the
 * company's state and the chosen focus, and pass each worker through `shown`, which adds evidence
 * and comparison for what this member may see. Searching happens before that, on the shared
 * profile alone.
 */
import { exact, having, list, maybe, oneOf, optional, text } from '#core/data/exact.ts';
import { plain } from '#core/data/plain.ts';
import { radarPageSize } from '#features/network/radar/radar.records.ts';
import { textOf } from '#features/network/radar/radarLabels.records.ts';
import {
  focusIdentity,
  focusKey,
  radarFocus,
  radarWorker,
  type RadarWorker,
} from '#features/network/radar/radarWorker.records.ts';
import { holds, searchable } from '../../core/wordForms.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { mayAct } from '../../domain/contexts.ts';
import { regionOf } from '../../domain/places.ts';
import { radarEvidenceOf } from '../../domain/proofs/evidence.ts';
import { compare } from '../../domain/radar/comparison.ts';
import {
  focusOf,
  opportunitiesOf,
  type Opportunity,
  requireOpportunity,
} from '../../domain/radar/opportunities.ts';
import { pageOf, pagingMembers, pathMembers } from '../../domain/radar/pages.ts';
import { companyRadar, reachableTalent, talentsAfter } from '../../domain/radar/talents.ts';
import { isInCategory } from '../../domain/sectors.ts';

const question = exact({
  ...pathMembers,
  ...pagingMembers,
  context_type: oneOf('company'),
  action: optional(oneOf('focuses')),
  worker_id: optional(text(1, 120)),
  search: optional(text(0, 120)),
  category: optional(text(0, 120)),
  focus: maybe(focusIdentity),
});

/**
 * Each way of asking fills one of these, so none can be required.
 */
const answer = having({
  workers: optional(list(radarWorker)),
  worker: optional(radarWorker),
  focuses: optional(list(radarFocus)),
});

/** Looks only at what is shared: a hit must not give away the rest. */
function fits(worker: RadarWorker, search = '', category = ''): boolean {
  const { full_name, job_title, location, categories, technical_skills } = worker;
  const skills = technical_skills.map(({ name }) => name);
  const place = textOf(location);
  // The region is added to the place, so a search for a region also finds workers who name just
  // their town.
  const shared = searchable(
    [textOf(full_name), place, regionOf(place)],
    [job_title, ...categories, ...skills].map(textOf),
  );
  // Every word has to be found, but not in the same field: one may match the job title and the
  // next the town. An empty category or 'all' leaves the sector out.
  return (
    plain(search)
      .split(/\s+/)
      .every((word) => holds(shared, word)) &&
    (['', 'all'].includes(category) || isInCategory(categories, category))
  );
}

export default defineProcedure({
  name: 'get_company_radar_data',
  actor: 'context',
  accepts: question,
  check: answer,
  handler(call) {
    const { db, context, payload } = call;
    const { context_type, context_id, opportunity_scope: path } = payload;
    const head = { ok: true, context_type, context_id, opportunity_scope: path };
    const list = { context_id };
    if (payload.action === 'focuses') {
      // Filters before paging, so that opportunities that can't be compared take no room on a
      // page.
      const all = opportunitiesOf(call, context.id, path).filter((one) => one.isComparable);
      const { items, ...end } = pageOf<Opportunity>(all, payload, { list, idOf: focusKey });
      return { ...head, focuses: items.map(focusOf), ...end };
    }

    const { participation, identity_mode, is_paused } = companyRadar(db, context.id);
    const can_manage = mayAct(context);
    const focus =
      payload.focus && requireOpportunity(call, context.id, path, payload.focus, 'isComparable');
    const state = {
      participation,
      identity_mode,
      is_paused,
      can_manage,
      focus: focus ? focusOf(focus) : null,
    };
    // Evidence needs both the right to manage and the 'career' path. The comparison is made with
    // the worker as built here, so it has no more evidence to go on than this member is shown.
    function shown(talent: RadarWorker): RadarWorker {
      const seesEvidence = can_manage && path === 'career';
      const worker: RadarWorker = {
        ...talent,
        evidence: seesEvidence
          ? { state: 'available', skills: radarEvidenceOf(db, talent) }
          : { state: 'unavailable', skills: [] },
      };
      return focus ? { ...worker, comparison: compare(worker, focus) } : worker;
    }

    // Doesn't depend on the company's participation, unlike the list below. A worker it can't
    // reach gives 404.
    if (payload.worker_id) {
      const talent = reachableTalent(db, context.id, payload.worker_id, path);
      return { ...head, ...state, worker: shown(talent ?? refuse(404, 'talent_not_found')) };
    }
    const { limit = radarPageSize, cursor, search, category } = payload;
    const found: RadarWorker[] = [];
    // A company that isn't active gets an empty list and not a refusal; `participation` in the
    // answer tells why.
    if (participation === 'active') {
      for (const one of talentsAfter(db, context.id, path, cursor?.position)) {
        if (fits(one, search, category)) found.push(one);
        // One more than asked for shows whether others follow.
        if (found.length > limit) break;
      }
    }
    // Evidence and comparison are worked out for the workers on the page, not for the extra one
    // found to see whether others follow.
    const { items, ...end } = pageOf(found, payload, { list, idOf: ({ id }) => id });
    return { ...head, ...state, workers: items.map(shown), ...end };
  },
});
