/*
 * Keeps a company's selection of workers for each opportunity path: saving one, adding notes and
 * moving them between stages. Reading gives either the whole selection or one worker with notes. A
 * change goes through `apply`, which checks and writes, and then `receipt`, which reads the worker
 * again. Both use `oneTalent`, so a worker who can no longer be reached can't be changed either.
 */
import {
  type Checked,
  either,
  exact,
  flag,
  having,
  integer,
  list,
  oneOf,
  optional,
  text,
  uuidString,
} from '#core/data/exact.ts';
import {
  isDecisionStage,
  maxNoteLength,
  noteType,
  noteVisibility,
  pipelineNote,
  pipelineReason,
  pipelineStage,
  rawPipelineItem,
} from '#features/network/pipeline/pipeline.records.ts';
import { filledText } from '#features/network/radar/radar.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { type Context, mayAct } from '../../domain/contexts.ts';
import { pageOf, pagingMembers, pathMembers } from '../../domain/radar/pages.ts';
import { notesOn, savedTalents } from '../../domain/radar/pipeline.ts';
import { companyRadar, reachableTalent } from '../../domain/radar/talents.ts';

const ofCompany = { ...pathMembers, context_type: oneOf('company') };
/**
 * `expected_revision` is the revision the sender last saw, with 0 for a worker not saved yet.
 */
const ofTalent = { ...ofCompany, talent_context_id: text(1, 120), expected_revision: integer(0) };

const listing = exact({
  ...ofCompany,
  ...pagingMembers,
  action: oneOf('list'),
  talent_context_id: optional(text(1, 120)),
});
const saving = exact({
  ...ofTalent,
  action: oneOf('save'),
  source: oneOf('radar'),
  client_request_id: uuidString,
});
const noting = exact({
  ...ofTalent,
  action: oneOf('note'),
  note: filledText(maxNoteLength),
  visibility: noteVisibility,
  note_type: noteType,
  client_request_id: uuidString,
});
/**
 * Confirmation and reason are optional here because just some stages need them; `decisionOf`
 * insists on them there.
 */
const moving = exact({
  ...ofTalent,
  action: oneOf('stage'),
  stage: pipelineStage,
  human_review_confirmed: optional(flag),
  decision_reason_code: optional(pipelineReason),
  decision_internal_note: optional(text(0, maxNoteLength)),
});
/**
 * Kept apart from the listing so that `Change` covers writes alone.
 */
const change = either(saving, either(noting, moving));
const command = either(listing, change);
const answer = having({
  pipeline: list(rawPipelineItem),
  notes: list(pipelineNote),
  note_id: optional(uuidString),
});

type Change = Checked<typeof change>;
type Call = Tools & { account: Account; context: Context; payload: Checked<typeof command> };

function head({ db, context, payload }: Call) {
  const { context_type, context_id, opportunity_scope } = payload;
  const { participation } = companyRadar(db, context.id);
  const can_manage = mayAct(context);
  return { ok: true, context_type, context_id, opportunity_scope, participation, can_manage };
}

function everyTalent(call: Call, asked: Checked<typeof listing>) {
  const { context_id, opportunity_scope } = asked;
  const { consent_revision } = companyRadar(call.db, context_id);
  const { items, ...end } = pageOf(savedTalents(call.db, context_id, opportunity_scope), asked, {
    list: { context_id, opportunity_scope, account_id: call.account.id, consent_revision },
    idOf: ({ id }) => id,
  });
  // Notes belong to the view of one worker; here they stay empty to keep the same shape of answer.
  return { ...head(call), pipeline: items, notes: [], notes_has_more: false, ...end };
}

function oneTalent(call: Call, talent_context_id: string) {
  const { db, context, account, payload } = call;
  const worker =
    reachableTalent(db, context.id, talent_context_id, payload.opportunity_scope) ??
    refuse(404, 'talent_not_found');
  // Holds no item while the worker isn't saved. The worker is still returned then, so that the
  // company can look before saving.
  const pipeline = savedTalents(db, context.id, payload.opportunity_scope, talent_context_id);
  return {
    ...head(call),
    ...{ talent_context_id, worker, pipeline, has_more: false, next_cursor: null },
    ...notesOn(db, pipeline[0]?.id, account.id),
  };
}

