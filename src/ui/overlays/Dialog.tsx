/*
 * Arranges a header, a body and an optional footer inside an `OverlayPanel` and gives the panel
 * its centred shape. The height follows the content up to the window less 2rem and the on-screen
 * keyboard. The body is told through `last` when no footer comes after it.
 */
import { cx } from '#ui/cx.ts';
import {
  type OverlayContent,
  OverlayBody,
  OverlayFooter,
  OverlayHeader,
  OverlayPanel,
} from './OverlayPanel.tsx';

export type DialogProps = OverlayContent;

/** A short matter in the middle of the window. Forms and lists are better in a `Sheet`. */
export function Dialog({ footer, flush, className, children, ...props }: DialogProps) {
  const { title, hideTitle, description, header, ...panel } = props;
  return (
    <OverlayPanel
      {...panel}
      className={cx(
        'ql-dialog inset-4 bottom-[calc(1rem+var(--quillorant-keyboard-height))] m-auto h-fit max-h-[calc(100dvh-2rem-var(--quillorant-keyboard-height))] max-w-md overflow-hidden rounded-xl bg-raised shadow-pop',
        className,
      )}
    >
      <OverlayHeader {...{ title, hideTitle, description, header }} />
      <OverlayBody flush={flush} last={!footer}>
        {children}
      </OverlayBody>
      {footer && <OverlayFooter className="pb-3">{footer}</OverlayFooter>}
    </OverlayPanel>
  );
}
