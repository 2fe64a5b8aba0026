import { Pager } from '#ui/lists/Pager.tsx';

interface PageNavigationProps {
  label: string;
  /** Agrees with what is listed: "annunci successivi", "candidature successive". */
  nextLabel?: 'Successivi' | 'Successive';
  page: number;
  hasMore: boolean;
  busy?: boolean;
  onPageChange(page: number): void;
}

/** For lists that only know the next page and the one before. */
export function PageNavigation(props: PageNavigationProps) {
  const { label, nextLabel = 'Successivi', hasMore, ...pager } = props;
  return (
    <Pager
      {...pager}
      labels={{ pages: label, previous: 'Precedenti', next: nextLabel }}
      hasNext={hasMore}
    />
  );
}
