import { plain } from '#core/data/plain.ts';
import type { RadarWorker } from '#features/network/radar/radarWorker.records.ts';
import { day } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import type { JobRow, Moment } from '../jobs/announcements.ts';
import { allOpenJobs, findOpenJob } from '../jobs/search.ts';
import { isSameTown, sharedCategories } from './comparison.ts';
import { jobOpportunity, type Opportunity } from './opportunities.ts';
import { findTalent, talentsAfter } from './talents.ts';

interface MatchRow {
  id: string;
  job_id: string;
  company_id: string;
  worker_id: string;
  worker_interested: number;
  company_interested: number;
  expires_at: string;
}

const lifetime = 7 * day;

/** The beginnings of the longer words, so that "Fotografo" meets "Fotografia". */
const stemsOf = (text: string) =>
  (plain(text).match(/[a-z]{5,}/g) ?? []).map((word) => word.slice(0, 7));

function assess(worker: RadarWorker, job: Opportunity) {
  const asked = [job.title, ...job.categories, ...job.requirements.map(({ name }) => name)];
  const wanted = new Set(asked.flatMap(stemsOf));
  const offered = [...worker.technical_skills.map(({ name }) => name), ...worker.categories];
  // By the leading word only: "Irrigazione di precisione" is not "Precisione".
  const skills = offered.filter((name) => wanted.has(stemsOf(name)[0] ?? ''));
  const [sector] = sharedCategories(worker, job);
  const isNear = isSameTown(worker, job);
  const reasons = [
    skills.length > 0 && `Competenze affini all’annuncio: ${skills.join(', ')}.`,
    sector && `Stesso settore: ${sector}.`,
    isNear && 'Stessa città.',
    'Il punteggio conta solo competenze, settore e città in comune: nessuna intelligenza artificiale lo ha calcolato.',
  ];
  return {
    isFit: skills.length > 0 || sector !== undefined,
    score: 30 + 17 * Math.min(3, skills.length) + (sector ? 7 : 0) + (isNear ? 12 : 0),
    reasoning: reasons.filter(Boolean).join('\n'),
  };
}

/** Once somebody has shown interest, a skill that leaves the profile or the job takes nothing away. */
const hasInterest = (match: MatchRow) => match.worker_interested + match.company_interested > 0;

/** For days that are over: it says nothing of others. */
export function forgetInterest(db: Moment['db'], jobId: string): void {
  const sql =
    'UPDATE radar_match SET worker_interested = 0, company_interested = 0 WHERE job_id = ?';
  db.run(sql, jobId);
}

function renewMatch(moment: Moment, job: JobRow, worker: RadarWorker): void {
  const { db, now } = moment;
  const sql = 'SELECT * FROM radar_match WHERE job_id = ? AND worker_id = ?';
  const last = db.get<MatchRow>(sql, job.id, worker.id);
  if (last && last.expires_at > now) return;
  if (!(last && hasInterest(last)) && !assess(worker, jobOpportunity(job)).isFit) return;
  const expires_at = new Date(Date.parse(now) + lifetime).toISOString();
  const pair = { job_id: job.id, company_id: job.author_id, worker_id: worker.id };
  if (last) db.update('radar_match', last.id, { expires_at });
  else db.insert('radar_match', { id: newId(), ...pair, expires_at });
}

/** Where the last run has stopped, by the ids of a job and a worker. */
const stops = new WeakMap<Moment['db'], { job: string; worker: string }>();

/**
 * Makes the suggestions that are missing or expired. Interest in one outlives this. Every
 * job is held against everybody, so in a large world each run does a part of it, and the next goes on.
 */
export function renewMatches(moment: Moment, mostPairs = 2000): void {
  const { db } = moment;
  let pairs = 0;
  const stop = stops.get(db);
  stops.delete(db);
  const jobs = allOpenJobs(moment, null).filter(({ author_type }) => author_type === 'company');
  const first = Math.max(
    0,
    jobs.findIndex(({ id }) => id === stop?.job),
  );
  for (const job of jobs.slice(first)) {
    const last = job.id === stop?.job ? stop.worker : '';
    for (const worker of talentsAfter(db, job.author_id, job.opportunity_scope, last)) {
      renewMatch(moment, job, worker);
      pairs += 1;
      if (pairs < mostPairs) continue;
      stops.set(db, { job: job.id, worker: worker.id });
      return;
    }
  }
}

/** Those whose job is still open and whose worker still consents, by what both ask and share now. */
export function currentMatches(moment: Moment, viewer: Party) {
  const { db, now } = moment;
  const sql = 'SELECT * FROM radar_match WHERE ?1 IN (worker_id, company_id) AND expires_at > ?2';
  return db.all<MatchRow>(sql, viewer.id, now).flatMap((row) => {
    const job = findOpenJob(moment, row.worker_id, row.job_id);
    const worker = job && findTalent(db, row.company_id, row.worker_id, job.opportunity_scope);
    if (!worker) return [];
    const { isFit, ...found } = assess(worker, jobOpportunity(job));
    return isFit || hasInterest(row) ? [{ ...row, ...found, job, worker }] : [];
  });
}
export type Match = ReturnType<typeof currentMatches>[number];
