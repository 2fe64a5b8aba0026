import { Pager } from '#ui/lists/Pager.tsx';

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

/** For lists that only know the next page and the one before. */
export function PageNavigation(props: PageNavigationProps) {
  const { label, nextLabel = 'Successivi', page, hasMore, busy, onPrevious, onNext } = props;
  return (
    <Pager
      labels={{ pages: label, previous: 'Precedenti', next: nextLabel }}
      page={page}
      hasNext={hasMore}
      busy={busy}
      onPageChange={(next) => (next < page ? onPrevious() : onNext())}
    />
  );
}
