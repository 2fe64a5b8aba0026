import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { NotificationEvents } from '#backend/services/wiring.ts';
import { reflects } from '#core/data/reflects.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { useOwnerEditorResource } from '#features/worker-editor/owner/useOwnerEditorResource.ts';
import { useProfilePresentationSnapshot } from '#features/worker-profile/cached/useProfilePresentationSnapshot.ts';
import { prepareCompanyPatch } from './management.records.ts';
import type { CompanyOwnerRuntime } from './owner.records.ts';

const shownElsewhere = ['name', 'alias', 'logo_asset_id'];

/** Whoever is no longer of the team gets no hint: their channel just closes, and a read tells why. */
const readingOnClose = (service: NotificationEvents): NotificationEvents => ({
  subscribeNotificationEvents: (onHint, options) =>
    service.subscribeNotificationEvents(onHint, {
      ...options,
      onClose(reason) {
        const { context_type, context_id } = options;
        onHint({ type: 'notifications_changed', context_type, context_id });
        options.onClose?.(reason);
      },
    }),
});

export function useCompanyEditor(runtime: CompanyOwnerRuntime) {
  const { accountId, scope, service } = runtime;
  const client = useQueryClient();
  const companyId = scope.context_id ?? '';
  const allowed = scope.context_type === 'company';
  const pinned = { expected_account_id: accountId };
  const [readRevision, setReadRevision] = useState(0);
  const isAskedBySection = useRef(false);

  const editor = useOwnerEditorResource({
    accountId,
    scope,
    service: readingOnClose(service),
    allowed,
    resourceKey: JSON.stringify([runtime.authGeneration, scope.role, scope.authority_version]),
    active: runtime.active,
    async read(assertCurrent) {
      const data = await service.getManagement({ companyId, ...pinned }, { assertCurrent });
      // Or a section that is refused and this page would make each other read without end.
      if (!isAskedBySection.current) setReadRevision((last) => last + 1);
      isAskedBySection.current = false;
      return data;
    },
    prepare: prepareCompanyPatch,
    write: (command) => service.updateProfile({ ...command, ...pinned }),
    shows: ({ company }, { patch }) => reflects(company, patch),
    onConfirmedSave(data, { patch }) {
      const visibilityKeys = Object.keys(patch.visibility ?? {});
      runtime.onConfirmedProfilePolicy(data, { visibilityKeys, isPublic: false });
      if (!shownElsewhere.some((name) => name in patch)) return;
      runtime.onContextsChanged();
      const posts = { accountId, contextType: 'company', contextId: companyId } as const;
      invalidateFeedScope(client, posts, null, { allDetails: true });
    },
  });

  const role = editor.data?.permissions.role;
  const hasOtherRole =
    role !== undefined && role !== (scope.role === 'member' ? 'viewer' : scope.role);
  // Menus and tabs go by the scope's role.
  const isOutdated = editor.isRefused || hasOtherRole;
  const renew = useEffectEvent(runtime.onContextsChanged);
  useEffect(() => {
    if (isOutdated) renew();
  }, [isOutdated]);

  const cachedPresentation = useProfilePresentationSnapshot({
    cache: runtime.presentationCache,
    kind: 'company',
    targetId: companyId,
    enabled: allowed && scope.isReady,
    source: editor.data,
    retired: editor.isRefused,
  });
  return {
    ...editor,
    cachedPresentation,
    /** Rises when the sections should read again too. */
    readRevision,
    /** What is typed outlives a change of rights, but not of account or company. */
    formKey: `company-owner ${accountId} ${companyId}`,
    checkAccess(): void {
      isAskedBySection.current = true;
      void editor.refresh();
    },
  };
}

export type CompanyEditor = ReturnType<typeof useCompanyEditor>;
