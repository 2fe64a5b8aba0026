/*
 * Stands in for a company's profile while it loads, with grey shapes inside the same `HeroCover`
 * and `ProfileColumn` as the real page.
 */
import { HeroCover } from '#features/profile/hero/HeroCover.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';

const label = 'Caricamento profilo aziendale';

/**
 * The round shape is 92 pixels wide at Tailwind's usual scale (23 × 4), the same as the logo in
 * the hero. The two must change together, or the name beside the logo shifts when the page
 * arrives.
 */
export function CompanyProfileSkeleton() {
  return (
    <Loading label={label} aria-label={label}>
      <HeroCover image={null} alt="">
        <div className="flex items-center gap-4 px-1">
          <Skeleton round className="size-23 shrink-0" />
          <div className="flex flex-col gap-2">
            <Skeleton className="h-6 w-44" />
            <Skeleton className="h-4 w-28" />
          </div>
        </div>
        <Skeleton className="h-40" />
      </HeroCover>
      <ProfileColumn>
        <Skeleton className="h-26" />
        <div className="grid grid-cols-3 gap-3">
          {[1, 2, 3].map((tile) => (
            <Skeleton key={tile} className="h-11" />
          ))}
        </div>
      </ProfileColumn>
    </Loading>
  );
}
