/*
 * Draws the placeholders that stand in for job cards while announcements load, under a single
 * label for the whole group.
 */
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';

/**
 * The index can serve as key because the cards are identical, hold no state and never change
 * places. A count of 0 leaves the labelled wrapper without cards.
 */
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
