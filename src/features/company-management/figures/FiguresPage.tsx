/*
 * Gives the company figures screens their common page frame and the placeholder they show while
 * the first read is under way.
 */
import type { ReactNode } from 'react';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';

interface FiguresPageProps {
  overline: string;
  title: string;
  text?: string;
  /** The first read has ended, in whichever way. */
  isReady: boolean;
  children: ReactNode;
}

export function FiguresPage({ overline, title, text, isReady, children }: FiguresPageProps) {
  return (
    <Page isReady={isReady}>
      <PageHeader eyebrow={overline} title={title} text={text} />
      {children}
    </Page>
  );
}

/**
 * Four tile-sized blocks above one full-width block, in two columns on narrow screens and four
 * from the `md` width, so the page keeps roughly its shape while loading.
 */
export function FiguresSkeleton() {
  return (
    <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
      {[1, 2, 3, 4].map((tile) => (
        <Skeleton key={tile} className="h-24 rounded-lg" />
      ))}
      <Skeleton className="col-span-full h-64 rounded-lg" />
    </div>
  );
}
