/*
 * Returns the management view of a company to an account. requireCompanyRight runs first, because
 * arguments are evaluated before the call, and what it returns is passed on to projectManagement.
 */
import { exact, text } from '#core/data/exact.ts';
import { companyManagement } from '#features/company-management/owner/management.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { projectManagement } from '../../domain/companies/management.ts';
import { requireCompanyRight } from '../../domain/companies/rights.ts';

const question = exact({ companyId: text(1, 120) });

export default defineProcedure({
  name: 'get_company_management',
  actor: 'account',
  accepts: question,
  check: companyManagement,
  handler: ({ db, account, payload: { companyId } }) =>
    projectManagement(db, companyId, requireCompanyRight(db, account.id, companyId)),
});
