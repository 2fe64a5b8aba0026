import { plain } from '#core/data/plain.ts';
import { formOf } from '../../core/wordForms.ts';
import { readPage } from '../cursors.ts';
import type { JobRow, Moment } from './announcements.ts';

/** What is left out, empty or "all" narrows nothing. */
export interface JobFilters {
  authorId?: string | null;
  exceptAuthorId?: string | null;
  status?: string | null;
  scope?: string | null;
  contractType?: string | null;
  category?: string | null;
  /** Every word must stand in `search_text`, in any form; for others it may also begin a word of the company's name. */
  search?: string | null;
  location?: string | null;
  /** "junior", "career_switcher", or "accessible" for whatever can be begun without experience. */
  careerAccess?: string | null;
  publishedAfter?: string | null;
}

type Paging = Omit<Parameters<typeof readPage>[3], 'scope'>;

/** What others can find. ?1 is the reader, null for a visitor; ?2 is the time. */
export const isOpen = `status = 'aperta' AND active_until > ?2 AND author_id NOT IN company_resting
  AND author_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)`;

/** ?3 holds the filters. */
const page = (condition: string) => `SELECT * FROM job_request WHERE ${condition}
    AND author_id = ifnull(?3 ->> 'authorId', author_id) AND author_id IS NOT ?3 ->> 'exceptAuthorId'
    AND status = ifnull(?3 ->> 'status', status)
    AND opportunity_scope = ifnull(?3 ->> 'scope', opportunity_scope)
    AND contract_type = ifnull(?3 ->> 'contractType', contract_type)
    AND category = ifnull(?3 ->> 'category', category)
    AND NOT EXISTS (SELECT 1 FROM json_each(?3, '$.words') WHERE instr(search_text, key) = 0
      AND instr(search_text, value) = 0 AND concat(key, ' ', author_id) NOT IN (SELECT value FROM json_each(?3, '$.named')))
    AND NOT EXISTS (SELECT 1 FROM json_each(?3, '$.places') WHERE instr(search_place, value) = 0)
    AND CASE ?3 ->> 'careerAccess'
      WHEN 'junior' THEN details ->> 'open_to_junior'
      WHEN 'career_switcher' THEN details ->> 'open_to_career_switcher'
      WHEN 'accessible' THEN details ->> 'open_to_junior' OR details ->> 'open_to_career_switcher'
        OR details ->> 'training_provided' OR details ->> 'experience_requirement' = 'not_required'
      ELSE 1 END
    AND created_at > ifnull(?3 ->> 'publishedAfter', '')
    AND (created_at, id) < (?4, ?5)
  ORDER BY created_at DESC, id DESC LIMIT ?6`;

/** Apart at apostrophes, so that "L'Aquila" also finds what is written without its article. */
const wordsOf = (text: string | null | undefined) => plain(text ?? '').match(/[^\s,()']+/g) ?? [];

const mostCandidates = 500;
const isCandidate = `id IN (SELECT value FROM json_each(?3, '$.candidates'))`;

interface NamedCompany {
  id: string;
  word: string;
}

/** A job is also looked for by who offers it. */
const companiesNamed = (db: Moment['db'], words: readonly string[]) =>
  db.all<NamedCompany>(
    `WITH named AS MATERIALIZED (SELECT id, ' ' || replace(plain(name), '''', ' ') AS name FROM company)
     SELECT named.id, value AS word FROM json_each(?) JOIN named ON instr(name, ' ' || value)
     WHERE length(value) > 2`,
    words,
  );

/**
 * The few jobs that hold rare words, and those of the named companies; null where going through the
 * newest finds a page sooner. The index knows nothing shorter than three signs. Quoted, no word is
 * read as an operator.
 */
function candidatesFor(
  db: Moment['db'],
  words: readonly string[],
  named: readonly NamedCompany[],
): string[] | null {
  const quote = (word: string) => `"${word.replaceAll('"', '""')}"`;
  const phrases = words
    .filter((word) => /^\P{Cc}{3,}$/u.test(word))
    .map((word) => `(${quote(word)} OR ${quote(formOf(word))})`);
  if (!phrases.length) return null;
  const found = db.all<{ job_id: string }>(
    `SELECT job_id FROM job_search WHERE job_search MATCH ?1 UNION ALL
     SELECT id FROM job_request WHERE author_id IN (SELECT value FROM json_each(?2)) LIMIT ?3`,
    phrases.join(' AND '),
    named.map(({ id }) => id),
    mostCandidates,
  );
  return found.length < mostCandidates ? found.map(({ job_id }) => job_id) : null;
}

function readJobs(
  { db, now }: Moment,
  condition: string,
  contextId: string | null,
  { search, location, ...choices }: JobFilters,
  paging: Paging,
) {
  const chosen = Object.entries(choices).filter(([, value]) => value && value !== 'all');
  const words = wordsOf(search);
  const filters = {
    ...Object.fromEntries(chosen),
    words: Object.fromEntries(words.map((word) => [word, formOf(word)])),
    places: wordsOf(location),
  };
  // Among one's own jobs the name would match them all. Without words every name would be read for nothing.
  const companies = condition === isOpen && words.length > 0 ? companiesNamed(db, words) : [];
  const named = companies.map(({ id, word }) => `${word} ${id}`);
  const candidates = candidatesFor(db, words, companies);
  const query = page(candidates ? `${condition} AND ${isCandidate}` : condition);
  return readPage<JobRow>(db, query, [contextId, now, { ...filters, named, candidates }], {
    ...paging,
    scope: { contextId, ...filters },
  });
}

/** Newest first, for the search and for a company's page. */
export const readOpenJobs = (
  moment: Moment,
  readerId: string | null,
  filters: JobFilters,
  paging: Paging,
) => readJobs(moment, isOpen, readerId, filters, paging);

/** Newest first and in every state, for their author. */
export const readOwnJobs = (
  moment: Moment,
  authorId: string,
  filters: JobFilters,
  paging: Paging,
) => readJobs(moment, 'author_id = ?1', authorId, filters, paging);

/** Undefined when it is closed, no longer confirmed, or behind a block. */
export const findOpenJob = ({ db, now }: Moment, readerId: string | null, id: string) =>
  db.get<JobRow>(`SELECT * FROM job_request WHERE ${isOpen} AND id = ?3`, readerId, now, id);

/** All that a reader can find, for whoever scores or counts them. */
export const allOpenJobs = ({ db, now }: Moment, readerId: string | null) =>
  db.all<JobRow>(
    `SELECT * FROM job_request WHERE ${isOpen} ORDER BY created_at DESC, id DESC`,
    readerId,
    now,
  );

/** For the author's own counters: what is in nobody's search does not count as open. */
export const countOpenJobs = ({ db, now }: Moment, authorId: string) =>
  db.get<{ total: number }>(
    `SELECT count(*) AS total FROM job_request WHERE ${isOpen} AND author_id = ?3`,
    null,
    now,
    authorId,
  )!.total;

/** All open jobs of one author, newest first, for whoever may see that author. */
export const openJobsOf = ({ db, now }: Moment, authorId: string) =>
  db.all<JobRow>(
    `SELECT * FROM job_request WHERE ${isOpen} AND author_id = ?3 ORDER BY created_at DESC, id DESC`,
    null,
    now,
    authorId,
  );
