/*
 * Shows a centred modal panel on Radix's dialog, with a fixed header, a body that scrolls and an
 * optional footer. The caller owns `open`: Escape, a press outside or the close button only lead
 * to `onClose`, and the panel stays until `open` turns false. The full-window wrapper that centres
 * the panel ignores the pointer, so presses beside the panel reach what lies beneath.
 */
import { Dialog as Behaviour } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from './cx.ts';
import { OverlayHeader, type OverlayText } from './OverlayHeader.tsx';
import { keepOpenForToasts, type OverlayProps, useFocusReturn } from './overlay.ts';

export interface DialogProps
  extends OverlayProps,
    OverlayText,
    Omit<ComponentProps<'div'>, 'title'> {
  /** The commands below the content, which stay in sight while it scrolls. */
  footer?: ReactNode;
}

export function Dialog({
  open = true,
  onClose,
  footer,
  className,
  children,
  ...props
}: DialogProps) {
  // The header's texts are taken out first, so that `title` does not end up as a tooltip attribute
  // on the panel. What remains in `native` is spread before the handlers and classes set here.
  const { title, hideTitle, description, ...native } = props;
  const giveFocusBack = useFocusReturn(open);
  return (
    <Behaviour.Root open={open} onOpenChange={(next) => !next && onClose()}>
      <Behaviour.Portal>
        <Behaviour.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <div className="pointer-events-none fixed inset-0 z-overlay flex items-center justify-center p-4">
          <Behaviour.Content
            {...native}
            onInteractOutside={keepOpenForToasts}
            onCloseAutoFocus={giveFocusBack}
            className={cx(
              'ql-dialog pointer-events-auto flex max-h-full w-full max-w-md flex-col rounded-xl bg-raised shadow-pop',
              className,
            )}
          >
            <OverlayHeader {...{ title, hideTitle, description }} />
            <div className="min-h-0 grow overflow-y-auto overscroll-contain px-4 pb-4">
              {children}
            </div>
            {footer && (
              <footer className="flex shrink-0 flex-wrap justify-end gap-2 border-t border-line p-4">
                {footer}
              </footer>
            )}
          </Behaviour.Content>
        </div>
      </Behaviour.Portal>
    </Behaviour.Root>
  );
}
