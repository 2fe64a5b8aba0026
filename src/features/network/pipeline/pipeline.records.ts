/*
 * Checks replies about the talents a company has saved and reduces them to the shape the screens
 * use. A reply is first held as a whole to the request that was sent, then each saved talent is
 * read again for company, path and worker, and each worker is cut down to a short summary. A reply
 * that breaks these rules throws instead of giving a partial page. The stage, reason and text
 * rules are shared with the code that builds and confirms changes, so both sides judge a value the
 * same way.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  ifGiven,
  integer,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import {
  answering,
  filledText,
  leadsOn,
  type OnPath,
  pageEnd,
  participation,
  radarPageSize,
} from '../radar/radar.records.ts';
import { checkRadarWorker } from '../radar/radarWorker.records.ts';

/**
 * The keys are the single source for both the type and the runtime check below, so adding or
 * removing a stage here changes what a reply may contain as well as what is shown.
 */
export const pipelineStageLabels = {
  saved: 'Salvato',
  contacted: 'Contattato',
  interviewing: 'Colloquio',
  shortlisted: 'Selezionato',
  hired: 'Assunto',
  rejected: 'Non prosegue',
  archived: 'Archiviato',
};
export type PipelineStage = keyof typeof pipelineStageLabels;
/**
 * Object.keys is typed as string[], so the cast is what keeps the checked value a PipelineStage.
 */
export const pipelineStage = oneOf(...(Object.keys(pipelineStageLabels) as PipelineStage[]));

/** These need a reason, and a person who says that they reviewed it. */
export const isDecisionStage = (stage: string) => stage === 'rejected' || stage === 'archived';

/**
 * These keys also feed both a type and a check. A rejected or archived talent whose reason has no
 * entry here makes the whole reply fail.
 */
export const pipelineReasonLabels = {
  mandatory_requirement_missing: 'Requisito obbligatorio assente',
  availability_incompatible: 'Disponibilità incompatibile',
  position_filled: 'Posizione coperta',
  application_not_progressed: 'Selezione non proseguita',
  other_internal: 'Altra motivazione interna',
};
export type PipelineReason = keyof typeof pipelineReasonLabels;
export const pipelineReason = oneOf(...(Object.keys(pipelineReasonLabels) as PipelineReason[]));

export const maxNoteLength = 2000;
/**
 * Applies when one talent is asked for; a reply for the list may carry no notes at all.
 */
export const maxShownNotes = 100;
export const noteVisibility = oneOf('private', 'team');
export const noteType = oneOf('general', 'screening', 'interview', 'follow_up', 'decision');

const code = 'INVALID_PIPELINE_RECEIPT';
/**
 * Declared as never so that TypeScript treats the code after a call as unreachable on the failing
 * branch, which is what lets callers go on without further null checks.
 */
export function failPipelineReceipt(): never {
  throw createBackendError(503, code);
}

/**
 * The length is checked on the value as given and the trim comes after. With isRequired false an
 * empty string is accepted.
 */
export const pipelineText = (value: unknown, max: number, isRequired = true): string =>
  checkReply(isRequired ? filledText(max) : text(0, max), value, code).trim();

/**
 * A decision stage must come with a known reason and a string decision_at: 'rejected' with a null
 * decision_at fails, while 'saved' with the same null passes. The worker is let through unchecked
 * because checking it needs the path and the id, which readItem supplies.
 */
export const rawPipelineItem = also(
  having({
    id: uuidString,
    company_context_id: text(1),
    worker_profile_id: text(1),
    opportunity_scope: opportunityScope,
    source: oneOf('radar'),
    stage: pipelineStage,
    revision: integer(1),
    decision_reason_code: optional(anything),
    decision_at: optional(anything),
    decision_internal_note: ifGiven(nullable(text(0, maxNoteLength))),
    worker: optional(anything),
  }),
  ({ stage, decision_reason_code, decision_at }) =>
    !isDecisionStage(stage) ||
    (pipelineReason(decision_reason_code) && typeof decision_at === 'string'),
);

/**
 * A private note may only reach the person who wrote it. One with visibility 'private' and mine
 * false fails the check, and the reply with it.
 */
