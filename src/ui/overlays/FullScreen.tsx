import { Dialog } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { BackIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import {
  type OverlayContent,
  OverlayBody,
  OverlayFooter,
  OverlayHeader,
  OverlayPanel,
} from './OverlayPanel.tsx';

interface FullScreenProps extends OverlayContent {
  /** At the right of the title: the one command of the page. */
  action?: ReactNode;
}

interface FullScreenBarProps extends Omit<ComponentProps<'header'>, 'title'> {
  title: ReactNode;
  /** A small line below the title. */
  text?: ReactNode;
  backLabel?: string;
  action?: ReactNode;
}

/** The way back and the title. Assistive technology reads the layer's own title. */
export function FullScreenBar(props: FullScreenBarProps) {
  const { title, text, backLabel = 'Indietro', action, className, ...native } = props;
  return (
    <header
      {...native}
      className={cx('ql-safe-top shrink-0 border-b border-line bg-raised', className)}
    >
      <div className="mx-auto flex h-14 w-full max-w-170 items-center gap-1 px-1.5">
        <Dialog.Close asChild>
          <IconButton icon={BackIcon} label={backLabel} />
        </Dialog.Close>
        <div aria-hidden className="min-w-0 grow">
          <p className="truncate text-base font-semibold">{title}</p>
          {text && <p className="truncate text-xs text-muted">{text}</p>}
        </div>
        {action}
      </div>
    </header>
  );
}

/** A page over the page, for what needs all the room. */
export function FullScreen({
  action,
  flush,
  footer,
  className,
  children,
  ...props
}: FullScreenProps) {
  const { title, hideTitle, description, header, ...panel } = props;
  const bar = header ?? <FullScreenBar title={!hideTitle && title} action={action} />;
  return (
    <OverlayPanel
      {...panel}
      className={cx('ql-dialog inset-0 bottom-(--quillorant-keyboard-height) bg-page', className)}
    >
      <OverlayHeader title={title} description={description} header={bar} />
      <OverlayBody flush={flush} last={!footer}>
        {children}
      </OverlayBody>
      {footer && <OverlayFooter className="ql-safe-bottom">{footer}</OverlayFooter>}
    </OverlayPanel>
  );
}
