/*
 * Reports for each declared skill how much evidence backs it, and sums this up for the worker. The
 * declared skills lead: evidence for a skill that is not declared does not appear, and a declared
 * skill without evidence stays in with counts of 0.
 */
import {
  type EvidenceAnalytics,
  evidenceSourceTypes,
  pendingSourceTypes,
  type SkillEvidenceRow,
  summarizeEvidence,
} from '#features/career/analytics/evidenceAnalytics.records.ts';
import { skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import type { Moment } from '../jobs/announcements.ts';
import { backedSkills, boundedBy } from '../proofs/evidence.ts';
import { declaredSkills } from './skills.ts';

export function evidenceAnalyticsOf({ db, now }: Moment, workerId: string): EvidenceAnalytics {
  const backed = backedSkills(db, workerId, () => true);
  const skills = declaredSkills(db, workerId).map(({ key, name, category }): SkillEvidenceRow => {
    // Matched by the `skillKey` of the evidence records, not by the `key` of the declared skill,
    // which is made by another function. With no match the skill becomes `unproven`.
    const { status, backing = [] } = backed.find((one) => one.key === skillKey(name)) ?? {};
    // Matching and public use are counted on what `boundedBy` gives for source and link together,
    // not on the link alone.
    const consents = backing.map(({ source, link }) => boundedBy(source, link));
    return {
      ...{ skill_key: key, skill_name: name, category },
      evidence_status: status ?? 'unproven',
      evidence_count: backing.length,
      verified_evidence_count: backing.filter(({ isVerified }) => isVerified).length,
      matching_evidence_count: consents.filter((one) => one.use_for_matching).length,
      public_evidence_count: consents.filter((one) => one.visibility === 'public').length,
      source_types: [...new Set(backing.map(({ source }) => source.type))],
    };
  });
  return {
    ok: true,
    worker_profile_id: workerId,
    generated_at: now,
    summary: summarizeEvidence(skills),
    skills,
    coverage: {
      complete: false,
      included_source_types: [...evidenceSourceTypes],
      pending_source_types: [...pendingSourceTypes],
    },
    methodology: {
      evidence_coverage_percent: 'Quota delle competenze dichiarate con almeno una prova attiva.',
      verified_coverage_percent: 'Quota delle competenze dichiarate con una fonte verificata.',
      ranking_effect: 'Nessuno: le prove non cambiano la posizione del profilo.',
    },
  };
}
