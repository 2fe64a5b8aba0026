import { cx } from '#ui/cx.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { NextIcon, PreviousIcon } from '#ui/icons.ts';

interface PagerProps {
  /** From 1. */
  page: number;
  /** Leave it out where only the next page is known, and say `hasNext`. */
  pages?: number;
  hasNext?: boolean;
  busy?: boolean;
  onPageChange(page: number): void;
  className?: string;
}

export function Pager({ page, pages, hasNext, busy, onPageChange, className }: PagerProps) {
  const last = pages === undefined ? !hasNext : page >= pages;
  return (
    <nav aria-label="Pagine" className={cx('flex items-center justify-center gap-2', className)}>
      <IconButton
        icon={PreviousIcon}
        label="Pagina precedente"
        disabled={busy || page <= 1}
        onClick={() => onPageChange(page - 1)}
      />
      <span aria-live="polite" className="min-w-24 text-center text-muted tabular-nums">
        {pages === undefined ? `Pagina ${page}` : `Pagina ${page} di ${pages}`}
      </span>
      <IconButton
        icon={NextIcon}
        label="Pagina successiva"
        disabled={busy || last}
        onClick={() => onPageChange(page + 1)}
      />
    </nav>
  );
}
