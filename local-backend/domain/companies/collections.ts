/*
 * Reads the projects and needs that a company's page shows to one viewer. The sight passed in
 * decides first: a closed section gives an empty list without a query.
 */
import type {
  PublicNeed,
  PublicProject,
} from '#features/company-profile/page/projection.records.ts';
import type { Database } from '../../core/database.ts';
import type { CompanySight } from './sight.ts';

/**
 * The id settles ties of priority and time, so the same rows come in the same order at each
 * reading.
 */
const inOrder = 'ORDER BY priority DESC, created_at DESC, id';

/** The projects that a viewer finds on a company's page: public and going on. Budgets stay inside. */
export function publicProjects(db: Database, { company, sections }: CompanySight): PublicProject[] {
  if (!sections.projects) return [];
  const rows = db.all<PublicProject & { skills: string }>(
    `SELECT id, company_id, title, description, status, category, capabilities_needed AS skills
     FROM company_project
     WHERE company_id = ? AND visibility = 'public' AND status IN ('idea', 'active', 'urgent')
     ${inOrder}`,
    company.id,
  );
  // The list is stored as JSON text; the alias `skills` keeps that text apart from the parsed
  // field that replaces it.
  return rows.map(({ skills, ...row }) => ({ ...row, capabilities_needed: JSON.parse(skills) }));
}

export function publicNeeds(db: Database, { company, sections }: CompanySight): PublicNeed[] {
  if (!sections.needs) return [];
  // Of the stored categories only the first is given, and null if there is none.
  const rows = db.all<PublicNeed & { skills: string }>(
    `SELECT id, company_id, title, description, categories ->> 0 AS category, capabilities AS skills
     FROM company_need WHERE company_id = ? AND visibility = 'public' AND status = 'active'
     ${inOrder}`,
    company.id,
  );
  return rows.map(({ skills, ...row }) => ({ ...row, capabilities: JSON.parse(skills) }));
}
