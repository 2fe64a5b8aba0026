/*
 * Expands a compact demonstration job into the fields that a publication carries. A DemoJob gives
 * days as offsets, the publisher as an alias and the agreement as a code with a level;
 * publicationOf resolves them against the given time, the place search and the database. The app's
 * own publication rules supply the mode, the regime, the declarations and the skills. It returns
 * the fields and leaves storing them to the caller.
 */
import { conditionFields } from '#features/job-publication/rules/conditionFields.records.ts';
import {
  findPublicationMode,
  type JobWorkPath,
  regimeOfConditions,
} from '#features/job-publication/rules/modes.records.ts';
import type { PayPeriod } from '#features/job-publication/rules/payPeriods.records.ts';
import {
  parseSkillList,
  toRequiredSkills,
} from '#features/job-publication/rules/skills.records.ts';
import type { JobStatus } from '#features/jobs/announcement/job.records.ts';
import type { SpecificRequirement } from '#features/jobs/announcement/requirements.records.ts';
import { day } from '../../core/clock.ts';
import type { Database } from '../../core/database.ts';
import { newId } from '../../core/tools.ts';
import { ownerOfAlias } from '../../domain/aliases.ts';
import type { JobFields } from '../../domain/jobs/publishing.ts';
import { searchPlaces } from '../../domain/places.ts';

export interface DemoJob {
  /** Who publishes, and under which alias: their own or a company's. */
  by: readonly [login: string, alias: string];
  /**
   * Not read by publicationOf, which counts `days` from the `now` it is given; that must already
   * be the moment of publication.
   */
  daysAgo: number;
  path: JobWorkPath;
  title: string;
  description: string;
  category: string;
  /** The town first, so that it can be given a position. */
  location: string;
  /** Days after the publication: the start, then the end if there is one. */
  days: readonly [start: number, end?: number];
  /**
   * Start and end in one string, cut at the hyphen: '08:00-12:00' gives the two times.
   */
  hours: `${string}-${string}`;
  /**
   * Without a maximum the minimum serves as both, so the range is never left open.
   */
  pay: readonly [PayPeriod, min: number, max?: number];
  /** Without the declarations, which are all ticked. */
  conditions: Readonly<Record<string, string | number>>;
  /**
   * Needs a link between the company and that agreement, besides the level itself. If one is
   * missing, the query's inner joins match nothing.
   */
  ccnl?: readonly [code: string, level: string];
  skills?: string;
  /**
   * Spread last in publicationOf, so a field given here replaces the computed one.
   */
  more?: Partial<JobFields>;
  status?: JobStatus;
}

type Importance = SpecificRequirement['importance'];
export const licence = (name: string, importance: Importance = 'required') => ({
  kind: 'license',
  name,
  importance,
});
export const certificate = (name: string, importance: Importance = 'required') => ({
  kind: 'certification',
  name,
  importance,
});
export const ownVehicle = { kind: 'vehicle', name: 'Mezzo proprio', importance: 'preferred' };

/**
 * Fetches the ids together with the current revisions of the agreement, the level and the company
 * link, so the publication carries the versions it was built on.
 */
const bindingOf = (db: Database, companyId: string, [code, level]: readonly [string, string]) =>
  db.get(
    `SELECT a.id AS collective_agreement_id, v.id AS collective_agreement_level_id,
       a.record_version AS expected_agreement_revision, v.record_version AS expected_level_revision,
       l.record_version AS expected_company_link_revision
     FROM ccnl_agreement a JOIN ccnl_level v ON v.collective_agreement_id = a.id
       JOIN ccnl_company_link l ON l.collective_agreement_id = a.id
     WHERE a.cnel_code = ? AND v.level_code = ? AND l.company_id = ?`,
    code,
    level,
    companyId,
  );

/** What the form would send to `create_job_request` at that time; null when the alias is gone. */
export function publicationOf(db: Database, now: number, job: DemoJob) {
  const { path, title, description, category, location, pay, more } = job;
  const author = ownerOfAlias(db, job.by[1]);
  if (!author) return null;
  const { context_type, context_id } = author;
  const { opportunity_scope, contract_type } = findPublicationMode(path)!;
  // The dates are UTC days. With a single offset there is no second element and `end` stays
  // undefined.
  const [date, end] = job.days.map((days = 0) =>
    new Date(now + days * day).toISOString().slice(0, 10),
  );
  const [time_start, time_end] = job.hours.split('-');
  // Private fields are the declarations. Their keys are set to true after the job's own
  // conditions, so a value given there cannot untick one.
  const declarations = conditionFields(path, job.conditions).filter((field) => field.private);
  // Searches only the part before the first comma, 'Genova' for 'Genova, Liguria'. With no match
  // the coordinates stay undefined and are marked as unconfirmed.
  const [place] = searchPlaces(location.split(',')[0]!, 1);
  return {
    ...{ context_type, context_id },
    ...{ title, description, category, location, opportunity_scope, contract_type },
    ...{ date, time_start, time_end },
    publication_id: newId(),
    date_end: path === 'flash' ? end : undefined,
    employment_regime: regimeOfConditions(path, job.conditions),
    conditions: {
      ...job.conditions,
      ...Object.fromEntries(declarations.map(({ key }) => [key, true])),
      end_date: end,
    },
    compensation_period: pay[0],
    compensation_min: pay[1],
    compensation_max: pay[2] ?? pay[1],
    workers_needed: 1,
    required_skills: toRequiredSkills(
      parseSkillList(job.skills),
      null,
      more?.experience_requirement,
    ),
    latitude: place?.latitude,
    longitude: place?.longitude,
    location_coordinates_confirmed: place !== undefined,
    ...(job.ccnl && bindingOf(db, context_id, job.ccnl)),
    ...more,
  };
}
