import { Button } from '#ui/commands/Button.tsx';

interface PageNavigationProps {
  label: string;
  /** Agrees with what is listed: "annunci successivi", "candidature successive". */
  nextLabel?: 'Successivi' | 'Successive';
  page: number;
  hasMore: boolean;
  busy?: boolean;
  onPrevious(): void;
  onNext(): void;
}

export function PageNavigation(props: PageNavigationProps) {
  const { label, nextLabel = 'Successivi', page, hasMore, busy, onPrevious, onNext } = props;
  return (
    <nav aria-label={label} className="flex items-center justify-between gap-2">
      <Button size="sm" variant="outline" disabled={busy || page === 1} onClick={onPrevious}>
        Precedenti
      </Button>
      <span className="text-muted tabular-nums">Pagina {page}</span>
      <Button size="sm" variant="outline" disabled={busy || !hasMore} onClick={onNext}>
        {nextLabel}
      </Button>
    </nav>
  );
}
