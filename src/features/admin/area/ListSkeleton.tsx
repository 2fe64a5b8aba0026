/*
 * Holds the place of a list while it loads: three cards with grey bars for a title, a line of text
 * and a button, under one label for the whole.
 */
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';

export function ListSkeleton({ label }: { label: string }) {
  return (
    <Loading label={label} className="flex flex-col gap-3">
      {[0, 1, 2].map((row) => (
        <Card key={row} className="flex flex-col gap-3">
          <Skeleton className="h-5 w-44" />
          <Skeleton className="h-4 w-3/4" />
          <Skeleton round className="h-9 w-28" />
        </Card>
      ))}
    </Loading>
  );
}
