/*
 * Fetches the skill evidence of a worker that an authenticated visitor may see, and checks the
 * reply before it is used. The expected shape is built from the inside out: items within skills,
 * skills within the receipt. The descriptor turns a read into a request with `visitOf` and hands
 * it to `getData`, whose call then compares the reply with what was asked.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { always, given, rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  contextType,
  distinct,
  exact,
  nullable,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';
import {
  filledText,
  type LiveService,
  type ProofKindDescriptor,
  visitOf,
} from '../workflow/workflow.records.ts';
import { evidenceType, workerContext } from './catalog.records.ts';

/**
 * The reference must begin with the item's own type and a colon: for type 'education',
 * 'education:7' passes and 'portfolio:7' does not.
 */
const evidenceItem = also(
  exact({
    type: evidenceType,
    source_ref: filledText(400),
    title: filledText(600),
    verification_status: oneOf('linked', 'verified'),
    public_note: nullable(text(0, 400)),
  }),
  ({ type, source_ref }) => source_ref.startsWith(`${type}:`),
);

/**
 * Status and items must agree both ways: 'verified' needs at least one verified item, and
 * 'supported' must have none.
 */
const evidencedSkill = also(
  exact({
    skill_key: filledText(160),
    skill_name: filledText(160),
    evidence_status: oneOf('verified', 'supported'),
    evidence: distinct(wholeList(evidenceItem, 1000, 1), ({ source_ref }) => source_ref),
  }),
  ({ evidence_status, evidence }) =>
    (evidence_status === 'verified') ===
    evidence.some((item) => item.verification_status === 'verified'),
);

export const privacyModel = 'source-visibility-bound-supabase-v1';

/**
 * The limit of 1000 also holds for all skills together. Two skills with 600 items each pass on
 * their own but fail here with 1200. A source listed under two skills counts twice.
 */
export const publicSkillEvidence = exact({
  ok: oneOf(true),
  purpose: oneOf('public'),
  worker_profile_id: text(1),
  view_mode: oneOf('authenticated_visitor'),
  privacy_model: oneOf(privacyModel),
  viewer_context: exact({ context_type: contextType, context_id: text(1) }),
  skills: also(
    distinct(wholeList(evidencedSkill, 80), ({ skill_key }) => skill_key),
    (skills) => skills.reduce((sum, { evidence }) => sum + evidence.length, 0) <= 1000,
  ),
});
export type PublicSkillEvidence = Checked<typeof publicSkillEvidence>;

/**
 * The reply must name the worker and the viewer of the request, so an answer meant for another
 * profile or viewer is not accepted.
 */
export const publicEvidenceCalls = {
  getVisibleEvidence: call<ReturnType<typeof visitOf> & { purpose?: 'public' }>(
    rpc(
      'get_visible_skill_evidence',
      'INVALID_WORKER_CONTEXT',
      [
        workerContext,
        given('purpose', oneOf('public'), 'EVIDENCE_MATCHING_NOT_MIGRATED', 501),
        always({ purpose: 'public' }),
        passed('viewer_context_type', 'viewer_context_id', 'view_mode', 'preview_as_visitor'),
      ],
      { members: 'any' },
    ),
  )
    .replies(publicSkillEvidence, 'INVALID_PUBLIC_EVIDENCE_RECEIPT')
    .where(
      ({ worker_profile_id, viewer_context }, asked) =>
        worker_profile_id === asked.context_id &&
        viewer_context.context_type === asked.viewer_context_type &&
        viewer_context.context_id === asked.viewer_context_id,
    ),
};

export interface PublicEvidenceService extends LiveService {
  getData: Operations<typeof publicEvidenceCalls>['getVisibleEvidence'];
}

export const publicSkillEvidenceDescriptor: ProofKindDescriptor<
  PublicEvidenceService,
  PublicSkillEvidence
> = {
  key: 'public-skill-evidence',
  list: (service, read) => service.getData({ ...visitOf(read), purpose: 'public' }, read.guard),
};
