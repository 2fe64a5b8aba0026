import type { ReactNode } from 'react';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';

interface AdminPageProps {
  label: string;
  /** The small line over the title. */
  kicker?: string;
  title?: string;
  text?: string;
  /** False until the first read has ended, also with an error. */
  isReady?: boolean;
  children: ReactNode;
}

/** The column and the heading of an administration screen. */
export function AdminPage(props: AdminPageProps) {
  const { label, kicker = 'Amministrazione', title = label, isReady = true } = props;
  return (
    <Page aria-label={label} isReady={isReady}>
      <PageHeader eyebrow={kicker} title={title} text={props.text} />
      {props.children}
    </Page>
  );
}
