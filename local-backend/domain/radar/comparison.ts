/*
 * Holds what a worker declares against what an opportunity asks, one criterion at a time, with a
 * status in words and no total. compare puts categories first, then location, then the required
 * skills, and leaves out the first two when the opportunity does not state them. Missing
 * information on the worker's side becomes unknown instead of a mismatch. The town and category
 * tests are exported, so other code can apply the same notion of likeness.
 */
import { plain } from '#core/data/plain.ts';
import { textOf } from '#features/network/radar/radarLabels.records.ts';
import {
  declaredSkill,
  type RadarComparison,
  type RadarCriterion,
  radarSkillEvidenceStatus,
  type RadarWorker,
} from '#features/network/radar/radarWorker.records.ts';
import { isInCategory } from '../sectors.ts';
import { focusOf, type Opportunity, type Requirement } from './opportunities.ts';

/**
 * The order is the ranking: the position of a level is compared as a number, so a new level must
 * go in at its proper place.
 */
const levels = ['base', 'intermedio', 'avanzato', 'esperto'];
const maxSkillCriteria = 130;

/** "Torino, Borgo Vanchiglia" and "Torino, Piemonte" are one town. */
const townOf = (place: unknown) => plain(textOf(place).split(',')[0]!).trim();

/**
 * The check for an empty town is needed because two empty places would otherwise count as the same
 * one.
 */
export const isSameTown = (
  worker: Pick<RadarWorker, 'location'>,
  { location }: Pick<Opportunity, 'location'>,
) => townOf(location) !== '' && townOf(location) === townOf(worker.location);

/** "Altro" is in common to all whose trade has no sector, and says nothing of them. */
const isTelling = (category: string) => plain(category) !== 'altro';

export const sharedCategories = (
  worker: Pick<RadarWorker, 'categories'>,
  { categories }: Pick<Opportunity, 'categories'>,
) => categories.filter((one) => isTelling(one) && isInCategory(worker.categories, one));

/** What was not shared is unknown, never a lack. */
function likeness(isKnown: unknown, isSame: boolean) {
  if (!isKnown) return 'unknown';
  return isSame ? 'same' : 'different';
}

/**
 * Wanted "avanzato" has rank 2, so declared "esperto" (3) gives declared_at_least and "base" (0)
 * gives declared_below. A level outside the list on either side has rank -1, and then only the
 * fact of the declaration is reported.
 */
function skillStatus(wantedLevel: unknown, declared: { level: string | null } | undefined) {
  if (!declared) return 'unknown';
  const rank = (level: unknown) => levels.indexOf(textOf(level).toLowerCase());
  if (rank(wantedLevel) < 0 || rank(declared.level) < 0) return 'declared';
  return rank(declared.level) >= rank(wantedLevel) ? 'declared_at_least' : 'declared_below';
}

function skillCriterion(worker: RadarWorker, wanted: Requirement): RadarCriterion {
  const declared = declaredSkill(worker, wanted.name);
  // Without a required level, the name of the skill stands as what is expected. A declared skill
  // without a level likewise shows its own name.
  return {
    kind: 'skill',
    label: wanted.name,
    status: skillStatus(wanted.required_level, declared),
    expected: wanted.required_level || wanted.name,
    actual: declared && (declared.level ?? declared.name),
    mandatory: wanted.mandatory ?? undefined,
    evidence_required: wanted.evidence_required === true,
    evidence_status: radarSkillEvidenceStatus(worker, wanted.name),
  };
}

/** Declarations side by side, without a score. */
export function compare(worker: RadarWorker, opportunity: Opportunity): RadarComparison {
  const { categories, location, requirements } = opportunity;
  const criteria: RadarCriterion[] = [];
  if (categories.length > 0) {
    // Both sides must say something. An opportunity that has only "Altro" gives unknown, not
    // different, even if the worker lists categories.
    const areKnown = worker.categories.length > 0 && categories.some(isTelling);
    criteria.push({
      kind: 'categories',
      label: 'Categorie',
      status: likeness(areKnown, sharedCategories(worker, opportunity).length > 0),
      expected: categories,
      actual: worker.categories.length > 0 ? worker.categories : null,
    });
  }
  if (location) {
    criteria.push({
      kind: 'location',
      label: 'Località',
      status: likeness(worker.location, isSameTown(worker, opportunity)),
      expected: location,
      actual: worker.location,
    });
  }
  // The cut concerns the skills alone, so with categories and location there are at most 132
  // criteria.
  const skills = requirements.slice(0, maxSkillCriteria).map((one) => skillCriterion(worker, one));
  return { focus: focusOf(opportunity), criteria: [...criteria, ...skills] };
}
