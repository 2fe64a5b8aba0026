import { useState } from 'react';
import { cx } from '#ui/cx.ts';
import {
  type CloseLabel,
  type OverlayContent,
  OverlayBody,
  OverlayFooter,
  OverlayHeader,
  OverlayPanel,
} from './OverlayPanel.tsx';
import { useSheetDrag } from './useSheetDrag.ts';

interface SheetProps extends OverlayContent, CloseLabel {
  /** Percent of the window. Without it the content decides, up to 85. */
  height?: number;
  /** The bar by which a finger pulls the sheet down to close it. */
  handle?: boolean;
  /** Pulled up, or at a press of its handle, the sheet fills the window. */
  expandable?: boolean;
  /** Holds fields: they and the footer stay above the phone's keyboard. */
  editor?: boolean;
}

/** A layer that comes from below; on wide windows it stands in the middle. */
export function Sheet({
  height,
  handle = true,
  expandable,
  editor,
  flush,
  footer,
  closeLabel,
  closeDisabled,
  ...props
}: SheetProps) {
  const { title, hideTitle, description, header, className, style, children, ...panel } = props;
  const [expanded, setExpanded] = useState(false);
  const drag = useSheetDrag({
    onDown: expanded ? () => setExpanded(false) : props.onClose,
    ...(expandable ? { onUp: () => setExpanded(true) } : {}),
  });
  const percent = expanded ? 100 : height;
  const top = 'var(--quillorant-safe-top) - 12px';
  return (
    <OverlayPanel
      {...panel}
      ref={drag.panel}
      style={{
        height: percent && `min(${percent}dvh, 100dvh - ${top})`,
        maxHeight: percent ? undefined : `min(85dvh, 100dvh - ${top})`,
        ...style,
      }}
      className={cx(
        'ql-sheet inset-x-0 bottom-0 mx-auto max-w-170 overflow-hidden rounded-t-xl bg-raised shadow-pop md:inset-y-0 md:my-auto md:rounded-xl',
        !height && !expanded && 'md:h-fit',
        // A low window has no height to spare.
        editor
          ? 'worker-editor-dialog'
          : 'sideways:max-h-[calc(100dvh-var(--quillorant-safe-top))]!',
        className,
      )}
    >
      {handle && (
        <div
          {...drag.handle}
          className="flex shrink-0 cursor-grab touch-none justify-center md:hidden"
        >
          {expandable ? (
            <button
              type="button"
              aria-label={expanded ? 'Riduci' : 'Espandi'}
              className="ql-reach px-6 pt-2.5 pb-1"
              onClick={() => setExpanded(!expanded)}
            >
              <span className="block h-1 w-10 rounded-full bg-field opacity-60" />
            </button>
          ) : (
            <span className="mt-2.5 mb-1 h-1 w-10 rounded-full bg-field opacity-60" />
          )}
        </div>
      )}
      <OverlayHeader {...{ title, hideTitle, description, header, closeLabel, closeDisabled }} />
      <OverlayBody flush={flush} last={!footer}>
        {children}
      </OverlayBody>
      {footer && <OverlayFooter className="ql-safe-bottom">{footer}</OverlayFooter>}
    </OverlayPanel>
  );
}
