/*
 * Holds the small visual pieces the radar views share: a chip for the path, the class names of the
 * talent cards, and a pair of loading placeholders.
 */
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import { cx } from '#ui/cx.ts';
import { FlashIcon, JobsIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { pathLabels } from './radarLabels.records.ts';

/**
 * The label falls back to the name of the path, while colour and icon follow the path even when
 * another label is given.
 */
export function PathChip({ path, label = pathLabels[path] }: { path: RadarPath; label?: string }) {
  return (
    <Chip tone={path === 'flash' ? 'orange' : 'sky'} icon={path === 'flash' ? FlashIcon : JobsIcon}>
      {label}
    </Chip>
  );
}

export const cardGrid = 'grid gap-3 md:grid-cols-2';
export const cardButton =
  'ql-press flex size-full flex-col gap-3 rounded-lg border border-line bg-surface p-4 text-left shadow-card';

interface PlaceholdersProps {
  label: string;
  /** The height of each, as a class. */
  height: string;
  className?: string;
}

/**
 * The className can match the layout that will follow: the talents pass md:grid-cols-2, the same
 * columns as cardGrid.
 */
export function TwoPlaceholders({ label, height, className }: PlaceholdersProps) {
  return (
    <Loading label={label} className={cx('grid gap-3', className)}>
      <Skeleton className={height} />
      <Skeleton className={height} />
    </Loading>
  );
}
