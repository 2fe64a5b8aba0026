import { Dialog } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { CloseIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { useLayer } from './layers.ts';
import { LeftPlaceContext, useLeftPlace, useScrolledToLeftPlace } from './leftPlace.ts';
import {
  keepOpenForToasts,
  leaveEscapeToLists,
  type OverlayProps,
  useFocusReturn,
} from './overlay.ts';

export interface OverlayText {
  /** Names the layer; always read, and shown unless `hideTitle` or `header` say otherwise. */
  title: ReactNode;
  hideTitle?: boolean;
  description?: ReactNode;
  /** Takes the place of title and close button. It must hold a way to close. */
  header?: ReactNode;
}

export interface CloseLabel {
  /** For a layer that can lie over another, so that their close buttons differ. */
  closeLabel?: string;
  /** While something must end first, and `onClose` does nothing. */
  closeDisabled?: boolean;
}

export interface OverlayContent
  extends OverlayProps,
    OverlayText,
    Omit<ComponentProps<'div'>, 'title'> {
  /** The commands below the content, in sight while it scrolls. */
  footer?: ReactNode;
  /** Without inner space, for rows and pictures that reach the edge. */
  flush?: boolean;
}

type OverlayPanelProps = OverlayProps & ComponentProps<typeof Dialog.Content>;

/** What dialogs, sheets and full screens have in common: scrim, focus, Escape, the step back. */
export function OverlayPanel({
  open = true,
  onClose,
  className,
  children,
  ...props
}: OverlayPanelProps) {
  const giveFocusBack = useFocusReturn(open);
  const isShown = useLayer(open, onClose);
  const place = useLeftPlace(open, isShown);
  return (
    <Dialog.Root open={isShown} onOpenChange={(next) => !next && onClose()}>
      <Dialog.Portal>
        <Dialog.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <Dialog.Content
          onInteractOutside={keepOpenForToasts}
          onEscapeKeyDown={leaveEscapeToLists}
          onCloseAutoFocus={giveFocusBack}
          {...props}
          className={cx('fixed z-overlay flex flex-col', className)}
        >
          <LeftPlaceContext value={place}>{children}</LeftPlaceContext>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

export function OverlayHeader(props: OverlayText & CloseLabel) {
  const { title, hideTitle, description, header, closeLabel = 'Chiudi', closeDisabled } = props;
  const words = (
    <>
      <Dialog.Title className="text-lg font-semibold text-balance wrap-anywhere">
        {title}
      </Dialog.Title>
      {description && (
        <Dialog.Description className="mt-1 text-muted">{description}</Dialog.Description>
      )}
    </>
  );
  if (header) {
    return (
      <>
        <div className="sr-only">{words}</div>
        {header}
      </>
    );
  }
  return (
    <header className="flex shrink-0 items-start gap-3 py-1.5 pr-1.5 pl-4">
      <div className={hideTitle ? 'sr-only' : 'min-w-0 grow py-2.5'}>{words}</div>
      <Dialog.Close asChild>
        <IconButton
          icon={CloseIcon}
          label={closeLabel}
          disabled={closeDisabled}
          className="ml-auto"
        />
      </Dialog.Close>
    </header>
  );
}

interface OverlayBodyProps extends ComponentProps<'div'> {
  flush?: boolean;
  /** Nothing follows below it, so it keeps clear of the phone's lower edge itself. */
  last: boolean;
}

export function OverlayBody({ flush, last, ...props }: OverlayBodyProps) {
  const scroller = useScrolledToLeftPlace();
  return (
    <div
      ref={scroller}
      data-editor-body
      {...props}
      className={cx(
        'min-h-0 grow overflow-y-auto overscroll-contain',
        !flush && 'px-4',
        last ? 'ql-safe-bottom' : !flush && 'pb-4',
      )}
    />
  );
}

export function OverlayFooter({ className, ...props }: ComponentProps<'footer'>) {
  return (
    <footer
      data-editor-footer
      {...props}
      className={cx(
        'flex shrink-0 flex-wrap justify-end gap-2 border-t border-line bg-raised px-4 pt-3',
        className,
      )}
    />
  );
}
