/*
 * Brings needs, projects and jobs of a company into one shape, so that matching, comparison and
 * signals need not know where an opportunity is stored. Needs and projects come from one SQL union
 * and pass through fromCollection; jobs come from the job search and pass through jobOpportunity.
 * opportunitiesOf joins both for one path, and the two finders search that list, so each lookup
 * reflects the present state of the database. The revision is text throughout, to be compared for
 * equality only.
 */
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import { jobCategoryLabel } from '#features/job-publication/rules/categories.records.ts';
import type { StoredSkill } from '#features/job-publication/rules/skills.records.ts';
import {
  type FocusIdentity,
  focusKey,
  type RadarFocus,
} from '#features/network/radar/radarWorker.records.ts';
import { refuse } from '../../core/refusal.ts';
import type { JobRow, Moment } from '../jobs/announcements.ts';
import { openJobsOf } from '../jobs/search.ts';

export interface Requirement {
  name: string;
  required_level?: string | null;
  mandatory?: boolean | null;
  evidence_required?: boolean;
}

/** A need, project or job of a company, in one shape. */
export interface Opportunity extends RadarFocus {
  description: string;
  location: string;
  categories: string[];
  requirements: Requirement[];
  /** May be shown to a worker. */
  isPublic: boolean;
  /** The company may compare talents with it. */
  isComparable: boolean;
}

/**
 * The row as SQL gives it: lists are still JSON text and flags are numbers.
 */
type Stored = Pick<Opportunity, 'id' | 'revision' | 'title' | 'description' | 'location'> &
  Record<'categories' | 'skills' | 'details', string> &
  Record<'is_public' | 'is_comparable', number> & { type: 'need' | 'project' };

/**
 * The union takes its column names from the first SELECT, so the second must keep the same order.
 * Projects have no place or detailed requirements here, hence the empty text and '[]'. Their two
 * flags can be fixed at 1 because the condition already admits only public ones.
 */
const needsAndProjects = `
  SELECT 'need' AS type, id, updated_at AS revision, title, description, location, categories,
      capabilities AS skills, capability_requirements AS details,
      visibility = 'public' AS is_public, matching_enabled AS is_comparable
    FROM company_need WHERE company_id = ?1 AND opportunity_scope = ?2 AND status = 'active'
  UNION ALL
  SELECT 'project', id, updated_at, title, description, '', json_array(category),
      capabilities_needed, '[]', 1, 1
    FROM company_project WHERE company_id = ?1 AND opportunity_scope = ?2
      AND visibility = 'public' AND status IN ('idea', 'active', 'urgent')`;

function fromCollection(row: Stored, path: RadarPath): Opportunity {
  const { skills, details, is_public, is_comparable, ...rest } = row;
  const detailed = (JSON.parse(details) as Requirement[]).filter(({ name }) => name);
  // A skill described in detail is not listed twice. Details for "Saldatura" and the skills
  // "Saldatura" and "Taglio" give two requirements: the first with its details, the second with a
  // name only. Names are compared exactly, so a different capital makes another skill.
  const others = (JSON.parse(skills) as string[]).filter(
    (skill) => !detailed.some(({ name }) => name === skill),
  );
  // The parsed categories must come after the spread, which still carries them as JSON text. Empty
  // entries are dropped, such as the null that json_array makes of a project without a category.
  return {
    ...rest,
    opportunity_scope: path,
    categories: (JSON.parse(row.categories) as string[]).filter(Boolean),
    requirements: [...detailed, ...others.map((name) => ({ name }))],
    isPublic: is_public === 1,
    isComparable: is_comparable === 1,
  };
}

/**
 * Returns a list so that flatMap can drop a skill without a name. A plain string becomes a
 * requirement with neither level nor mandatory flag.
 */
function fromJobSkill(skill: StoredSkill): Requirement[] {
  if (typeof skill === 'string') return [{ name: skill }];
  const { skill_name: name, required_level, is_mandatory: mandatory } = skill;
  return name ? [{ name, required_level, mandatory }] : [];
}

export function jobOpportunity(job: JobRow): Opportunity {
  const { id, opportunity_scope, title, description, location } = job;
  const skills: StoredSkill[] = JSON.parse(job.details).required_skills ?? [];
  // The number becomes text to match the other kinds, whose revision is the time of their last
  // update.
  return {
    ...{ type: 'job', id, revision: String(job.revision) },
    ...{ opportunity_scope, title, description, location },
    categories: [jobCategoryLabel(job.category)],
    requirements: skills.flatMap(fromJobSkill),
    isPublic: true,
    isComparable: true,
  };
}

/** What a company has going on one path, in the order of `focusKey`. */
export const opportunitiesOf = (moment: Moment, companyId: string, path: RadarPath) =>
  [
    ...moment.db
      .all<Stored>(needsAndProjects, companyId, path)
      .map((row) => fromCollection(row, path)),
    ...openJobsOf(moment, companyId)
      .filter((job) => job.opportunity_scope === path)
      .map(jobOpportunity),
  ].sort((one, other) => (focusKey(one) < focusKey(other) ? -1 : 1));

/** As it is now, whatever revision was named. */
export const findOpportunity = (
  moment: Moment,
  companyId: string,
  path: RadarPath,
  target: Pick<FocusIdentity, 'type' | 'id'>,
) => opportunitiesOf(moment, companyId, path).find((one) => focusKey(one) === focusKey(target));

/** The very version that the caller saw, if it serves this purpose. */
export function requireOpportunity(
  moment: Moment,
  companyId: string,
  path: RadarPath,
  target: FocusIdentity,
  purpose: 'isPublic' | 'isComparable',
): Opportunity {
  const found = findOpportunity(moment, companyId, path, target);
  // One that exists but does not serve the purpose gets the same answer as one that does not
  // exist. This comes before the revision check, so a caller learns of a change only for an
  // opportunity open to that purpose.
  if (!found?.[purpose]) refuse(404, 'opportunity_not_found');
  // If the caller saw revision "4" and the job is now at "5", the answer is 409 and the caller has
  // to read again.
  return found.revision === target.revision ? found : refuse(409, 'opportunity_changed');
}

/**
 * Picks the members by name because the RadarFocus type alone would not remove the description,
 * the location and the two flags from the object.
 */
export function focusOf(opportunity: Opportunity): RadarFocus {
  const { type, id, revision, opportunity_scope, title, categories, requirements } = opportunity;
  return { type, id, revision, opportunity_scope, title, categories, requirements };
}
