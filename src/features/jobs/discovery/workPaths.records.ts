/** Announcements are looked for along one of these paths: a scope with a kind of contract. */
export const workPaths = [
  { id: 'career', label: 'Carriera', scope: 'career', contract: 'contratto' },
  { id: 'flash', label: 'Flash', scope: 'flash', contract: 'flash' },
  { id: 'professionals', label: 'Professionisti', scope: 'career', contract: 'freelance' },
  { id: 'internship', label: 'Stage', scope: 'career', contract: 'stage' },
] as const;

export type WorkPath = (typeof workPaths)[number];
export type OpportunityScope = WorkPath['scope'];

interface ScopedJob {
  opportunity_scope?: unknown;
  contract_type?: unknown;
}

/**
 * Takes anything, so callers need not check an id first: one that is missing or not in the list,
 * such as 'all', gives null.
 */
export function findWorkPath(id: unknown): WorkPath | null {
  return workPaths.find((path) => path.id === id) ?? null;
}

/**
 * The null check comes first, so an unknown id matches no job, not even one without a scope or
 * contract.
 */
export function matchesWorkPath(job: ScopedJob, id: unknown): boolean {
  const path = findWorkPath(id);
  return (
    path !== null && path.scope === job.opportunity_scope && path.contract === job.contract_type
  );
}

/**
 * Both fields must fit: career with stage gives internship, career with flash gives null.
 */
export function workPathOfJob(job: ScopedJob): WorkPath | null {
  return workPaths.find(({ id }) => matchesWorkPath(job, id)) ?? null;
}
