/*
 * Gives a screen the state and the operations of a story media picker as one flat object. The
 * picker is built from the runtime's creator, the limits and a stabilised onEnterEditor, and is
 * keyed by the runtime's lifetimeKey.
 */
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ContentRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import {
  createMediaPicker,
  type MediaPicker,
  type MediaPickerOptions,
  type StoryMediaState,
} from './mediaPicker.controller.ts';

interface MediaPickerSettings extends Omit<MediaPickerOptions, 'creator'> {
  runtime: Pick<ContentRuntime, 'creator' | 'lifetimeKey'>;
}

export function useStoryMediaPicker({ runtime, onEnterEditor, ...limits }: MediaPickerSettings) {
  const events = useStable({ onEnterEditor });
  const [media, picker] = useController<StoryMediaState, MediaPicker>(
    () => createMediaPicker({ creator: runtime.creator, ...limits, ...events }),
    runtime.lifetimeKey,
  );
  // draftReady is derived on each render, so it cannot disagree with mediaUrl.
  return { ...media, ...picker.operations, draftReady: media.mediaUrl !== null };
}
export type StoryMediaPicker = ReturnType<typeof useStoryMediaPicker>;
