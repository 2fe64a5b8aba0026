/*
 * Mounts the lazily loaded edit verifier while the draft store has a target, and nothing
 * otherwise. The post id is its key, so another post gets a fresh verifier; closing it asks the
 * store to preserve the draft.
 */
import { Suspense, useSyncExternalStore } from 'react';
import { useLazyStore } from '#core/page/lazyStore.ts';
import { usePostServices } from '#features/posts/services/PostServicesContext.tsx';
import { lazyOverlay } from '#ui/lazyView.tsx';

const PostEditVerifier = lazyOverlay(() => import('./PostEditVerifier.tsx'));

/**
 * Used as the subscription while there is no store. Declared outside the component, it keeps one
 * identity, so renders do not resubscribe.
 */
const never = () => () => {};

/** Shows the editor of whichever published post a card has asked to edit. */
export function PostEditHost() {
  const services = usePostServices();
  const drafts = useLazyStore(services?.drafts ?? null, false);
  const target = useSyncExternalStore(drafts?.subscribe ?? never, () => drafts?.getSnapshot());
  if (!services || !drafts || !target) return null;
  return (
    <Suspense>
      <PostEditVerifier
        key={target.postId}
        open
        {...{ services, drafts, target }}
        onClose={() => drafts.closeEdit(target, { preserveDraft: true })}
      />
    </Suspense>
  );
}
