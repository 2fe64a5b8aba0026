/*
 * Shows one bound draft as a page, in one of three forms: an error box with a retry, a card that
 * offers to resume a parked draft, or the composer itself. State comes down from the binding's
 * snapshot, and the composer's callbacks go back to the binding. A saved post is noted in a ref
 * first, and the page is left only when the publishing run ends. Closing the composer goes through
 * the exit guard instead.
 */
import { useRef } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import { useDraftSnapshot } from '../drafts/usePostDraftBinding.ts';
import { boundComposerProps, draftNoticeProps, retryNotices } from './boundProps.tsx';
import { DraftResumeMenu } from './DraftResumeMenu.tsx';
import { PostComposer } from './PostComposer.tsx';
import { useDraftExitGuard } from './useDraftExitGuard.tsx';

interface PagePostComposerProps {
  binding: PostDraftBinding;
  user: AccountRecord;
  contextType: ContextType;
  onDone(): void;
}

/** The draft as a page of its own, which is left once the post is published. */
export function PagePostComposer(props: PagePostComposerProps) {
  const { binding, user, contextType, onDone } = props;
  const state = useDraftSnapshot(binding);
  const guard = useDraftExitGuard(binding, { state, page: true, onExit: onDone });
  // Set by onPostCreated and read by endPublish, so the post must be reported before the run is
  // reported as over. A ref shows the new value to the later callback without waiting for a
  // render.
  const isSaved = useRef(false);
  // Tells the binding which view is acting. The composer below gets isModal in both cases.
  const view = state.open ? 'modal' : 'inline';

  function endPublish(): void {
    // The call to end stands first so that it runs after a failed send too; the other way round,
    // && would skip it and leave begin without its end.
    const isOver = binding.end(view) && isSaved.current;
    // Cleared for the next run: a save from this one must not make a later failed run leave the
    // page.
    isSaved.current = false;
    if (isOver) onDone();
  }

  // With content present the error does not take over the page: it appears in the card of a parked
  // draft or as the composer's notice.
  if (state.storageError && !state.hasContent) {
    return <ErrorBox onRetry={binding.retryStoredDraft}>{state.storageError}</ErrorBox>;
  }
  if (state.parked) {
    return (
      <Card className="flex flex-wrap items-center justify-end gap-2">
        <p className="grow text-base text-muted">A cosa stai lavorando?</p>
        <DraftResumeMenu binding={binding} state={state} resumeOpen={false} />
        {state.storageError && <ErrorBox className="w-full">{state.storageError}</ErrorBox>}
        <div className="flex w-full justify-end gap-2">
          <Button size="sm" onClick={onDone}>
            Chiudi
          </Button>
          <Button
            size="sm"
            variant="filled"
            busy={state.busy}
            onClick={() => binding.resumeDraft(false)}
          >
            Riprendi bozza
          </Button>
        </div>
      </Card>
    );
  }
  // The properties written after the two spreads win. The bound onPublishingChange would end the
  // run without leaving the page, so it is replaced here.
  return (
    <div className="rounded-lg border border-line bg-surface shadow-card *:mb-0">
      <PostComposer
        {...boundComposerProps(binding, state, view)}
        {...draftNoticeProps(state, retryNotices[contextType], guard.requestClose)}
        isModal
        currentUser={user}
        contextType={contextType}
        privacy={contextType === 'company' ? 'public' : 'private'}
        draftExitRequest={guard.requestClose}
        draftExitPrompt={guard.prompt}
        onPublishingChange={(starts) => (starts ? binding.begin(view) : endPublish())}
        onPostCreated={(post) => (isSaved.current = binding.saved(post))}
        onOpenChange={(open) => !open && !binding.getSnapshot().busy && guard.requestClose()}
      />
    </div>
  );
}
