/*
 * Describes which part of a search page is saved for later display, and under which filters.
 * `keep` checks that the answer fits the filters, reduces each job to a few members and checks the
 * reduced list again. `answerOf` turns the saved items back into the shape of an answer. `keepJob`
 * does the work for one job and is exported for use elsewhere.
 */
import {
  also,
  type Checked,
  distinct,
  exact,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  opportunityScope,
  optional,
  text,
} from '#core/data/exact.ts';
import { keepOnly, pageNumber, type SavedResults } from '#storage/snapshots/secondary.records.ts';
import { findWorkPath, matchesWorkPath } from './workPaths.records.ts';

/**
 * An id may hold only word characters and hyphens. A status may be missing or empty, but if given
 * it has to be `aperta`.
 */
const job = having({
  id: text(1, 120, /^[\w-]+$/),
  title: text(0, 240),
  description: maybe(text(0, 3000)),
  location: maybe(text(0, 240)),
  opportunity_scope: opportunityScope,
  contract_type: maybe(text()),
  revision: optional(integer(0)),
  status: maybe(oneOf('', 'aperta')),
});

/** What saved results keep of an announcement. Where a work path was asked for, it must fit that. */
export function keepJob(value: unknown, scope: string, workPath?: string) {
  // The scope `all` accepts a job of either kind; any other must equal the job's own.
  const fits = also(
    job,
    (one) =>
      (scope === 'all' || one.opportunity_scope === scope) &&
      (workPath === undefined || matchesWorkPath(one, workPath)),
  );
  const found = keepOnly(fits, value);
  const { id, title, description, location, opportunity_scope, contract_type, revision } = found;
  // A missing description or location becomes an empty string. `contract_type` is kept only if a
  // work path was asked for, and a missing revision stays missing.
  return {
    id,
    title,
    description: description ?? '',
    location: location ?? '',
    opportunity_scope,
    ...(workPath !== undefined && { contract_type }),
    ...(revision !== undefined && { revision }),
  };
}

/**
 * Repeats the limits of the live filters and adds the page number, so each page is saved under
 * filters of its own.
 */
const filters = also(
  exact({
    opportunity_scope: opportunityScope,
    work_path: optional(text()),
    category: text(0, 100),
    search: text(0, 200),
    location: text(0, 160),
    career_access: oneOf('all', 'junior', 'career_switcher', 'accessible'),
    page: pageNumber,
  }),
  ({ work_path, opportunity_scope }) =>
    work_path === undefined || findWorkPath(work_path)?.scope === opportunity_scope,
);
/**
 * Stricter than the job rule above: here every job needs a revision of at least 1.
 */
const answer = having({ jobs: list(having({ revision: integer(1) }), 20), has_more: flag });

export const savedDiscovery: SavedResults<Checked<typeof filters>> = {
  page: 'discovery',
  filters,
  keep(data, { opportunity_scope: scope, work_path: path }) {
    // The result is not used; the line is there to refuse an answer for another scope.
    keepOnly(oneOf(scope), data.opportunity_scope);
    if (path !== undefined) keepOnly(oneOf(path), data.work_path);
    const { jobs, has_more } = keepOnly(answer, data);
    const items = jobs.map((one) => keepJob(one, scope, path));
    // Checks the reduced jobs once more as a list, where no id may occur twice.
    return {
      items: keepOnly(
        distinct(list(job), ({ id }) => id),
        items,
      ),
      has_more,
    };
  },
  // The items return under the name `jobs`, after the echoed members so that they take precedence.
  answerOf: ({ items }, echo) => ({ ...echo, jobs: items }),
};
