/*
 * Takes saved posts out of a collection and remembers how the attempts stand. `unsave` notes an
 * attempt as sending and asks the service to remove the entry; then it either drops both the
 * attempt and the row, or keeps the attempt with the kind of failure. The returned service is a
 * copy of the runtime's whose `toggleSavePost` leads into the same path, so cards and direct
 * callers share one list of attempts.
 */
import { useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { isConflict } from '#core/data/refusals.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingAs } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import type { CollectionProps, useCollection } from './useCollection.ts';

interface SavedPostUnsaveAttempt {
  postId: string;
  entryId: string;
  status: 'sending' | 'failed' | 'conflict';
}

/**
 * Removes posts by the entry that the list showed, and retries with that same entry: a post that was
 * saved again elsewhere meanwhile has another one, and stays.
 */
export function useUnsave(
  { runtime, scope }: CollectionProps,
  list: Pick<ReturnType<typeof useCollection>, 'posts' | 'remove'>,
) {
  const [attempts, setAttempts] = useState<readonly SavedPostUnsaveAttempt[]>([]);
  // Called without `next` it only drops the post's attempt; with it the older one is replaced, so
  // a post has at most one.
  const note = (postId: string, ...next: SavedPostUnsaveAttempt[]) =>
    setAttempts((all) => [...all.filter((attempt) => attempt.postId !== postId), ...next]);

  async function unsave(postId: string) {
    if (!canAuthorPosts(runtime.scope)) {
      throw codeError('SAVED_POST_WRITE_REQUIRED', { status: 403 });
    }
    const entryId =
      attempts.find((attempt) => attempt.postId === postId)?.entryId ??
      list.posts.find(({ id }) => id === postId)?.saved_entry_id;
    if (!entryId) throw codeError('SAVED_POST_REFERENCE_REQUIRED', { status: 400 });
    note(postId, { postId, entryId, status: 'sending' });
    try {
      const command = { ...actingAs(scope), post_id: postId, saved_entry_id: entryId };
      const reply = await runtime.service.removeSavedPost(command);
      note(postId);
      list.remove(postId);
      return reply;
    } catch (error) {
      note(postId, { postId, entryId, status: isConflict(error) ? 'conflict' : 'failed' });
      // Thrown on as well as noted, so the caller learns of the failure and `failures` still shows
      // it.
      throw error;
    }
  }

  const latest = useStable({ unsave });
  const service = useForParts(
    [runtime.service],
    (): PostService => ({
      ...runtime.service,
      async toggleSavePost({ post_id, saved }) {
        // Refused before anything is sent: this service can take a post out, not save one.
        if (saved) throw codeError('SAVED_POST_COMMAND_SCOPE', { status: 400 });
        return latest.unsave(post_id);
      },
    }),
  );

  return {
    /** For the cards, whose bookmark then removes the entry. */
    service,
    isBusy: attempts.some(({ status }) => status === 'sending'),
    failures: attempts.filter(({ status }) => status !== 'sending'),
    unsave,
    // A forgotten conflict takes its entry id along, so the next `unsave` uses the entry that the
    // list shows by then.
    forgetConflicts: () => setAttempts((all) => all.filter(({ status }) => status !== 'conflict')),
  };
}
