import type { Page } from '@playwright/test';
import type { Value } from '../../local-backend/core/database.ts';
import { writeCompany } from '../../local-backend/domain/companies/changes.ts';
import { findCompany } from '../../local-backend/domain/companies/profiles.ts';
import type { Person, World } from '../harness/world.ts';

/** The public page of a company of the demo world, and what its team can change of it. */
export function publicPage({ backend, companyOf }: World, company = 'Ferrero Legno') {
  const { context_id: id } = companyOf(company);
  const write = (change: Record<string, Value>) =>
    backend.command((tools) => writeCompany(tools, id, change));
  return {
    id,
    path: `/ProfiloAzienda?companyId=${id}`,
    write,
    share: (audiences: object) =>
      write({ visibility: { ...findCompany(backend.db, id)!.visibility, ...audiences } }),
    /** What one worker has sent to it. */
    requestsOf: (workerId: string) =>
      backend.db.all(
        'SELECT type, message FROM company_request WHERE company_id = ? AND worker_id = ?',
        id,
        workerId,
      ),
  };
}

/** A worker's request to Ferrero Legno, without a browser. */
export function askCompany(world: World, login: Person, request: object = {}) {
  const { call, workerId } = world.as(login);
  return call('manage_company_inbound_requests', {
    action: 'create',
    type: 'profile_contact',
    source: 'company_profile_action',
    companyId: world.companyOf('Ferrero Legno').context_id,
    workerProfileId: workerId,
    client_request_id: crypto.randomUUID(),
    ...request,
  });
}

export const heading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true });
export const culture = (page: Page) => heading(page, "Dentro l'azienda");
