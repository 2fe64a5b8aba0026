/*
 * Builds a worker's progress from the current profile: a checklist, seven milestones, one thing to
 * focus on and a few counts. The handler first derives the checklist and the counts, then passes
 * them to milestonesOf and focusOf, so the parts of one answer agree with each other. Nothing is
 * stored here: a milestone is worked out anew at each request and is lost again if the profile
 * shrinks.
 */
import { exact } from '#core/data/exact.ts';
import { percentOf } from '#features/career/figures/figures.records.ts';
import {
  type FocusItem,
  type Milestone,
  progressMilestoneKeys,
  unmeasuredMetrics,
  type WorkerProgress,
  workerProgress,
} from '#features/career/progress/progress.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { completenessOf, namedProfileOf } from '../../domain/career/completeness.ts';
import { declaredSkills } from '../../domain/career/skills.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { editorProjection, ownWorkerId } from '../../domain/workerEditor/ownProfile.ts';

type Checklist = ReturnType<typeof completenessOf>;
type Metrics = Record<'skills' | 'experiences' | 'portfolio_items', number>;
type Key = (typeof progressMilestoneKeys)[number];

/**
 * Typed by Key, so a new milestone key does not compile until it has its texts here and its goal
 * in milestonesOf.
 */
const milestoneTexts: Record<Key, [title: string, description: string]> = {
  identity_ready: ['Presentazioni fatte', 'Il profilo dice chi sei e che lavoro fai.'],
  profile_70: ['Profilo solido', 'Completa almeno 7 dei 10 elementi essenziali.'],
  profile_100: ['Profilo completo', 'Completa tutti gli elementi essenziali.'],
  skills_1: ['Prima competenza', 'Indica una cosa che sai fare.'],
  skills_5: ['Cinque competenze', 'Racconta il tuo mestiere con cinque competenze.'],
  experience_1: ['Prima esperienza', 'Aggiungi un lavoro al tuo percorso.'],
  portfolio_1: ['Primo progetto', 'Mostra un lavoro nel portfolio.'],
};

/**
 * Sets what the profile has reached against each goal, in the order of progressMilestoneKeys. With
 * three skills, skills_5 gives current 3 of 5, 60 percent, not earned.
 */
function milestonesOf({ items, completed_count }: Checklist, metrics: Metrics): Milestone[] {
  // The first checklist item has to be the identity one, since identity_ready reads it by
  // position. The targets 7 and 10 count checklist items and assume a list of ten, as the texts
  // above do.
  const goals: Record<Key, [reached: number, target: number, category: string, rarity: string]> = {
    identity_ready: [Number(items[0]!.complete), 1, 'profile', 'common'],
    profile_70: [completed_count, 7, 'profile', 'rare'],
    profile_100: [completed_count, 10, 'profile', 'epic'],
    skills_1: [metrics.skills, 1, 'skills', 'common'],
    skills_5: [metrics.skills, 5, 'skills', 'rare'],
    experience_1: [metrics.experiences, 1, 'evidence', 'common'],
    portfolio_1: [metrics.portfolio_items, 1, 'evidence', 'rare'],
  };
  return progressMilestoneKeys.map((key) => {
    const [reached, target, category, rarity] = goals[key];
    const [title, description] = milestoneTexts[key];
    // Capped at the target, so eight skills show as 5 of 5 and the percentage stops at 100. The
    // test for earned below relies on this cap, since it compares for equality.
    const current = Math.min(reached, target);
    return {
      ...{ key, title, description, category, rarity, current, target },
      progress_percent: percentOf(current, target)!,
      earned: current === target,
      verified: false,
      earned_at: null,
    };
  });
}

/**
 * Names the checklist items still open, in lower case because they continue a sentence. With none
 * open, the item counts as completed and the text turns to keeping the profile up to date.
 */
function focusOf({ items, completed_count, total_count }: Checklist): FocusItem {
  const open = items.filter(({ complete }) => !complete).map(({ label }) => label.toLowerCase());
  const completed = open.length === 0;
  return {
    key: 'profile',
    title: completed ? 'Tieni aggiornato il profilo' : 'Completa il profilo',
    description: completed
      ? 'Gli elementi essenziali ci sono tutti.'
      : `Da aggiungere: ${open.join(', ')}.`,
    current: completed_count,
    target: total_count,
    completed,
    action: 'profile',
  };
}

/**
 * The limits belong to the higher title: 70 is already Profilo solido, 69 and 40 are A buon punto,
 * 39 is Inizio. The full score is tested first because it would also pass the test for 70.
 */
function titleOf(score: number): string {
  if (score === 100) return 'Profilo completo';
  if (score >= 70) return 'Profilo solido';
  return score >= 40 ? 'A buon punto' : 'Inizio';
}

const asked = exact(actingMembers);

export default defineProcedure({
  name: 'get_worker_progress_data',
  actor: 'context',
  accepts: asked,
  check: workerProgress,
  handler({ db, context, now }): WorkerProgress {
    const id = ownWorkerId(context);
    const { profile } = editorProjection({ db, now }, id);
    const checklist = completenessOf(profile);
    // A list absent from the profile counts as 0, while the unmeasured metrics are null, so that
    // nobody reads them as a count of nothing. Skills are counted by declaredSkills instead of by
    // the length of a profile list.
    const metrics = {
      skills: declaredSkills(db, id).length,
      experiences: profile.work_experiences?.length ?? 0,
      portfolio_items: profile.portfolio_items?.length ?? 0,
      certifications: profile.certifications?.length ?? 0,
      ...Object.fromEntries(unmeasuredMetrics.map((name) => [name, null])),
    };
    const milestones = milestonesOf(checklist, metrics);
    const focus = focusOf(checklist);
    // The score of the checklist serves as both profile_completeness and progress_percent, and
    // there is no separate score or level. The focus has one item, so its completed_count is 0 or
    // 1. The total of 7 is written out and has to follow the number of milestone keys.
    return {
      ok: true,
      context_type: 'worker',
      context_id: id,
      profile: namedProfileOf(profile),
      summary: {
        title: titleOf(checklist.score),
        profile_completeness: checklist.score,
        progress_percent: checklist.score,
        score: null,
        max_score: null,
        level: null,
        total_milestones: 7,
        earned_milestones: milestones.filter(({ earned }) => earned).length,
      },
      checklist,
      dimensions: [],
      milestones,
      focus: { total_count: 1, completed_count: Number(focus.completed), items: [focus] },
      metrics,
      recent_activity: [],
      coverage: {
        profile: true,
        skills: true,
        complete: false,
        global_level: false,
        historical_activity: false,
        source: 'current_supabase_profile',
        observed_at: now,
      },
      generated_at: now,
    };
  },
});
