import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { reflects } from '#core/data/reflects.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { useOwnerEditorResource } from '#features/profile/owner/useOwnerEditorResource.ts';
import { useProfilePresentationSnapshot } from '#features/profile/cached/useProfilePresentationSnapshot.ts';
import { prepareCompanyPatch } from './management.records.ts';
import type { CompanyOwnerRuntime } from './owner.records.ts';

const shownElsewhere = ['name', 'alias', 'logo_asset_id'];

/** For so long after their own read the sections have nothing to catch up with. */
const freshMs = 5000;

/** Which reads of the company its sections follow with reads of their own. */
function createFollowing() {
  let followedAt = Infinity;
  let cause: 'section' | 'join' | null = null;
  /** The channel was closed: the sections may have missed something however lately they read. */
  let wasCut = false;
  return {
    /** Why the next read happens; null is a reason to read the sections too. */
    next(why: typeof cause): void {
      cause = why;
    },
    cut(): void {
      wasCut = true;
    },
    begin(): boolean {
      const isFresh = cause === 'join' && !wasCut && performance.now() - followedAt < freshMs;
      // Or a section that is refused and this page would make each other read without end.
      const isFollowed = cause !== 'section' && !isFresh;
      if (cause === 'join') wasCut = false;
      cause = null;
      return isFollowed;
    },
    follow(): void {
      followedAt = performance.now();
    },
  };
}

/**
 * Whoever is no longer of the team gets no hint: their channel just closes, and a read tells why. The
 * read after a join only makes up for hints missed before it.
 */
const noting = (
  service: NotificationEvents,
  following: ReturnType<typeof createFollowing>,
): NotificationEvents => ({
  subscribeNotificationEvents(onHint, options) {
    const hint: typeof onHint = (event) => {
      following.next(null);
      onHint(event);
    };
    const channel = service.subscribeNotificationEvents(hint, {
      ...options,
      onClose(reason) {
        const { context_type, context_id } = options;
        hint({ type: 'notifications_changed', context_type, context_id });
        if (reason) following.cut();
        options.onClose?.(reason);
      },
    });
    channel.ready.then(
      () => following.next('join'),
      () => {},
    );
    return channel;
  },
});

export function useCompanyEditor(runtime: CompanyOwnerRuntime) {
  const { accountId, scope, service } = runtime;
  const client = useQueryClient();
  const companyId = scope.context_id ?? '';
  const allowed = scope.context_type === 'company';
  const pinned = { expected_account_id: accountId };
  const [readRevision, setReadRevision] = useState(0);
  const [following] = useState(createFollowing);

  const editor = useOwnerEditorResource({
    accountId,
    scope,
    service: noting(service, following),
    allowed,
    resourceKey: String(runtime.authGeneration),
    active: runtime.active,
    async read(assertCurrent) {
      const isFollowed = following.begin();
      const data = await service.getManagement({ companyId, ...pinned }, { assertCurrent });
      if (isFollowed) {
        following.follow();
        setReadRevision((last) => last + 1);
      }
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

  // A save reads the company before and after: the sections then read once, when it is over.
  const [followed, setFollowed] = useState(readRevision);
  if (!editor.saving && followed !== readRevision) setFollowed(readRevision);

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
    readRevision: followed,
    /** What is typed outlives a change of rights, but not of account or company. */
    formKey: `company-owner ${accountId} ${companyId}`,
    checkAccess(): void {
      following.next('section');
      void editor.refresh();
    },
  };
}

export type CompanyEditor = ReturnType<typeof useCompanyEditor>;
