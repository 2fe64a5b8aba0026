import type { ReactNode } from 'react';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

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
    <div
      data-persistent-page-ready={isReady || undefined}
      data-ui-navigation-ready={isReady || undefined}
      className="flex flex-col gap-4 px-3 pt-3 pb-6 sm:px-5"
    >
      <header>
        <p className="text-xs font-semibold text-accent uppercase">{overline}</p>
        <SectionHeading level={1} text={text}>
          {title}
        </SectionHeading>
      </header>
      {children}
    </div>
  );
}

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
