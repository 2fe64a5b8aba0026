import { useEffect } from 'react';
import { storyCopyPrefix } from '#core/data/versionedDraft.ts';
import { storyOverlays } from '../stage/overlays.records.ts';
import type { StoryEditorState } from './storyEditor.controller.ts';

/** Long enough for a drag to end first: writing to the storage blocks the frame. */
const restMs = 400;

function store(key: string, copy: object | null): void {
  try {
    if (copy) localStorage.setItem(key, JSON.stringify(copy));
    else localStorage.removeItem(key);
  } catch {
    // The story is still in the editor, and its draft does not depend on this copy.
  }
}

/** Mirrors the story, without its media, on the device for as long as it is being edited. */
export function useLocalWorkingCopy(scopeKey: string, story: StoryEditorState): void {
  const key = `${storyCopyPrefix}${scopeKey}`;
  const { media, mode, mediaTransform, overlays, audio } = story;
  useEffect(() => () => store(key, null), [key]);
  useEffect(() => {
    if (!media || mode !== 'edit') return store(key, null);
    const write = () =>
      store(key, {
        mediaType: media.mediaType,
        mediaTransform,
        overlays: storyOverlays(overlays),
        audio: audio.track_id ? audio : undefined,
        durationSec: media.durationSec,
      });
    const timer = setTimeout(write, restMs);
    return () => clearTimeout(timer);
  }, [key, media, mode, mediaTransform, overlays, audio]);
}
