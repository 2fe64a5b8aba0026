/*
 * Wraps a question about a draft in a dialog whose answers the caller passes as children. While
 * storageLoading is set, the fieldset disables all of them together and the dialog ignores
 * requests to close. A storage error appears above the answers, so they can be tried again.
 */
import type { ReactNode } from 'react';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { PostDraftSnapshot } from '../drafts/postDraft.records.ts';

interface DraftQuestionProps {
  state: PostDraftSnapshot;
  title: string;
  text: string;
  onDismiss(): void;
  /** The answers, the likeliest first. */
  children: ReactNode;
}

/** A question about a draft, which waits while the device stores or deletes it. */
export function DraftQuestion({ state, title, text, onDismiss, children }: DraftQuestionProps) {
  // Title and text are given twice: as props for the dialog's name and description, and in a
  // visible header hidden from assistive technology, so they are not read out twice.
  return (
    <Dialog
      title={title}
      description={text}
      aria-busy={state.storageLoading}
      className="sm:max-w-sm"
      header={
        <div aria-hidden className="shrink-0 p-4 pt-5">
          <p className="text-lg font-semibold text-balance">{title}</p>
          <p className="mt-2 text-pretty text-muted">{text}</p>
        </div>
      }
      onClose={() => !state.storageLoading && onDismiss()}
    >
      <fieldset disabled={state.storageLoading} className="flex min-w-0 flex-col gap-2 pt-1">
        {state.storageError && <ErrorBox>{state.storageError}</ErrorBox>}
        {children}
      </fieldset>
    </Dialog>
  );
}
