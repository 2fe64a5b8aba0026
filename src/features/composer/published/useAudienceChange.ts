/*
 * Changes the audience of a published post through its draft. A layout effect puts the starting
 * audience into the draft, the component renders from the draft's snapshot, and `save` sends one
 * patch between `begin` and `end`. A failure becomes a message, a demand for a new verification,
 * or both, depending on its status. Where a right is lost, the post also leaves the cached feeds.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { codeError, errorStatus } from '#core/data/errors.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import { invalidateFeedScope } from '#features/posts/feed/feedQueries.adapter.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { PostEditTarget } from '../drafts/editorDrafts.controller.ts';
import { emptyDraftSnapshot } from '../drafts/postDraft.records.ts';
import { removePostFromCachedFeeds } from './published.adapter.ts';
import { audienceFailureText, buildAudiencePatch, lostRightTexts } from './published.records.ts';

export interface AudienceChange {
  /** Null until the post is verified. */
  draft: PostDraftBinding | null;
  scope: PostScope;
  target: PostEditTarget;
  onClose(options?: { preserveDraft: boolean }): void;
  onRequireVerification(status: number): void;
}

/**
 * Stands in for the draft's `subscribe` until there is one. As a constant it keeps its identity,
 * so React does not subscribe anew at each render.
 */
const never = () => () => {};

/** Saves the chosen audience. An attempt that is not confirmed can only be repeated as it was. */
export function useAudienceChange({ draft, scope, target, ...callbacks }: AudienceChange) {
  const client = useQueryClient();
  const state = useSyncExternalStore(
    draft?.subscribe ?? never,
    () => draft?.getSnapshot() ?? emptyDraftSnapshot,
  );
  const [failure, setFailure] = useState<{ target: PostEditTarget; text: string } | null>(null);

  useLayoutEffect(() => {
    const { metadata, original } = draft?.getSnapshot() ?? emptyDraftSnapshot;
    // `publishedAudience` marks a draft that has had its starting value. Without this check a
    // later run would overwrite the audience chosen since.
    if (!original || metadata.publishedAudience) return;
    const privacy = target.audience ?? original.privacy;
    draft?.setMetadata({ ...metadata, privacy, publishedAudience: true });
  }, [draft, target]);

  function fail(status: number): void {
    const lost = lostRightTexts[status];
    // After an unconfirmed attempt, the newer revision may be that very attempt's.
    const isDoubtful = status === 409 && state.uncertain;
    setFailure(isDoubtful ? null : { target, text: lost ?? audienceFailureText(status) });
    if (lost || isDoubtful) callbacks.onRequireVerification(status);
    if (lost) removePostFromCachedFeeds(client, scope, target.postId);
  }

  async function save(): Promise<void> {
    if (!draft?.begin('modal')) return;
    setFailure(null);
    let isConfirmed = false;
    try {
      const command = buildAudiencePatch(state, scope);
      const { post } = await draft.workflow.update(command, { audienceOnly: true });
      // An answer with another audience than the one asked for is no success and takes the same
      // path as a failed request.
      if (post.privacy !== command.privacy) throw codeError('POST_AUDIENCE_ACK_UNCERTAIN');
      isConfirmed = draft.saved(post);
      invalidateFeedScope(client, scope, post.id);
    } catch (error) {
      if (draft.canComplete('modal')) fail(errorStatus(error) ?? 0);
    }
    // `end` stands first so that it is also called after a failure; with the operands swapped, an
    // unconfirmed save would skip it.
    if (!draft.end('modal') || !isConfirmed) return;
    toast('Pubblico del Post aggiornato.');
    callbacks.onClose();
  }

  // A failure belongs to the target it arose for, so its text disappears with a new target and
  // needs no reset.
  return { state, message: failure?.target === target ? failure.text : null, save };
}
