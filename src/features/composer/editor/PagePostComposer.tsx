import { useRef } from 'react';
import { codeError } from '#core/data/errors.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { PostDraftBinding } from '../drafts/draftBinding.controller.ts';
import { useDraftSnapshot } from '../drafts/usePostDraftBinding.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.adapter.ts';
import { boundComposerProps, draftNoticeProps, retryNotices } from './boundProps.tsx';
import { DraftResumeMenu } from './DraftResumeMenu.tsx';
import { PostComposer } from './PostComposer.tsx';
import { useDraftExitGuard } from './useDraftExitGuard.tsx';

interface PagePostComposerProps {
  binding: PostDraftBinding;
  user: AccountRecord;
  contextType: ContextType;
  /** The right to write, which a company can withdraw while the page is open. */
  isPermitted?(): boolean;
  onDone(): void;
}

/** The same workflow, whose create stops at its next step once the right is gone. */
function whilePermitted(workflow: PostWorkflow, isPermitted: () => boolean): PostWorkflow {
  function assertPermitted(): void {
    if (isPermitted()) return;
    throw codeError('ACCOUNT_CHANGED', { status: 403, message: 'Post context changed' });
  }
  return {
    ...workflow,
    async create(command, options) {
      assertPermitted();
      const receipt = await workflow.create(command, {
        assertCurrent() {
          assertPermitted();
          options?.assertCurrent?.();
        },
      });
      assertPermitted();
      return receipt;
    },
  };
}

/** The draft as a page of its own, which is left once the post is published. */
export function PagePostComposer(props: PagePostComposerProps) {
  const { binding, user, contextType, onDone } = props;
  const { isPermitted } = useStable({ isPermitted: () => props.isPermitted?.() ?? true });
  const state = useDraftSnapshot(binding);
  const guard = useDraftExitGuard(binding, {
    state,
    page: true,
    onExit: onDone,
    isCurrent: isPermitted,
  });
  const workflow = useForParts([binding], () => whilePermitted(binding.workflow, isPermitted));
  const isSaved = useRef(false);
  const view = state.open ? 'modal' : 'inline';

  function endPublish(): void {
    const isOver = binding.end(view) && isSaved.current && binding.canPublish('inline');
    isSaved.current = false;
    if (isOver && isPermitted()) onDone();
  }

  if (state.storageError && !state.hasContent) {
    return <ErrorBox onRetry={binding.retryStoredDraft}>{state.storageError}</ErrorBox>;
  }
  if (state.parked) {
    return (
      <Card className="flex items-center gap-1">
        <p className="grow text-base text-muted">A cosa stai lavorando?</p>
        <DraftResumeMenu binding={binding} state={state} resumeOpen={false} />
        <Button size="sm" onClick={onDone}>
          Chiudi
        </Button>
      </Card>
    );
  }
  return (
    <div className="rounded-lg border border-line bg-surface shadow-card *:mb-0">
      <PostComposer
        {...boundComposerProps(binding, state, view)}
        {...draftNoticeProps(state, retryNotices[contextType], guard.requestClose)}
        isModal
        currentUser={user}
        contextType={contextType}
        privacy={contextType === 'company' ? 'public' : 'private'}
        postWorkflow={workflow}
        draftExitRequest={guard.requestClose}
        draftExitPrompt={guard.prompt}
        canEditDraft={() => isPermitted() && binding.canEdit()}
        canPublish={() => isPermitted() && binding.canPublish(view)}
        canComplete={() => isPermitted() && binding.canComplete(view)}
        onPublishingChange={(starts) => (starts ? binding.begin(view) : endPublish())}
        onPostCreated={(post) => (isSaved.current = binding.saved(post))}
        onOpenChange={(open) => !open && !binding.getSnapshot().busy && guard.requestClose()}
      />
    </div>
  );
}
