/*
 * Gives a viewer the public reality receipt of one company. The company named in the payload goes
 * through the sight check for the viewer's context, and the receipt is built from that check's
 * result, so the order of the two is fixed.
 */
import { exact } from '#core/data/exact.ts';
import { publicRealityReceipt } from '#features/company-profile/reality/realityCard.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { realityReceiptFor } from '../../domain/companies/reality.ts';
import { requireCompanySight } from '../../domain/companies/sight.ts';
import { companyMembers, namedCompany } from '../../domain/companies/targets.ts';
import { viewingMembers } from '../../domain/contexts.ts';

const asked = exact({ ...companyMembers, ...viewingMembers });

export default defineProcedure({
  name: 'get_company_reality',
  actor: 'viewer',
  accepts: asked,
  check: publicRealityReceipt,
  handler: ({ db, context, payload }) =>
    realityReceiptFor(db, requireCompanySight(db, context, namedCompany(db, payload))),
});
