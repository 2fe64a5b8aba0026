/*
 * Answers a viewer who asks which evidence stands behind a worker's skills. The handler first
 * settles the viewer's standing and the sections open to them, then gathers the backed skills
 * through a visibility filter drawn from that standing, and last maps them to the public reply.
 */
import { exact, oneOf, text } from '#core/data/exact.ts';
import { sourceKey } from '#features/proofs/evidence/catalog.records.ts';
import {
  privacyModel,
  type PublicSkillEvidence,
  publicSkillEvidence,
} from '#features/proofs/evidence/publicEvidence.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { backedSkills } from '../../domain/proofs/evidence.ts';
import { requireSight } from '../../domain/workers/sight.ts';
import { visitingMembers } from '../../domain/workers/targets.ts';

const question = exact({
  ...visitingMembers,
  purpose: oneOf('public'),
  context_type: oneOf('worker'),
  context_id: text(1, 120),
});

export default defineProcedure({
  name: 'get_visible_skill_evidence',
  actor: 'viewer',
  accepts: question,
  check: publicSkillEvidence,
  handler({ db, context, payload }): PublicSkillEvidence {
    const { context_id: workerId, preview_as_visitor } = payload;
    const { standing, sections } = requireSight(db, context, workerId, preview_as_visitor);
    // A stranger reaches links marked public, and every other standing also those marked
    // followers. A link with any other visibility is left out, even for the closest viewer.
    const reached = standing === 'stranger' ? ['public'] : ['public', 'followers'];
    // A closed section gives an empty list and not a refusal, and the evidence is then not read at
    // all.
    const skills = sections.technical_skills
      ? backedSkills(db, workerId, ({ visibility }) => reached.includes(visibility))
      : [];
    // An empty public_note goes out as null.
    return {
      ok: true,
      purpose: 'public',
      worker_profile_id: workerId,
      view_mode: 'authenticated_visitor',
      privacy_model: privacyModel,
      viewer_context: { context_type: context.type, context_id: context.id },
      skills: skills.map(({ key, name, status, backing }) => ({
        skill_key: key,
        skill_name: name,
        evidence_status: status,
        evidence: backing.map(({ link, source, isVerified }) => ({
          type: source.type,
          source_ref: sourceKey(source),
          title: source.title,
          verification_status: isVerified ? 'verified' : 'linked',
          public_note: link.public_note || null,
        })),
      })),
    };
  },
});
