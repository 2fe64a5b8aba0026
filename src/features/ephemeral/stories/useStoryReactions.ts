import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { Story } from '../adapter/content.records.ts';
import { cachedRows } from '../lists/cachedRows.controller.ts';
import type { StoryViewerProps } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { useLikeToggle } from '../runtime/useLikeToggle.ts';
import { isOwnStory } from './storyGroups.records.ts';

interface ReactionOptions
  extends Pick<
    StoryViewerProps,
    'currentUser' | 'viewerActorType' | 'viewerActorId' | 'onStoryViewed'
  > {
  /** The stories whose view is confirmed or on its way. */
  registered: Set<string>;
}

/** Views and likes, shown in the viewer and in every cached list at once. */
export function useStoryReactions(options: ReactionOptions) {
  const { currentUser, viewerActorType, viewerActorId, registered, onStoryViewed } = options;
  const runtime = useContentRuntime();
  const { storyUiService, binding, canCreate } = runtime;
  const lists = cachedRows(useQueryClient(), runtime, 'story');
  const [changes, setChanges] = useState<Record<string, Partial<Story>>>({});
  // A highlight is opened without a viewer: it counts no views and takes no likes.
  const isActing =
    viewerActorType === binding.scope.context_type && viewerActorId === binding.scope.context_id;

  function change(id: string, members: Partial<Story>): void {
    setChanges((all) => ({ ...all, [id]: { ...all[id], ...members } }));
    lists.change(id, (story) => ({ ...story, ...members }));
  }

  async function registerView({ id, can_edit, can_register_view }: Story): Promise<void> {
    if (!isActing || can_edit || can_register_view === false || registered.has(id)) return;
    registered.add(id);
    try {
      const { views_count } = await storyUiService.registerView({ storyId: id });
      change(id, { viewer_has_seen: true, ...(views_count !== null && { views_count }) });
      onStoryViewed?.(id);
    } catch (error) {
      registered.delete(id);
      console.warn('registerStoryView failed:', error);
    }
  }

  return {
    /** A colleague may change one's role while it plays: the story was read with the old one. */
    latest: (story: Story): Story => ({
      ...story,
      ...changes[story.id],
      can_edit:
        canCreate && isOwnStory(story, binding.scope.context_type, binding.scope.context_id),
    }),
    change,
    registerView,
    canLike: isActing && canCreate && Boolean(currentUser?.id),
    likes: useLikeToggle({
      send: (storyId, liked) => storyUiService.toggleLike({ storyId, liked }),
      show: change,
    }),
  };
}
