/*
 * Describes a valid progress reply and derives the TypeScript types from the same rules, so that
 * the check at run time and the types cannot drift apart. Field rules cover single values, while
 * the functions given to `also` make sure that related numbers agree. validateWorkerProgress
 * applies the whole rule and ties the reply to the worker asked for; closestMilestones then picks
 * from the milestones of such a reply.
 */
import { codeError } from '#core/data/errors.ts';
import {
  also,
  type Checked,
  count,
  dateTime,
  exact,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  readReply,
  text,
} from '#core/data/exact.ts';
import {
  emptyList,
  inOrder,
  isScoredEvenly,
  namedProfile,
  no,
  none,
  percentOf,
  profileCompletenessItems,
  yes,
} from '../figures/figures.records.ts';

/**
 * The list goes to inOrder for the milestones, while total_milestones is fixed at 7 on its own.
 * Adding or removing a key therefore needs both places changed.
 */
export const progressMilestoneKeys = [
  'identity_ready',
  'profile_70',
  'profile_100',
  'skills_1',
  'skills_5',
  'experience_1',
  'portfolio_1',
] as const;

/** Not measured, so they are null and never zero. */
export const unmeasuredMetrics = [
  'applications',
  'accepted_applications',
  'completed_agreements',
  'reviews',
  'average_rating',
  'posts',
  'reels',
  'radar',
  'connections',
] as const;

/**
 * Text that may be missing, so the views supply a fallback, as with `milestone.title ?? ''`.
 */
const words = maybe(text());

/**
 * The derived fields must agree with the counts. With current 3 and target 5, progress_percent
 * must be what percentOf(3, 5) gives and earned must be false; at 5 of 5 earned must be true. The
 * target starts at 1, so zero cannot be a goal.
 */
const milestone = also(
  having({
    key: text(),
    current: count,
    target: integer(1),
    progress_percent: count,
    earned: flag,
    verified: no,
    earned_at: none,
    title: words,
    description: words,
    category: words,
    rarity: words,
  }),
  ({ current, target, progress_percent, earned }) =>
    current <= target &&
    progress_percent === percentOf(current, target) &&
    earned === (current === target),
);

/**
 * Unlike a milestone, this has no check between its fields: current may exceed target, and
 * completed may disagree with both. ProgressFocusItem copes with that when it draws.
 */
const focusItem = having({
  key: words,
  title: words,
  description: words,
  current: maybe(count),
  target: maybe(count),
  completed: maybe(flag),
  action: words,
});

/**
 * The closing check compares parts that repeat each other. With a checklist score of 70 and three
 * earned milestones, the summary must say 70 twice and 3, and the profile id must equal
 * context_id. The names in unmeasuredMetrics are spread into `none` rules, so a metric that starts
 * to carry a number is refused until it leaves that list.
 */
export const workerProgress = also(
  exact({
    ok: yes,
    context_type: oneOf('worker'),
    context_id: text(1),
    profile: namedProfile,
    summary: having({
      profile_completeness: count,
      progress_percent: count,
      score: none,
      max_score: none,
      level: none,
      total_milestones: oneOf(7),
      earned_milestones: count,
      title: words,
    }),
    checklist: also(
      having({
        total_count: oneOf(10),
        completed_count: count,
        score: count,
        items: inOrder(
          having({ key: text(), complete: flag, label: text(), section: text() }),
          profileCompletenessItems,
        ),
      }),
      isScoredEvenly,
    ),
    dimensions: emptyList,
    milestones: inOrder(milestone, progressMilestoneKeys),
    focus: having({
      total_count: oneOf(1),
      completed_count: maybe(count),
      items: list(focusItem, 1, 1),
    }),
    metrics: having({
      skills: count,
      experiences: count,
      portfolio_items: count,
      certifications: count,
      ...Object.fromEntries(unmeasuredMetrics.map((name) => [name, none])),
    }),
    recent_activity: emptyList,
    coverage: having({
      profile: yes,
      skills: yes,
      complete: no,
      global_level: no,
      historical_activity: no,
      source: oneOf('current_supabase_profile'),
      observed_at: dateTime,
    }),
    generated_at: dateTime,
  }),
  ({ context_id, profile, summary, checklist, milestones }) =>
    profile.id === context_id &&
    summary.profile_completeness === checklist.score &&
    summary.progress_percent === checklist.score &&
    summary.earned_milestones === milestones.filter(({ earned }) => earned).length,
);

export type WorkerProgress = Checked<typeof workerProgress>;
export type Milestone = Checked<typeof milestone>;
export type FocusItem = Checked<typeof focusItem>;

export function validateWorkerProgress(reply: unknown, workerId: string): WorkerProgress {
  const progress = readReply(workerProgress, reply);
  // A reply about another worker ends in the same error as a malformed one, so the caller cannot
  // show someone else's progress by mistake.
  if (progress?.context_id === workerId) return progress;
  throw codeError('INVALID_WORKER_PROGRESS');
}

/**
 * Earned milestones go first, otherwise those at 100 would take the three places. The sort is
 * stable, so equal percentages keep their order: 40, 80, 60, 80 gives the first 80, the second 80,
 * then 60. The input array is left unchanged.
 */
export const closestMilestones = (milestones: readonly Milestone[]) =>
  milestones
    .filter(({ earned }) => !earned)
    .toSorted((one, other) => other.progress_percent - one.progress_percent)
    .slice(0, 3);
