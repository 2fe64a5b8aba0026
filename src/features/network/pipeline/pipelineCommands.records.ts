/*
 * Turns a person's choice into a command for the talent pipeline and checks that the reply proves
 * the change took place. A command is built from the last verified page, which supplies the talent
 * and the revision it expects to replace. The reply to a change is parsed like any other page and
 * then compared with the command that was sent. Listing and changing share one remote procedure,
 * and the action decides which of the two checks applies.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { rpc } from '#backend/operation.records.ts';
import { oneOf } from '#core/data/exact.ts';
import { isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { type Cursor, onPath, type OnPath } from '../radar/radar.records.ts';
import {
  failPipelineReceipt,
  isDecisionStage,
  maxNoteLength,
  parsePipelineReceipt,
  pipelineReason,
  type PipelineStage,
  pipelineText,
  type TalentPipelineNote,
  type TalentPipelinePage,
} from './pipeline.records.ts';

interface Noting {
  action: 'note';
  note: string;
  visibility: TalentPipelineNote['visibility'];
}
interface Moving {
  action: 'stage';
  stage: PipelineStage;
  human_review_confirmed?: boolean;
  decision_reason_code?: string;
  decision_internal_note?: string;
}
/** What a person asks for. */
export type PipelineChoice = { action: 'save' } | Noting | Moving;

/**
 * A save or a note carries a client_request_id that the reply must repeat. A stage change has none
 * and is confirmed by its revision and resulting stage instead.
 */
export type PipelineCommand = { talent_context_id: string; expected_revision: number } & (
  | { action: 'save'; source: 'radar'; client_request_id: string }
  | (Noting & { note_type: 'general'; client_request_id: string })
  | Moving
);

/**
 * Runs only for a move to a decision stage. A missing confirmation or unknown reason throws a
 * plain Error with a message in Italian, before anything is sent. A missing internal note becomes
 * an empty string, the same form that parsing gives it, so the two can be compared afterwards.
 */
function decisionOf(choice: Moving) {
  const { human_review_confirmed, decision_reason_code, decision_internal_note = '' } = choice;
  if (!human_review_confirmed || !pipelineReason(decision_reason_code)) {
    throw new Error('Conferma la revisione umana e scegli una motivazione.');
  }
  return {
    human_review_confirmed,
    decision_reason_code,
    decision_internal_note: pipelineText(decision_internal_note, maxNoteLength, false),
  };
}

/**
 * Needs a page of one talent, with the right to manage and active participation. A list page has a
 * null worker, and undefined is not equal to a null talentId, so it fails too.
 */
export function buildPipelineCommand(
  { canManage, participation, worker, items: [item] }: TalentPipelinePage,
  talentId: string | null,
  choice: PipelineChoice,
): PipelineCommand {
  if (!canManage || participation !== 'active' || worker?.id !== talentId) failPipelineReceipt();
  // Stored entries start at revision 1, so 0 stands for a talent who is not saved yet.
  const about = { talent_context_id: worker.id, expected_revision: item?.revision ?? 0 };
  const client_request_id = crypto.randomUUID();
  if (choice.action === 'save' && !item) {
    return { action: 'save', ...about, source: 'radar', client_request_id };
  }
  // The trimmed note comes after the spread of choice and must stay there, or the untrimmed text
  // would overwrite it.
  if (choice.action === 'note' && item) {
    const note = pipelineText(choice.note, maxNoteLength);
    return { ...choice, ...about, note, note_type: 'general', client_request_id };
  }
  if (choice.action === 'stage' && item && choice.stage !== item.stage) {
    const { action, stage } = choice;
    // For other stages the spread of false adds nothing, so a reason left over in the choice is
    // not sent.
    return { action, ...about, stage, ...(isDecisionStage(stage) && decisionOf(choice)) };
  }
  // Reached when the choice does not fit the page: saving a talent twice, noting on one who is not
  // saved, or moving to the stage they already have.
  return failPipelineReceipt();
}

function confirms(reply: PlainRecord, page: TalentPipelinePage, sent: PipelineCommand): boolean {
  const [item] = page.items;
  if (!item || reply.action !== sent.action || reply.item_id !== item.id) return false;
  if (typeof reply.duplicate !== 'boolean') return false;
  // The entry must have moved by exactly one step: a command that expected 3 is confirmed by 4,
  // and a first save that expected 0 by 1.
  const isNext = item.revision === sent.expected_revision + 1;
  if (sent.action === 'stage') {
    const hasDecision =
      item.decision_reason_code === sent.decision_reason_code &&
      item.decision_internal_note === sent.decision_internal_note;
    // The reason and internal note are compared only when the command carried a decision.
    return isNext && item.stage === sent.stage && (!sent.human_review_confirmed || hasDecision);
  }
  if (reply.client_request_id !== sent.client_request_id) return false;
  // A repeated command is answered with the talent as they are now.
  if (sent.action === 'save') return reply.duplicate || (isNext && item.stage === 'saved');
  // The note is looked up by the id in the reply, then its text, visibility and author are
  // compared. For a duplicate the id is enough, since the note may no longer be among those shown.
  const added = page.notes.find(({ id }) => id === reply.note_id);
  const isAdded = added?.note === sent.note && added.visibility === sent.visibility && added.mine;
  return isUuidString(reply.note_id) && (reply.duplicate || (isNext && isAdded));
}

/**
 * Commands name their talent, so the reply is parsed under the rules for a single talent. The raw
 * data is still needed afterwards because action, item_id, duplicate and note_id are not part of
 * the parsed page.
 */
export function checkPipelineMutation(data: unknown, sent: OnPath & PipelineCommand) {
  const page = parsePipelineReceipt(data, sent);
  return confirms(data as PlainRecord, page, sent) ? page : failPipelineReceipt();
}

type Listing = { action: 'list'; talent_context_id?: string; limit?: number; cursor?: Cursor };

export const pipelineCalls = {
  manageCompanyTalentPipeline: call<OnPath & (Listing | PipelineCommand)>(
    rpc('manage_company_talent_pipeline', 'INVALID_PIPELINE_SCOPE', [
      ...onPath(oneOf('company'), 'INVALID_PIPELINE_SCOPE'),
      passed('action', 'talent_context_id', 'limit', 'cursor'),
      passed('expected_revision', 'client_request_id', 'source', 'note', 'note_type', 'visibility'),
      passed('stage', 'human_review_confirmed', 'decision_reason_code', 'decision_internal_note'),
    ]),
  ).readsWith((data, sent) =>
    sent.action === 'list' ? parsePipelineReceipt(data, sent) : checkPipelineMutation(data, sent),
  ),
};
export type PipelineService = Operations<typeof pipelineCalls>;
