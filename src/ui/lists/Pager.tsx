import { IconButton } from '#ui/commands/IconButton.tsx';
import { NextIcon, PreviousIcon } from '#ui/icons.ts';

const usualLabels = { pages: 'Pagine', previous: 'Pagina precedente', next: 'Pagina successiva' };

interface PagerProps {
  /** From 1. */
  page: number;
  /** Leave it out where only the next page is known, and say `hasNext`. */
  pages?: number;
  hasNext?: boolean;
  busy?: boolean;
  onPageChange(page: number): void;
  /** What is paged, where a screen has several lists. */
  labels?: typeof usualLabels;
}

export function Pager(props: PagerProps) {
  const { page, pages, hasNext, busy, onPageChange, labels = usualLabels } = props;
  const last = pages === undefined ? !hasNext : page >= pages;
  // There is nowhere to go.
  if (last && page <= 1) return null;
  return (
    <nav aria-label={labels.pages} className="flex items-center justify-center gap-2">
      <IconButton
        icon={PreviousIcon}
        label={labels.previous}
        disabled={busy || page <= 1}
        onClick={() => onPageChange(page - 1)}
      />
      <span aria-live="polite" className="min-w-24 text-center text-muted tabular-nums">
        {pages === undefined ? `Pagina ${page}` : `Pagina ${page} di ${pages}`}
      </span>
      <IconButton
        icon={NextIcon}
        label={labels.next}
        disabled={busy || last}
        onClick={() => onPageChange(page + 1)}
      />
    </nav>
  );
}
