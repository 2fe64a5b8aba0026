/*
 * Conceals its children when the page is hidden and decides on the return whether they may show
 * again. The visibility listener moves the registry to suspended or retired, and `phase` brings
 * that back into rendering. A suspended tree stays mounted but inert and invisible until
 * `revalidate` succeeds; a retired one is unmounted and replaced under a new `lifetime`. Registry,
 * provider and DOM all hang on that number, so they are renewed together.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible, onWindowEvent } from '#core/page/windowEvents.ts';
import {
  type ActivityPhase,
  type ActivityRegistry,
  createWorkerActivityRegistry,
} from '#features/ephemeral/lists/activityRegistry.controller.ts';
import { ActivityReaderRegistryContext } from '#features/ephemeral/lists/useActivityListReader.ts';
import { hasContent } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { Note } from '#ui/surfaces/Note.tsx';

interface RetainedStoriesProps {
  keepSessionView(): boolean;
  children: ReactNode;
}

/**
 * When the application is left and its session may not stay on screen, the stories are concealed in
 * place. They show again once the backend has given the same lists, and are otherwise built anew.
 */
export function RetainedStories({ keepSessionView, children }: RetainedStoriesProps) {
  const runtime = useEphemeralRuntime();
  const root = useRef<HTMLDivElement>(null);
  const [lifetime, setLifetime] = useState(0);
  // Suspending needs content, an idle creator and no open dialog or menu anywhere in the document.
  // With a menu open, for example, the stories are not kept for the return.
  const { canIdle, mayStay } = useStable({
    mayStay: keepSessionView,
    canIdle: () =>
      hasContent(runtime) &&
      runtime.creator.getResumeStatus().idle &&
      !document.querySelector('[role=dialog], [role=alertdialog], [role=menu]'),
  });
  // Keyed by `lifetime`, so going from 0 to 1 gives a fresh registry in place of the retired one.
  const [phase, registry] = useController<ActivityPhase, ActivityRegistry>(
    () =>
      createWorkerActivityRegistry({
        identity: lifetime,
        isCurrent: () => true,
        canIdle,
        onSuspend: () => {},
        onRetired: () => {},
      }),
    String(lifetime),
  );

  useEffect(() => {
    function onVisibility(): void {
      // Coming back is not handled here but by `isBack` below, which also waits for the runtime's
      // media.
      if (isDocumentVisible() || mayStay()) return;
      // Concealed players stay in the document and would go on sounding, so they are paused by
      // hand.
      for (const player of root.current?.querySelectorAll('video, audio') ?? []) {
        if (player instanceof HTMLMediaElement) player.pause();
      }
      // The registry hears of the hiding before it is asked to suspend. If it refuses, the tree is
      // given up instead of being left on screen.
      registry.documentHidden();
      if (!registry.suspend()) registry.retire();
    }
    document.addEventListener('visibilitychange', onVisibility);
    const stop = onWindowEvent('openFlashReelViewer', registry.vetoViewer);
    return () => {
      document.removeEventListener('visibilitychange', onVisibility);
      stop();
    };
  }, [registry, mayStay]);

  // Read during render, so it turns true only with a render that follows the return; a visible
  // page without enabled media does not count.
  const isBack = runtime?.mediaEnabled === true && isDocumentVisible();
  useEffect(() => {
    if (!isBack || phase !== 'suspended') return;
    // Each step runs only if the one before gave a true value: the same lists, then an accepted
    // return, then `resumed`. The promise is not awaited, so the stories stay concealed meanwhile.
    void registry.revalidate().then((isSame) => isSame && registry.accept() && registry.resumed());
  }, [registry, phase, isBack]);

  if (phase === 'retired') {
    // Setting state while rendering makes React render again at once with the new number. While
    // the page is still away the note simply stays, and the rebuilding waits for the return.
    if (isBack) setLifetime(lifetime + 1);
    return <Note role="status">Attività da verificare nuovamente…</Note>;
  }
  // Every phase but 'idle' conceals, so the steps between suspension and full return are covered
  // too.
  const isConcealed = phase !== 'idle';
  return (
    <div key={lifetime} ref={root} inert={isConcealed} className={isConcealed ? 'invisible' : ''}>
      <ActivityReaderRegistryContext value={registry}>{children}</ActivityReaderRegistryContext>
    </div>
  );
}
