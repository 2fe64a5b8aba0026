/*
 * Checks which pages the menu offers, and in which order, for combinations of context, role,
 * administrator and services. `pages` reduces the links to their page names, so labels are not
 * covered here.
 */
import { describe, expect, it } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { type ContextRole, type ContextType, emptyActiveContext } from '#core/identity/scope.ts';
import { navigationLinks } from './navigationLinks.ts';

function pages(type: ContextType, role: ContextRole, { admin = false, services = {} } = {}) {
  const user = { id: 'giulia', role: admin ? 'admin' : 'user' };
  const scope = { ...emptyActiveContext(), context_type: type, role };
  return navigationLinks(user, scope, services as Services).map(([page]) => page);
}
/**
 * An empty object is enough, because the list only asks whether a service is there and never calls
 * it.
 */
const intelligence = { services: { companyIntelligenceService: {} } };

describe('navigationLinks', () => {
  it('leaves out what no service can fill, and company pages for a worker', () => {
    const worker = pages('worker', 'owner');
    expect(worker.slice(0, 3)).toEqual(['Home', 'Esplora', 'Lavoro']);
    // The first three lack their service; the last two need a company context, whatever the
    // services.
    for (const page of ['Accordi', 'Premium', 'News', 'Azienda', 'CompanyRadar']) {
      expect(worker).not.toContain(page);
    }
    expect(pages('worker', 'owner', { services: { newsService: {} } })).toContain('News');
  });

  it('puts the company second, after the first page of an administrator', () => {
    // No administrator link comes first here, so Home holds the first place and the company
    // follows it.
    expect(pages('company', 'owner').slice(0, 2)).toEqual(['Home', 'Azienda']);
    expect(pages('company', 'owner', { admin: true }).slice(0, 3)).toEqual([
      'AdminDashboard',
      'Azienda',
      'Home',
    ]);
  });

  it('keeps the company summary from those who do not manage it', () => {
    // It is the last row of the table, hence `at(-1)`. A recruiter counts as an acting role and a
    // viewer does not.
    expect(pages('company', 'recruiter', intelligence).at(-1)).toBe('CompanyIntelligence');
    expect(pages('company', 'viewer', intelligence)).not.toContain('CompanyIntelligence');
    expect(pages('worker', 'owner', intelligence)).not.toContain('CompanyIntelligence');
  });
});
