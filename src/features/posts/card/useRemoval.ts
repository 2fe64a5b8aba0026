import { useQueryClient } from '@tanstack/react-query';
import { type RefObject, useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import { actingAs } from '#core/identity/actingScope.ts';
import { moveFocusTo } from '#core/page/focus.ts';
import { feedEvents } from '../feed/feedEvents.controller.ts';
import { invalidateFeedScope } from '../feed/feedQueries.adapter.ts';
import { patchPost } from '../feed/postPatch.adapter.ts';
import { focusCardActions, passFocusOn } from './cardFocus.controller.ts';
import type { PostCardModel } from './usePostCard.ts';

type RemovalState = 'idle' | 'confirming' | 'collapsing' | 'failed' | 'removed';

/** Folds the card away, gap included, and gives the way back. */
async function foldAway(card: HTMLElement): Promise<() => void> {
  const fold = card.animate?.(
    [
      { height: `${card.offsetHeight}px`, opacity: 1 },
      {
        height: 0,
        marginBottom: '-10px',
        opacity: 0,
        transform: 'scaleY(.93) translateX(-5px)',
      },
    ],
    { duration: 280, easing: 'ease', fill: 'forwards' },
  );
  await fold?.finished;
  return () => {
    fold?.reverse();
    void fold?.finished.then(() => fold.cancel());
  };
}

/** Deleting and hiding: both end with a card that is gone, here and in every list of the scope. */
export function useRemoval(card: PostCardModel, root: RefObject<HTMLElement | null>) {
  const { post, scope, isCurrent, postWorkflow, postService } = card;
  const client = useQueryClient();
  const [state, setState] = useState<RemovalState>('idle');

  /**
   * Also when the page was hidden meanwhile or the card is gone: the backend has removed the post,
   * so no list may go on showing it.
   */
  function forget(): void {
    if (!scope) return;
    if (root.current) passFocusOn(root.current);
    setState('removed');
    patchPost(client, scope, post.id, null);
    invalidateFeedScope(client, scope, post.id);
  }

  async function remove(): Promise<void> {
    if (!scope || !postWorkflow || !root.current || !isCurrent()) return;
    setState('collapsing');
    // The question goes with its buttons, and the card may come back.
    moveFocusTo(root.current);
    const unfold = await foldAway(root.current);
    const stay = (next: RemovalState) => {
      unfold();
      setState(next);
    };
    // Left before anything was sent: the person may have changed their mind.
    if (!isCurrent()) return stay('idle');
    try {
      // The same at every attempt, as long as the post is the same: a lost reply does no harm.
      const command = { post_id: post.id, expected_revision: post.revision, ...actingAs(scope) };
      await sendSurely(() => postWorkflow.delete(command));
    } catch (error) {
      // Not there any more: an earlier attempt had arrived.
      if (errorStatus(error) !== 404) return stay('failed');
    }
    forget();
    feedEvents.emit({ type: 'DELETE', post: { id: post.id }, scope, skipFeedRealtimePatch: true });
    if (isCurrent()) card.onSupabaseDeleted?.(post.id);
  }

  return {
    state,
    /** The first press only asks. */
    askOrRemove() {
      if (state === 'confirming') void remove();
      else if (state !== 'collapsing' && isCurrent()) setState('confirming');
    },
    rest: () => setState('idle'),
    cancel() {
      setState('idle');
      if (root.current) focusCardActions(root.current);
    },
    async hide() {
      if (!scope || !postService || !isCurrent()) return;
      const command = { post_id: post.id, ...actingAs(scope) };
      await sendSurely(() => postService.hidePost(command));
      forget();
      if (isCurrent()) card.onHidden?.();
    },
  };
}

export type PostRemoval = ReturnType<typeof useRemoval>;
