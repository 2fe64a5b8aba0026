import type { ReactNode } from 'react';
import { cx } from '../cx.ts';

interface HeaderBarProps {
  identityControl?: ReactNode;
  pageTitle?: string | null;
  /** The page's content runs under the bar. */
  overlay?: boolean;
  hidden?: boolean;
  /** The controls at its end. */
  children: ReactNode;
}

/** The look of the strip at the top of signed-in pages, live or saved. */
export function HeaderBar({
  identityControl,
  pageTitle,
  overlay,
  hidden,
  children,
}: HeaderBarProps) {
  return (
    <header
      inert={hidden}
      className={cx(
        'fixed inset-x-0 top-0 z-header rounded-b-lg pt-(--quillorant-safe-top) transition-transform duration-340 ease-out',
        overlay ? 'bg-bar/80 backdrop-blur-glass' : 'bg-bar',
        hidden && '-translate-y-[calc(100%+8px)]',
      )}
    >
      <div className="mx-auto flex h-12 max-w-(--app-column) items-center gap-1 px-3 sm:h-14 sm:px-4">
        <div className="mr-auto min-w-0">{identityControl}</div>
        {pageTitle && (
          <p
            title={pageTitle}
            className="min-w-0 grow truncate px-2 text-xs font-semibold xs:text-sm"
          >
            {pageTitle}
          </p>
        )}
        {children}
      </div>
    </header>
  );
}
