import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { refreshStoryListsAfterPublish } from '#features/ephemeral/lists/ephemeralLists.controller.ts';
import { MediaWaiting, ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import {
  type ContentRuntime,
  hasContent,
} from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { CloseIcon } from '#ui/icons.ts';
import { CreationUnavailable } from '../entry/CreationUnavailable.tsx';
import { isMeantForAnother } from '../entry/entry.records.ts';
import { useCreatorExit } from '../entry/useCreatorExit.ts';
import { CreatorFullscreenShell } from '../stage/CreatorFullscreenShell.tsx';
import { StoryCreator } from './StoryCreator.tsx';

export default function StoryCreatorPage() {
  const runtime = useEphemeralRuntime();
  const query = new URLSearchParams(useLocation().search);
  const exit = useCreatorExit();
  const [isFilming, setFilming] = useState(false);
  // A colleague may take the right away in the middle: what is being filmed is kept like any story that is left.
  if (!hasContent(runtime) || !(runtime.canCreate || isFilming)) return <CreationUnavailable />;
  if (isMeantForAnother(query, runtime.binding.scope)) {
    return (
      <CreatorFullscreenShell>
        <MediaWaiting />
        <div className="ql-creator-top">
          <ViewerButton icon={CloseIcon} label="Chiudi creator story" onClick={exit} />
        </div>
      </CreatorFullscreenShell>
    );
  }
  return <StoryCreatorRoute key={runtime.lifetimeKey} runtime={runtime} onFilming={setFilming} />;
}

interface StoryCreatorRouteProps {
  runtime: ContentRuntime;
  onFilming(isFilming: boolean): void;
}

function StoryCreatorRoute({ runtime, onFilming }: StoryCreatorRouteProps) {
  const exit = useCreatorExit();
  const queryClient = useQueryClient();
  // A late close or publication must not take the person away from wherever they are by then.
  const mayLeave = useRef(false);
  useLayoutEffect(() => {
    mayLeave.current = true;
    return () => void (mayLeave.current = false);
  }, []);

  function leave(): void {
    if (!mayLeave.current) return;
    mayLeave.current = false;
    exit();
  }

  /** The story is out whether or not the lists could be read; they are read again later. */
  const refreshLists = () =>
    refreshStoryListsAfterPublish({ runtime, queryClient }).catch(() => {});

  return (
    <StoryCreator
      runtime={runtime}
      onFilming={onFilming}
      onClose={leave}
      onPublished={() => refreshLists().then(leave)}
      onFoundPublic={refreshLists}
    />
  );
}
