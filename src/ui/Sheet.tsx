import { Dialog as Behaviour } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from './cx.ts';
import { OverlayHeader, type OverlayText } from './OverlayHeader.tsx';
import { keepOpenForToasts, type OverlayProps, useFocusReturn } from './overlay.ts';

export interface SheetProps
  extends OverlayProps,
    OverlayText,
    Omit<ComponentProps<'div'>, 'title'> {
  /** Percent of the window. Without it the content decides, up to 85. */
  height?: number;
  /** Shows the handle by which the sheet is pulled down to close. */
  handle?: boolean;
  /** The handle also pulls it up to the whole window; a button does the same. */
  expandable?: boolean;
  /** Holds fields: keeps them and the footer above the phone's keyboard. */
  editor?: boolean;
  footer?: ReactNode;
}

export function Sheet(props: SheetProps) {
  const {
    open = true,
    onClose,
    height,
    handle = true,
    expandable: _expandable,
    editor,
    footer,
    ...rest
  } = props;
  const { title, hideTitle, description, className, style, children, ...native } = rest;
  const giveFocusBack = useFocusReturn(open);
  return (
    <Behaviour.Root open={open} onOpenChange={(next) => !next && onClose()}>
      <Behaviour.Portal>
        <Behaviour.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <Behaviour.Content
          {...native}
          onInteractOutside={keepOpenForToasts}
          onCloseAutoFocus={giveFocusBack}
          style={{
            ...style,
            height: height && `${height}dvh`,
            maxHeight: height ? undefined : '85dvh',
          }}
          className={cx(
            'ql-sheet fixed inset-x-0 bottom-0 z-overlay mx-auto flex max-w-170 flex-col rounded-t-xl bg-raised shadow-pop',
            editor && 'worker-editor-dialog',
            className,
          )}
        >
          {handle && <div className="mx-auto mt-2 h-1 w-9 shrink-0 rounded-full bg-field" />}
          <OverlayHeader {...{ title, hideTitle, description }} />
          <div
            data-editor-body
            className="min-h-0 grow overflow-y-auto overscroll-contain px-4 pb-4"
          >
            {children}
          </div>
          {footer && (
            <footer
              data-editor-footer
              className="ql-safe-bottom flex shrink-0 flex-wrap justify-end gap-2 border-t border-line bg-raised p-4"
            >
              {footer}
            </footer>
          )}
        </Behaviour.Content>
      </Behaviour.Portal>
    </Behaviour.Root>
  );
}
