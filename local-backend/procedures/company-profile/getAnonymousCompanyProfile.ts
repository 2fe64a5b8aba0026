/*
 * Serves a company's public projection to callers who are not identified: the payload is resolved
 * to a company, sight of it is required for a null viewer, and the projection is built from what
 * that check returns.
 */
import { exact } from '#core/data/exact.ts';
import { companyPublicProjection } from '#features/company-profile/page/projection.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { projectCompany } from '../../domain/companies/projection.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { companyMembers, namedCompany } from '../../domain/companies/targets.ts';

const asked = exact(companyMembers);

export default defineProcedure({
  name: 'get_anonymous_company_profile',
  actor: 'anyone',
  accepts: asked,
  check: companyPublicProjection,
  handler: (call) =>
    projectCompany(call, requireCompanySight(call.db, null, namedCompany(call.db, call.payload))),
});
