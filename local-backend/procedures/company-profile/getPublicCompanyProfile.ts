/*
 * Serves a company's public projection to a reader, in whose name the sight check is made.
 * `public_preview` goes to both the check and the projection; the two must get the same value, or
 * the page would be built for another view than the one that was checked.
 */
import { exact } from '#core/data/exact.ts';
import { companyPublicProjection } from '#features/company-profile/page/projection.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { projectCompany } from '../../domain/companies/projection.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { companyMembers, namedCompany, visitingMembers } from '../../domain/companies/targets.ts';

const asked = exact({ ...companyMembers, ...visitingMembers });

export default defineProcedure({
  name: 'get_public_company_profile',
  actor: 'reader',
  accepts: asked,
  check: companyPublicProjection,
  handler(call) {
    const { db, reader, payload } = call;
    const sight = requireCompanySight(
      db,
      reader,
      namedCompany(db, payload),
      payload.public_preview,
    );
    return projectCompany(call, sight, payload.public_preview);
  },
});
