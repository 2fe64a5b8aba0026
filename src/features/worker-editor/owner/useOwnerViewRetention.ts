import { useEffect } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import type { WorkerOwnerRuntime } from './owner.records.ts';
import type { EditorStatus } from '#features/profile/owner/useOwnerEditorResource.ts';

interface RetentionOptions {
  runtime: WorkerOwnerRuntime;
  editor: EditorStatus;
  enabled: boolean;
  /** Posts and players must not go on behind another page. */
  showsActivity: boolean;
}

const overlays = ':is([role=dialog], [role=alertdialog], [role=menu]):not([data-state=closed])';

/** Asks the session to keep the page as it is while it is hidden or the application sleeps. */
export function useOwnerViewRetention(options: RetentionOptions): void {
  const { runtime, editor, enabled, showsActivity } = options;
  const { resumeService, accountId, authGeneration } = runtime;
  const { context_id: contextId, role } = runtime.scope;
  const tests = useStable({
    canRetain: () => editor.canRetain() && !document.querySelector(overlays),
    revalidate: editor.refresh,
  });
  useEffect(() => {
    if (!enabled || role !== 'owner') return;
    return resumeService.retainOwnerView({
      accountId,
      authGeneration,
      contextType: 'worker',
      contextId,
      role,
      allowRouteParking: !showsActivity,
      ...tests,
    });
  }, [resumeService, accountId, authGeneration, contextId, role, enabled, showsActivity, tests]);
}
