/*
 * Gathers what the pieces of the owner's page share: the company and its rights, the sections, the
 * two pictures and the one dialog that may be open. Dialogs go through `open`, whether a button or
 * a manage link asks for them, so saving holds them all back in the same way.
 */
import { useLeftOpen } from '#core/routing/useEntryState.ts';
import { useManageLink } from '#features/profile/sharing/useManageLink.ts';
import { useIdentityImage } from '#storage/images/useIdentityImage.ts';
import type { CompanyManagement } from './management.records.ts';
import type { CompanyDialog, CompanyOwnerRuntime } from './owner.records.ts';
import type { CompanyEditor } from './useCompanyEditor.ts';
import { useCompanySections } from './useCompanySections.ts';

export interface OwnerPageInputs {
  runtime: CompanyOwnerRuntime;
  editor: CompanyEditor;
  data: CompanyManagement;
}

/** What every piece of the owner's page gets. */
export function useOwnerPage({ runtime, editor, data }: OwnerPageInputs) {
  const { company, permissions } = data;
  const { scope, routeActive } = runtime;
  const sections = useCompanySections(runtime, editor, data);

  // The key carries the company's id, which keeps the dialog of one company apart from that of
  // another.
  const [dialog, setDialog] = useLeftOpen<CompanyDialog>(`owner of ${company.id}`);
  /** Null closes what is open. */
  function open(next: CompanyDialog | null): void {
    // Only opening waits for a save; null passes, so a dialog can be closed while something is
    // still saving.
    if (next && sections.saving) return;
    editor.dismissError();
    setDialog(next);
  }
  // Manage links are taken up only when nothing is open or saving, so that they neither replace a
  // dialog nor run into the refusal in `open`.
  const isIdle = !dialog && !sections.saving;
  useManageLink(routeActive && isIdle, {
    visibility: permissions.can_manage_privacy
      ? () => open({ kind: 'sharing', panel: 'privacy' })
      : null,
    inbound: () => open({ kind: 'section', section: 'inbound' }),
    verification: () => open({ kind: 'section', section: 'verification' }),
  });

  const reader = {
    service: runtime.mediaService,
    accountId: runtime.accountId,
    contextType: 'company',
    contextId: company.id,
    viewerContextType: scope.context_type,
    viewerContextId: scope.context_id,
    viewMode: 'owner',
    owner: true,
    active: runtime.active,
  } as const;
  const logo = useIdentityImage({ ...reader, assetId: company.logo_asset_id });
  const cover = useIdentityImage({ ...reader, assetId: company.cover_asset_id });

  // `isPainted` waits only for pictures that are pending: one that failed does not hold it back.
  return {
    company,
    permissions,
    runtime,
    editor,
    sections,
    images: { logo: logo.url, cover: cover.url },
    isPainted: logo.status !== 'pending' && cover.status !== 'pending',
    isIdle,
    dialog,
    open,
  };
}

export type OwnerPage = ReturnType<typeof useOwnerPage>;
