import { Button } from '#ui/commands/Button.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';

export function OwnedJobSkeletons({ count }: { count: number }) {
  return (
    <Loading label="Caricamento annunci" className="flex flex-col gap-3">
      {Array.from({ length: count }, (_, at) => (
        <Card key={at} className="flex flex-col gap-3">
          <div className="flex justify-between">
            <Skeleton className="h-5 w-20" />
            <Skeleton round className="h-6 w-20" />
          </div>
          <Skeleton className="h-6 w-3/4" />
          <Skeleton className="h-5 w-1/3" />
          <div className="flex gap-2">
            <Skeleton round className="h-7 w-28" />
            <Skeleton round className="h-7 w-20" />
          </div>
          <Skeleton className="h-4 w-1/2" />
          <Skeleton className="h-4 w-2/3" />
          <Skeleton className="h-8" />
        </Card>
      ))}
    </Loading>
  );
}

interface PageNavigationProps {
  label: string;
  page: number;
  hasMore: boolean;
  busy: boolean;
  onPrevious(): void;
  onNext(): void;
}

export function PageNavigation({
  label,
  page,
  hasMore,
  busy,
  onPrevious,
  onNext,
}: PageNavigationProps) {
  return (
    <nav aria-label={label} className="flex items-center justify-between gap-2">
      <Button size="sm" variant="outline" disabled={busy || page === 1} onClick={onPrevious}>
        Precedenti
      </Button>
      <span className="text-muted tabular-nums">Pagina {page}</span>
      <Button size="sm" variant="outline" disabled={busy || !hasMore} onClick={onNext}>
        Successivi
      </Button>
    </nav>
  );
}
