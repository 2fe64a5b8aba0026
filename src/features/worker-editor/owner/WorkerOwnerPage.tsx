/*
 * Joins the editor's data, the single open dialog and the page view for a worker's own profile.
 * Without data it shows a saved copy, a waiting screen or a failure notice instead. With data it
 * builds the `visit` that the view and the dialogs share, and both change the dialog through the
 * same `open`. All hooks of the page run before the early return, so their order holds when data
 * arrives.
 */
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { useLeftOpen } from '#core/routing/useEntryState.ts';
import { CachedProfilePresentation } from '#features/profile/cached/CachedProfilePresentation.tsx';
import { ProfileReconnection } from '#features/profile/page/ProfileNotices.tsx';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';
import { editorOfSection } from '../quick/sections.records.ts';
import { useManageLink } from '#features/profile/sharing/useManageLink.ts';
import {
  ChromeBar,
  EditorUnavailable,
  PageNotice,
} from '#features/profile/owner/EditorNotices.tsx';
import type { OwnerDialog, OwnerVisit, WorkerOwnerRuntime } from './owner.records.ts';
import { OwnerDialogs } from './OwnerDialogs.tsx';
import { useWorkerEditorData, type WorkerEditor } from './useWorkerEditorData.ts';
import { WorkerOwnerView } from './WorkerOwnerView.tsx';

/** One's own profile. The shell mounts another for another account, context or right. */
export default function WorkerOwnerPage(runtime: WorkerOwnerRuntime) {
  const { routeActive = true } = runtime;
  const editor = useWorkerEditorData(runtime);
  // The worker's id is part of the key, so a dialog left open belongs to that one profile.
  const [dialog, setDialog] = useLeftOpen<OwnerDialog>(`owner of ${runtime.ownedWorkerId}`);

  // The error of an earlier save is cleared on every change of dialog, closing included, so it
  // does not turn up in the next form.
  function open(next: OwnerDialog | null): void {
    editor.dismissError();
    setDialog(next);
  }
  // The condition turns false while a dialog is open or the editor is locked, so a link does not
  // replace a form in use.
  useManageLink(routeActive && !editor.isLocked && !dialog, {
    visibility: () => open({ kind: 'sharing', panel: 'privacy' }),
    endorsements: () => open({ kind: 'endorsements', of: 'incoming' }),
  });

  if (!editor.data) return <WithoutProfile runtime={runtime} editor={editor} />;
  const visit: OwnerVisit = {
    profile: editor.data.profile,
    active: routeActive && runtime.foreground,
    // A key for which `editorOfSection` finds no editor is ignored, and the dialog stays as it
    // was.
    selectSection(key) {
      const next = editorOfSection(key);
      if (next) open(next);
    },
    onClose: () => open(null),
  };
  return (
    <section aria-label="Editor proprietario lavoratore">
      <WorkerOwnerView {...{ runtime, editor, visit, dialog, open }} />
      {dialog ? (
        <OwnerDialogs {...{ runtime, editor, visit, dialog }} />
      ) : (
        <PageNotice editor={editor} />
      )}
    </section>
  );
}

function WithoutProfile({
  runtime,
  editor,
}: {
  runtime: WorkerOwnerRuntime;
  editor: WorkerEditor;
}) {
  const { phase, cachedPresentation } = editor;
  const ownerChrome = useOwnerChrome();
  // Only these two phases count as failed; `waiting` and `loading` still lead to the waiting
  // screen or the plain copy.
  const hasFailed = phase === 'error' || phase === 'forbidden';
  if (cachedPresentation) {
    // A saved copy that no live page is about to replace is all that will be painted.
    const isPainted = hasFailed || undefined;
    return (
      <div
        className="relative"
        data-persistent-page-ready={isPainted}
        data-ui-navigation-ready={isPainted}
      >
        <CachedProfilePresentation
          snapshot={cachedPresentation}
          localImages={runtime.localImages}
        />
        {/* Outside the copy, which is inert. */}
        {ownerChrome}
        {hasFailed && (
          <ProfileReconnection busy={editor.rechecking} onRetry={() => void editor.refresh()} />
        )}
      </div>
    );
  }
  return (
    <>
      <ChromeBar />
      {hasFailed ? (
        <EditorUnavailable editor={editor} onClose={runtime.onClose} />
      ) : (
        <StatusScreen logoOnly profileEffect>
          Riprendo la sessione…
        </StatusScreen>
      )}
    </>
  );
}
