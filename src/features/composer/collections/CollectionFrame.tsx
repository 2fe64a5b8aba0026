/*
 * Gives the pages of saved and hidden posts their common frame with a title and a reload button,
 * and a plain notice for when there is no list to show.
 */
import type { ReactNode } from 'react';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { Icon } from '#ui/icons.ts';

interface CollectionFrameProps {
  title: string;
  text: string;
  icon: Icon;
  /** The first read has ended, also with an error. */
  isSettled: boolean;
  /**
   * The pages count a running change to a post as busy, besides a read.
   */
  isBusy: boolean;
  onReload(): void;
  children: ReactNode;
}

export function CollectionFrame(props: CollectionFrameProps) {
  const { title, text, icon: Sign, isSettled, isBusy, onReload, children } = props;
  return (
    <Page aria-label={title} isReady={isSettled}>
      <PageHeader
        title={title}
        mark={<Sign className="text-accent" />}
        text={text}
        refresh={{ label: 'Aggiorna elenco', busy: isBusy, onClick: onReload }}
      />
      {children}
    </Page>
  );
}

/**
 * Carries the readiness attributes itself, as it is rendered without the Page that takes isReady.
 */
export function CollectionUnavailable({ children }: { children: ReactNode }) {
  return (
    <p
      role="alert"
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="px-6 py-12 text-center text-muted"
    >
      {children}
    </p>
  );
}
