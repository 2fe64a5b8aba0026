import type { ReactNode } from 'react';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader, type PageHeaderProps } from '#ui/surfaces/PageHeader.tsx';

interface AdminPageProps extends Pick<PageHeaderProps, 'text' | 'actions' | 'refresh'> {
  label: string;
  /** The small line over the title. */
  kicker?: string;
  title?: string;
  /** False until the first read has ended, also with an error. */
  isReady?: boolean;
  children: ReactNode;
}

/** The column and the heading of an administration screen. */
export function AdminPage(props: AdminPageProps) {
  const { label, kicker = 'Amministrazione', title = label, isReady = true, children } = props;
  return (
    <Page aria-label={label} isReady={isReady}>
      <PageHeader {...props} eyebrow={kicker} title={title} />
      {children}
    </Page>
  );
}
