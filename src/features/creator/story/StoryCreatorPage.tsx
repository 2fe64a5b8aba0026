import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useLocation, useNavigate } from 'react-router';
import { pagePath } from '#core/routing/paths.ts';
import { refreshStoryListsAfterPublish } from '#features/ephemeral/lists/ephemeralLists.controller.ts';
import { MediaWaiting } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import {
  type ContentRuntime,
  hasContent,
} from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CreatorFullscreenShell } from '../stage/CreatorFullscreenShell.tsx';
import { isMeantForAnother, returnPath } from './story.records.ts';
import { StoryCreator } from './StoryCreator.tsx';

export default function StoryCreatorPage() {
  const runtime = useEphemeralRuntime();
  const query = new URLSearchParams(useLocation().search);
  if (!hasContent(runtime) || !runtime.canCreate) {
    return (
      <CreatorFullscreenShell>
        <div className="grid h-full place-content-center gap-4 p-6 text-center">
          <p role="status">Creazione non disponibile per questo accesso.</p>
          <Button to={pagePath('Home')} replace>
            Torna alla Home
          </Button>
        </div>
      </CreatorFullscreenShell>
    );
  }
  if (isMeantForAnother(query, runtime.binding.scope)) {
    return (
      <CreatorFullscreenShell>
        <MediaWaiting />
      </CreatorFullscreenShell>
    );
  }
  return <StoryCreatorRoute key={runtime.lifetimeKey} runtime={runtime} path={returnPath(query)} />;
}

function StoryCreatorRoute({ runtime, path }: { runtime: ContentRuntime; path: string | null }) {
  const navigate = useNavigate();
  const queryClient = useQueryClient();
  const [isRetired, setRetired] = useState(false);
  // A late close or publication must not take the person away from wherever they are by then.
  const mayLeave = useRef(false);
  useLayoutEffect(() => {
    mayLeave.current = true;
    return () => void (mayLeave.current = false);
  }, []);

  function leave(): void {
    if (!mayLeave.current) return;
    mayLeave.current = false;
    // In a tab that was opened on the creator, the entry before is another site's, or none.
    const isFirstPage =
      history.length <= 1 || (history.state as { idx?: number } | null)?.idx === 0;
    if (path || isFirstPage) void navigate(path ?? pagePath('Home'), { replace: true });
    else void navigate(-1);
  }

  async function onPublished(): Promise<void> {
    // The story is out whether or not the lists could be read; they are read again later.
    await refreshStoryListsAfterPublish({ runtime, queryClient }).catch(() => {});
    leave();
  }

  if (isRetired) return null;
  return (
    <StoryCreator
      runtime={runtime}
      onClose={leave}
      onPublished={onPublished}
      retireNativeOwner={() => flushSync(() => setRetired(true))}
    />
  );
}
