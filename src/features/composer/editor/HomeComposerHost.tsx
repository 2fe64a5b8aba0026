import type { ReactNode } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { cx } from '#ui/cx.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import type { DraftView } from '../drafts/draftState.records.ts';
import { emptyDraftSnapshot } from '../drafts/postDraft.records.ts';
import { useDraftSnapshot } from '../drafts/usePostDraftBinding.ts';
import { boundComposerProps, draftNoticeProps, retryNotices } from './boundProps.tsx';
import { DraftResumeMenu } from './DraftResumeMenu.tsx';
import { PostComposer } from './PostComposer.tsx';
import { PostComposerDialog } from './PostComposerDialog.tsx';
import { useDraftExitGuard } from './useDraftExitGuard.tsx';

interface HomeComposerHostProps {
  binding: PostDraftBinding;
  currentUser: AccountRecord;
  /** Holds the composer's place while there is no draft to show. */
  placeholder: ReactNode;
  /** For a page that must hear of the post before the feed does. Home needs not. */
  onPostCreated?(post: PostRecord): void;
}

/** Home's draft, inline and in the full editor. */
export function HomeComposerHost(props: HomeComposerHostProps) {
  const { binding, currentUser, placeholder, onPostCreated } = props;
  const state = useDraftSnapshot(binding);
  const { available, open, parked, hasContent, storageError, storageLoading } = state;
  const guard = useDraftExitGuard(binding, { state, onExit: () => binding.setOpen(false) });
  const { content, images, metadata } = emptyDraftSnapshot;
  /** Only the view in use draws the draft: the hidden one would double the work of every key. */
  const shownIn = (view: DraftView) =>
    parked || open !== (view === 'modal') ? { ...state, content, images, metadata } : state;

  const composerIn = (view: DraftView) => ({
    ...boundComposerProps(binding, shownIn(view), view),
    ...(parked
      ? { draftNotice: storageError }
      : draftNoticeProps(state, retryNotices.worker, guard.requestClose)),
    currentUser,
    privacy: 'private' as const,
    draftLocked: state.uncertain || parked,
    draftResumeControl: <DraftResumeMenu binding={binding} state={state} />,
    onResume: parked ? () => binding.resumeDraft() : undefined,
    onOpenChange: binding.setOpen,
    onPostCreated: (post: PostRecord) => binding.saved(post) && onPostCreated?.(post),
  });

  function inline() {
    if (storageError && !hasContent) {
      return (
        <ErrorBox unasked onDevice className="mb-4" onRetry={binding.retryStoredDraft}>
          {storageError}
        </ErrorBox>
      );
    }
    if (!available || (storageLoading && !hasContent)) return placeholder;
    // It stays behind the dialog, which gives the focus back to it.
    return (
      <div inert={open} className={cx(open && 'invisible')}>
        <PostComposer {...composerIn('inline')} />
      </div>
    );
  }

  return (
    <>
      {inline()}
      <PostComposerDialog
        {...composerIn('modal')}
        open={open && available}
        onRequestClose={guard.requestClose}
        canClose={() => binding.canPublish('modal')}
      />
      {storageLoading && !storageError && (
        <output className="sr-only">Verifica bozza salvata</output>
      )}
      {guard.prompt}
    </>
  );
}
