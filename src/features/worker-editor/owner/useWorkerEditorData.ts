/*
 * Binds the shared owner editor to the worker's service: how to read, build a command, write it
 * and recognise it in the data read back. After a write the feed's cached posts are invalidated;
 * after a confirmed save the runtime learns of changed visibility and identity. A saved
 * presentation is added to the result for the time before data arrives.
 */
import { useQueryClient } from '@tanstack/react-query';
import { reflects } from '#core/data/reflects.ts';
import { buildPostScope } from '#core/identity/actingScope.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { useProfilePresentationSnapshot } from '#features/profile/cached/useProfilePresentationSnapshot.ts';
import type { ProfileChange } from '../adapter/editorProfile.records.ts';
import type { WorkerOwnerRuntime } from './owner.records.ts';
import { useOwnerEditorResource } from '#features/profile/owner/useOwnerEditorResource.ts';

/** Name and portrait stand on other pages too. */
const showsElsewhere = ({ patch = {} }: ProfileChange) =>
  'full_name' in patch || 'profile_image_asset_id' in patch;

export function useWorkerEditorData(runtime: WorkerOwnerRuntime) {
  const { acting, accountId, scope, ownedWorkerId, service, routeActive = true } = runtime;
  const queryClient = useQueryClient();
  // The acting scope must be this very worker; another context of the same account does not
  // qualify.
  const allowed = scope.context_type === 'worker' && scope.context_id === ownedWorkerId;

  const editor = useOwnerEditorResource({
    accountId,
    scope,
    service,
    allowed,
    resourceKey: ownedWorkerId,
    active: routeActive && runtime.foreground,
    read: (assertCurrent) => service.getEditorData(acting, { assertCurrent }),
    // Throwing here keeps the command from being sent at all.
    prepare({ patch, visibility }: ProfileChange) {
      if (!routeActive) throw new Error('Riapri il profilo prima di modificarlo.');
      return { ...acting, patch, visibility };
    },
    async write(command) {
      await service.updateOwnerSettings(command);
      // Posts show their author's name and picture, also those of a Home that waits behind this page.
      const posts = buildPostScope(runtime.user, scope);
      // A new name or portrait refetches the active queries; a change of, say, languages alone
      // only marks posts as stale.
      const refetchType = showsElsewhere(command) ? 'active' : 'none';
      if (posts) invalidateFeedScope(queryClient, posts, null, { allDetails: true, refetchType });
    },
    // Compares only the fields that the command carried, so other differences in the profile do
    // not matter.
    shows: ({ profile }, { patch = {}, visibility = {} }) =>
      reflects(profile, patch) && reflects(profile.visibility, visibility),
    onConfirmedSave(data, command) {
      const { patch = {}, visibility = {} } = command;
      const visibilityKeys = Object.keys(visibility);
      // `isPublic` tells that the patch touched `is_public`, not its value: setting it to false
      // also gives true.
      runtime.onConfirmedProfilePolicy(data, { visibilityKeys, isPublic: 'is_public' in patch });
      if (showsElsewhere(command)) runtime.onIdentitySaved?.();
    },
  });

  const cachedPresentation = useProfilePresentationSnapshot({
    cache: runtime.presentationCache,
    kind: 'worker',
    targetId: ownedWorkerId,
    enabled: allowed && scope.isReady,
    source: editor.data,
    retired: editor.isRefused,
  });
  return { ...editor, cachedPresentation };
}

export type WorkerEditor = ReturnType<typeof useWorkerEditorData>;
