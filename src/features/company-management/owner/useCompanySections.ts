import { useState } from 'react';
import { useCollectiveAgreements } from '../agreements/useCollectiveAgreements.ts';
import { useCompanyCollection } from '../collections/useCompanyCollection.ts';
import { useRealityCard } from '../reality/useRealityCard.ts';
import type { SectionHost } from '../section/useCompanySection.ts';
import type { CompanyManagement } from './management.records.ts';
import type { CompanyOwnerRuntime } from './owner.records.ts';
import type { CompanyEditor } from './useCompanyEditor.ts';

/** The sections that both the page and their own sheets show, so that each is read once. */
export function useCompanySections(
  runtime: CompanyOwnerRuntime,
  editor: CompanyEditor,
  { company, permissions }: CompanyManagement,
) {
  const { accountId, scope, authGeneration, isInteractive, collectionsService, realityService } =
    runtime;
  const host: SectionHost = {
    accountId,
    scope,
    authGeneration,
    isInteractive,
    // Not the scope's, which stays as it was after a change of role.
    expectedRole: permissions.role,
    readRevision: editor.readRevision,
    onAccessChanged: editor.checkAccess,
    onAccessUncertain: editor.checkAccess,
  };
  const reality = useRealityCard({
    ...host,
    service: realityService,
    enabled: realityService !== null,
  });
  const ccnl = useCollectiveAgreements({ ...host, service: runtime.ccnlService });
  const projects = useCompanyCollection({ ...host, service: collectionsService, kind: 'projects' });
  const needs = useCompanyCollection({ ...host, service: collectionsService, kind: 'needs' });
  const [isSheetSaving, onSavingChange] = useState(false);

  const stored = company.visibility?.reality_card;
  const audience = stored === 'public' || stored === 'followers' ? stored : 'private';
  return {
    host,
    reality,
    ccnl,
    projects,
    needs,
    /** Undefined for those who are not told the audiences: unknown is not private. */
    realityAudience: permissions.can_manage_identity ? audience : undefined,
    onSavingChange,
    saving: isSheetSaving || [editor, reality, ccnl, projects, needs].some(({ saving }) => saving),
  } as const;
}

export type CompanySections = ReturnType<typeof useCompanySections>;
