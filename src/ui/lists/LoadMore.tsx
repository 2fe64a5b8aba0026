import { type MouseEvent, type ReactNode, useRef } from 'react';
import { isFocusLost, moveFocusTo } from '#core/page/focus.ts';
import { Button, type ButtonProps } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';

interface LoadMoreProps extends ButtonProps {
  /** The last attempt failed; what was loaded before stays. */
  failed?: boolean;
  onLoad(): void;
  children?: ReactNode;
}

/** The new rows come before the button, so the next Tab would skip them all. */
function focusFirstNewRow(button: HTMLElement): MutationObserver {
  const observer = new MutationObserver((changes) => {
    const row = changes
      .flatMap(({ addedNodes }) => [...addedNodes])
      .find(
        (node): node is HTMLElement =>
          node instanceof HTMLElement && !node.matches('[role=alert], [role=status]'),
      );
    if (!row) return;
    observer.disconnect();
    if (document.activeElement === button || isFocusLost()) moveFocusTo(row);
  });
  const box = button.previousElementSibling;
  for (const list of [button.parentElement, box?.matches('ul, ol, [role=list]') && box]) {
    if (list) observer.observe(list, { childList: true });
  }
  return observer;
}

/** Right after the rows of a list that goes on, or after their `ul`. Show it only while there is more. */
export function LoadMore({
  failed,
  onLoad,
  className,
  children = 'Carica altri',
  ...props
}: LoadMoreProps) {
  // Outlives the button, which leaves with the last page.
  const waiting = useRef<MutationObserver>(null);
  function load({ currentTarget }: MouseEvent<HTMLElement>): void {
    waiting.current?.disconnect();
    waiting.current = focusFirstNewRow(currentTarget);
    onLoad();
  }
  return (
    <Button
      variant="outline"
      data-retry={failed || undefined}
      {...props}
      className={cx('w-full', className)}
      onClick={load}
    >
      {props.busy ? 'Caricamento…' : failed ? 'Riprova caricamento' : children}
    </Button>
  );
}
