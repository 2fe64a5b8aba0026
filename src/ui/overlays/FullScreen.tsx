import { Dialog } from 'radix-ui';
import type { ReactNode } from 'react';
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
  const bar = header ?? (
    <header className="ql-safe-top shrink-0 border-b border-line bg-raised">
      <div className="mx-auto flex h-14 w-full max-w-5xl items-center gap-1 px-1.5">
        <Dialog.Close asChild>
          <IconButton icon={BackIcon} label="Indietro" />
        </Dialog.Close>
        <div aria-hidden className="min-w-0 grow truncate text-lg font-semibold">
          {!hideTitle && title}
        </div>
        {action}
      </div>
    </header>
  );
  return (
    <OverlayPanel {...panel} className={cx('ql-dialog inset-0 bg-page', className)}>
      <OverlayHeader title={title} description={description} header={bar} />
      <OverlayBody flush={flush} last={!footer}>
        {children}
      </OverlayBody>
      {footer && <OverlayFooter className="ql-safe-bottom">{footer}</OverlayFooter>}
    </OverlayPanel>
  );
}
