/*
 * Ties the generic company section to two service calls: one lists and changes the agreements, the
 * other reads the catalogue. The section receives the list reader, the command builder and the
 * test that a command took effect. Catalogue pages travel through the section's `ask` instead, and
 * reach the caller once they are shown to fit the company asked for.
 */
import { createBackendError } from '#core/data/errors.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { CcnlCatalogFilters } from '#features/jobs/adapter/jobCalls.records.ts';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { readOnlyText } from '../section/section.records.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import {
  buildCcnlCommand,
  type CcnlInput,
  type CompanyCcnlProjection,
  invalidCcnl,
  keepRemovedLinks,
  showsCcnlCommand,
} from './ccnl.records.ts';

type Service = Pick<
  CompanyOperations,
  'manageCollectiveAgreements' | 'getCollectiveAgreementCatalog'
>;

/** The agreements that a company declares, and the catalogue from which it chooses them. */
export function useCollectiveAgreements({ service, ...host }: SectionHost & { service: Service }) {
  const section = useCompanySection<CompanyCcnlProjection, CcnlInput>(host, {
    name: 'ccnl',
    scopeChanged: {
      code: 'CCNL_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri i contratti.',
    },
    refusedText: () => 'Operazione non confermata. Verifica l’elenco prima di riprovare.',
    noticeOf: () => 'Contratti aggiornati.',
    hasConflicts: true,
    roleOf: ({ permissions }) => permissions.role,
    read: (who, guard) =>
      service.manageCollectiveAgreements({ ...who, action: 'list', include_removed: true }, guard),
    shows: showsCcnlCommand,
    // The right to edit and the command both rest on the data handed in here. A reader without
    // that right is stopped by the throw, before a command is built or a call made.
    prepare(input, { permissions, agreements }) {
      if (!permissions.can_edit) throw new Error(readOnlyText);
      const command = buildCcnlCommand(input, agreements);
      // `who` is spread last, so its keys win over like-named ones in the command. `agreements` is
      // still the list from before the change, which `keepRemovedLinks` gets next to the reply.
      return async (who, guard) =>
        keepRemovedLinks(
          await service.manageCollectiveAgreements({ ...command, ...who }, guard),
          agreements,
        );
    },
  });

  const catalog = (filters: CcnlCatalogFilters) =>
    section.ask(async ({ companyId: company_id, expected_account_id }, guard) => {
      const page = await service.getCollectiveAgreementCatalog(
        { ...filters, company_id, expected_account_id },
        guard,
      );
      // An entry without a link passes, and so does an empty page. A single link that names
      // another company turns down the whole page.
      const isOurs = page.agreements.every(
        ({ company_link: link }) => !link || link.company_id === company_id,
      );
      if (!page.company_configuration_available || !isOurs)
        throw createBackendError(503, invalidCcnl);
      return page;
    });
  return { ...section, ...useStable({ catalog }) };
}

export type CcnlEditor = ReturnType<typeof useCollectiveAgreements>;