export const pipelineNote = also(
  having({
    id: uuidString,
    note: filledText(maxNoteLength),
    visibility: noteVisibility,
    note_type: noteType,
    mine: flag,
    created_date: text(),
  }),
  ({ visibility, mine }) => mine || visibility === 'team',
);
export type TalentPipelineNote = Checked<typeof pipelineNote>;

/**
 * Holds the worker to the expected path and id before copying six of its fields, so the rest of
 * the radar profile does not travel further. The name is required, limited to 160 and trimmed.
 */
function pipelineWorkerSummary(value: unknown, path: RadarPath, expectedId: string) {
  const worker = checkRadarWorker(value, path, expectedId);
  const { id, context_type, avatar_asset_id, full_name, job_title, location } = worker;
  const name = pipelineText(full_name, 160);
  return { id, context_type, avatar_asset_id, full_name: name, job_title, location };
}

/**
 * The presence of talent_context_id is what turns a request for the list into a request for one
 * talent.
 */
type Asked = OnPath & { talent_context_id?: string };

/**
 * Drops decision_at, which was needed only for the stage rule, and refuses a talent of another
 * company or path. When no single talent was asked for, the worker id is compared with itself and
 * so passes; otherwise it must be the one requested. A missing or null internal note becomes an
 * empty string, which later comparisons rely on.
 */
function readItem(raw: Checked<typeof rawPipelineItem>, sent: Asked) {
  const { decision_at: _at, ...item } = raw;
  const { opportunity_scope: path, worker_profile_id: workerId } = item;
  const isOurs = item.company_context_id === sent.context_id && path === sent.opportunity_scope;
  if (!isOurs || workerId !== (sent.talent_context_id ?? workerId)) failPipelineReceipt();
  return {
    ...item,
    decision_internal_note: item.decision_internal_note?.trim() ?? '',
    worker: pipelineWorkerSummary(item.worker, path, workerId),
  };
}

/** The list of saved talents, or one talent with the notes on them. */
export function parsePipelineReceipt(data: unknown, sent: Asked) {
  const { context_id, opportunity_scope, talent_context_id: talent } = sent;
  // The limits follow the request: one talent allows 1 saved entry and up to 100 notes, the list
  // allows a page of entries and 0 notes. Ids must not repeat in either.
  const members = having({
    ...answering(sent),
    can_manage: flag,
    participation,
    pipeline: distinct(wholeList(rawPipelineItem, talent ? 1 : radarPageSize), ({ id }) => id),
    notes: distinct(wholeList(pipelineNote, talent ? maxShownNotes : 0), ({ id }) => id),
    notes_has_more: flag,
    talent_context_id: optional(anything),
    worker: optional(anything),
    ...pageEnd,
  });
  // Ties fields together that are valid on their own. Without active participation the reply must
  // be empty, so 'paused' with one entry fails. A reply for one talent must name that talent and
  // have no next page, and a further page needs a cursor with a string consent_revision.
  const rule = also(members, (one) => {
    const last = { account_id: sent.expected_account_id, id: one.pipeline.at(-1)?.id };
    return (
      (one.participation === 'active' || one.pipeline.length + one.notes.length === 0) &&
      (talent ? one.talent_context_id === talent && !one.has_more : !one.notes_has_more) &&
      leadsOn(one, { context_id, opportunity_scope, ...last }) &&
      (!one.has_more || typeof one.next_cursor?.consent_revision === 'string')
    );
  });
  const reply = checkReply(rule, data, code);
  // The top-level worker is separate from the entries, so a talent who is not saved yet comes back
  // with no items but with a worker. The first save depends on that.
  return {
    items: reply.pipeline.map((item) => readItem(item, sent)),
    notes: reply.notes.map((note) => ({ ...note, note: note.note.trim() })),
    notesMore: reply.notes_has_more,
    canManage: reply.can_manage,
    participation: reply.participation,
    worker: talent ? pipelineWorkerSummary(reply.worker, opportunity_scope, talent) : null,
    hasMore: reply.has_more,
    nextCursor: reply.next_cursor,
  };
}
export type TalentPipelinePage = ReturnType<typeof parsePipelineReceipt>;
