/*
 * Puts the composer in an overlay that is tied to the author and workflow for which it was opened.
 * If either changes while it is open, it draws nothing and tells its owner to close. A person's
 * closing passes through canClose and, where given, onRequestClose; a created post closes it
 * directly. Opening, closing and adding are also announced as feed events.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import { buildPostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { useComposerViewport } from '#core/page/viewport.ts';
import { feedEvents } from '#features/posts/feed/feedEvents.controller.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { OverlayHeader, OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';
import { PostComposer } from './PostComposer.tsx';
import type { PostComposerProps } from './useComposer.ts';

interface PostComposerDialogProps extends PostComposerProps {
  open: boolean;
  onOpenChange(open: boolean): unknown;
  title?: string;
  canClose?(): boolean;
  /** Asked in place of closing, when the person closes. */
  onRequestClose?(): unknown;
}

/**
 * Puts the caret after the last character, so "Ciao" gets position 4. Without a usable text field
 * the default is not prevented, and the panel's own focus handling applies.
 */
function focusText(event: Event): void {
  const text = (event.target as Element).querySelector('textarea');
  if (!text || text.disabled) return;
  event.preventDefault();
  text.focus({ preventScroll: true });
  text.setSelectionRange(text.value.length, text.value.length);
}

/** The full editor over the page, as high as the keyboard leaves room for. */
export function PostComposerDialog(props: PostComposerDialogProps) {
  const { open, title = 'Crea Post', canClose = () => true, onRequestClose, ...composer } = props;
  const { onOpenChange, currentUser, postWorkflow } = composer;
  const scope = buildPostScope(currentUser, useUserContext().activeContext);
  // The fallback serves the events alone: without a scope the dialog is not drawn.
  const context = scope?.contextType ?? 'unknown';

  // It belongs to the author and workflow with which it was opened.
  const owner = postScopeKey(scope, String(objectKey(postWorkflow)));
  // The owner key at the moment of opening, null while closed.
  const [openedBy, setOpenedBy] = useState<string | null>(null);
  // Set during render, so React draws again before anything of the old state shows. On opening,
  // true meets a null key and the owner is stored; the next pass finds both sides equal.
  if (open !== (openedBy !== null)) setOpenedBy(open ? owner : null);
  // In the first pass openedBy is still null, and the owner stands in for it. Later, a dialog
  // opened by A whose owner is now B is no longer bound.
  const isBound = scope !== null && (openedBy ?? owner) === owner;
  const viewport = useComposerViewport(open && isBound);

  const hasOpened = useRef(false);
  // An effect event reads the latest context and onOpenChange, so a new callback from the parent
  // does not run the effect again.
  const onOpened = useEffectEvent((isOwn: boolean) => {
    if (!hasOpened.current) feedEvents.emit({ type: 'COMPOSER_OPEN', payload: { context } });
    hasOpened.current = true;
    // Drawing nothing is not enough: the parent's open would remain true.
    if (!isOwn) onOpenChange(false);
  });
  useEffect(() => {
    if (open) onOpened(isBound);
  }, [open, isBound]);

  function close(): void {
    // Asked again here because the overlay's own closing also arrives at this function, without
    // passing the disabled button.
    if (!canClose()) return;
    if (onRequestClose) onRequestClose();
    else onOpenChange(false);
    feedEvents.emit({ type: 'COMPOSER_CLOSE' });
  }

  if (!open || !isBound) return null;
  const bar = (
    <header className="ql-safe-top shrink-0 border-b border-line">
      <div className="mx-auto flex h-13 max-w-170 items-center justify-between pr-1 pl-3.5">
        <span aria-hidden className="text-base font-semibold">
          {title}
        </span>
        <IconButton icon={CloseIcon} label="Chiudi editor" disabled={!canClose()} onClick={close} />
      </div>
    </header>
  );
  return (
    <OverlayPanel
      onClose={close}
      onOpenAutoFocus={focusText}
      className="worker-editor-dialog ql-dialog inset-x-0 bg-page"
      style={{ top: viewport.offsetTop, height: viewport.height }}
    >
      <OverlayHeader
        title={title}
        description="Modifica il testo e le immagini del post, poi salva."
        header={bar}
      />
      <div className="mx-auto flex min-h-0 w-full max-w-170 grow flex-col">
        <PostComposer
          {...composer}
          isModal
          viewportBound
          contextType={scope.contextType}
          contextId={scope.contextId}
          onOpenChange={(next) => (next || canClose()) && onOpenChange(next)}
          onPostCreated={(post) => {
            // The caller hears of the post while the dialog is still open. Closing then calls
            // onOpenChange itself, so a published draft raises no exit question.
            composer.onPostCreated?.(post);
            feedEvents.emit({ type: 'POST_ADD', payload: { context } });
            onOpenChange(false);
          }}
        />
      </div>
    </OverlayPanel>
  );
}