function decisionOf(sent: Checked<typeof moving>, now: string) {
  // Moving to a stage that is no decision clears the reason, note and time of an earlier one.
  if (!isDecisionStage(sent.stage)) {
    return { decision_reason_code: null, decision_internal_note: null, decision_at: null };
  }
  // A confirmation sent as false counts as missing. The note may be left out, and is then stored
  // as empty text and not as null.
  const { human_review_confirmed, decision_reason_code, decision_internal_note = '' } = sent;
  if (!human_review_confirmed || !decision_reason_code) refuse(422, 'human_review_required');
  const note = decision_internal_note.trim();
  return { decision_reason_code, decision_internal_note: note, decision_at: now };
}

/** Gives the id of the note, if it added one. */
function apply(call: Call, sent: Change): string | undefined {
  const { db, context, account, now } = call;
  const { talent_context_id: worker_id, opportunity_scope } = sent;
  const [item] = oneTalent(call, worker_id).pipeline;
  // An unsaved worker counts as revision 0. With a saved one at 3, a change that expects 2 is
  // refused, since someone else changed the item in between.
  if ((item?.revision ?? 0) !== sent.expected_revision) refuse(409, 'talent_changed');
  if (sent.action === 'save') {
    // Reached when the sender knew the current revision and saves all the same.
    if (item) refuse(409, 'talent_already_saved');
    db.insert('radar_pipeline', {
      id: newId(),
      company_id: context.id,
      worker_id,
      opportunity_scope,
    });
    return undefined;
  }
  if (!item) refuse(404, 'talent_not_saved');
  // Notes raise the revision as well as stages: after a note takes it from 3 to 4, a move prepared
  // at 3 gets a 409.
  db.update('radar_pipeline', item.id, { revision: item.revision + 1 });
  if (sent.action === 'stage') {
    if (sent.stage === item.stage) refuse(422, 'same_stage');
    db.update('radar_pipeline', item.id, { stage: sent.stage, ...decisionOf(sent, now) });
    return undefined;
  }
  const id = newId();
  db.insert('radar_pipeline_note', {
    ...{ id, item_id: item.id, account_id: account.id, created_at: now },
    ...{ note: sent.note.trim(), visibility: sent.visibility, note_type: sent.note_type },
  });
  return id;
}

/**
 * Reads after the change, so it carries the new revision and stage. For a repeat it shows the
 * worker as they are now, not as they were the first time.
 */
function receipt(call: Call, sent: Change, note_id: string | undefined, duplicate: boolean) {
  const talent = oneTalent(call, sent.talent_context_id);
  return {
    ...talent,
    ...{ action: sent.action, item_id: talent.pipeline[0]?.id, note_id, duplicate },
    ...(sent.action !== 'stage' && { client_request_id: sent.client_request_id }),
  };
}

export default defineProcedure({
  name: 'manage_company_talent_pipeline',
  actor: 'context',
  // Any role may list; `can_manage` in the answer tells whether this member can also make changes.
  anyRole: ({ action }) => action === 'list',
  accepts: command,
  check: answer,
  // A move has no request id. Sending it twice is caught by the revision instead, which the first
  // one has raised.
  idempotency: (payload) => ('client_request_id' in payload ? payload.client_request_id : null),
  handler(call): Checked<typeof answer> {
    const { payload } = call;
    if (payload.action === 'list') {
      const { talent_context_id } = payload;
      return talent_context_id ? oneTalent(call, talent_context_id) : everyTalent(call, payload);
    }
    const noteId = apply(call, payload);
    // Only the company: the worker must not learn that they are in a selection.
    call.hint(notifications, call.context.id);
    return receipt(call, payload, noteId, false);
  },
  // The id of the note is the one thing that can't be read back later, so nothing else is kept.
  remember: ({ note_id }) => ({ note_id }),
  // The cast holds because a listing has no request id, and so never comes back as a repeat.
  again: (call) => receipt(call, call.payload as Change, call.first.note_id, true),
});
