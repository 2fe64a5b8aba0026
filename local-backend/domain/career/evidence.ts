import {
  type EvidenceAnalytics,
  evidenceSourceTypes,
  pendingSourceTypes,
  type SkillEvidenceRow,
  summarizeEvidence,
} from '#features/career/analytics/evidenceAnalytics.records.ts';
import type { Moment } from '../jobs/announcements.ts';
import { declaredSkills } from './skills.ts';

export function evidenceAnalyticsOf({ db, now }: Moment, workerId: string): EvidenceAnalytics {
  const skills = declaredSkills(db, workerId).map(
    ({ key, name, category }): SkillEvidenceRow => ({
      ...{ skill_key: key, skill_name: name, category },
      evidence_status: 'unproven',
      evidence_count: 0,
      verified_evidence_count: 0,
      matching_evidence_count: 0,
      public_evidence_count: 0,
      source_types: [],
    }),
  );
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
