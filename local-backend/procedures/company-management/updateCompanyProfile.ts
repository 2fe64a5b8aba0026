/*
 * Saves a patch to a company's profile for an account that has rights there. The handler asks for
 * the right to the company first, then refuses an empty patch, fields beyond that right and an
 * outdated brand revision, in that order. The company itself changes only after these checks, and
 * a new name is then followed up for the verification.
 */
import { exact, integer, optional, text } from '#core/data/exact.ts';
import {
  canPatchCompany,
  companySaveReceipt,
  touchesBrand,
} from '#features/company-management/owner/management.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { applyCompanyPatch, companyPatch } from '../../domain/companies/management.ts';
import { findCompany } from '../../domain/companies/profiles.ts';
import { changeCompany, requireCompanyRight } from '../../domain/companies/rights.ts';
import { followNewName } from '../../domain/companies/verification.ts';
import { noteActing } from '../../domain/contexts.ts';

const command = exact({
  companyId: text(1, 120),
  patch: companyPatch,
  expected_brand_revision: optional(integer(0)),
});

export default defineProcedure({
  name: 'update_company_profile',
  actor: 'account',
  accepts: command,
  check: companySaveReceipt,
  handler(call) {
    const { db, account, payload } = call;
    const { companyId, patch } = payload;
    const rights = requireCompanyRight(db, account.id, companyId);
    if (Object.keys(patch).length === 0) refuse(400, 'empty_patch');
    if (!canPatchCompany(patch, rights)) refuse(403, 'not_allowed');
    noteActing(db, account.id, companyId);
    const company = findCompany(db, companyId)!;
    // A brand patch that leaves the revision out is refused as well, since undefined never equals
    // the stored number.
    if (touchesBrand(patch) && payload.expected_brand_revision !== company.brand_revision) {
      refuse(409, 'brand_changed');
    }
    changeCompany(call, companyId, () => applyCompanyPatch(call, company, patch));
    // The record was read before the patch was applied, so it is passed together with the new
    // name.
    if (patch.name !== undefined) followNewName(call, company, patch.name);
    return { ok: true as const, company: { id: companyId } };
  },
});
