/*
 * Lists a company's collective agreement declarations or changes one, answering both with the same
 * shape. The right required follows from the action, a change is written through changeCompany,
 * and the list is read afterwards so that the answer reflects the write.
 */
import { ccnlProjection } from '#features/company-management/agreements/ccnl.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import {
  declarationCommand,
  declarationsOf,
  writeDeclaration,
} from '../../domain/companies/declarations.ts';
import { changeCompany, requireCompanyRight } from '../../domain/companies/rights.ts';

export default defineProcedure({
  name: 'manage_company_collective_agreements',
  actor: 'context',
  anyRole: ({ action }) => action === 'list',
  accepts: declarationCommand,
  check: ccnlProjection,
  handler(call) {
    const { db, account, context, payload } = call;
    const isRead = payload.action === 'list';
    const right = isRead ? 'can_view' : 'can_manage_identity';
    const { role, can_manage_identity } = requireCompanyRight(db, account.id, context.id, right);
    // On a read this is true, which strictly equals no id, so the find below gives undefined and
    // agreement becomes null.
    const changedId =
      isRead || changeCompany(call, context.id, () => writeDeclaration(call, payload));
    const links = declarationsOf(db, context.id);
    return {
      ok: true as const,
      permissions: {
        role,
        can_read: true as const,
        can_edit: can_manage_identity,
        can_verify: false,
      },
      agreements: links.filter(({ status }) => payload.include_removed || status !== 'removed'),
      agreement: links.find(({ id }) => id === changedId) ?? null,
    };
  },
});
