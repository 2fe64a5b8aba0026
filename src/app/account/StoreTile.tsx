/*
 * Draws a store as a tile with an icon, a title and a smaller line above it. The address alone
 * decides its form: with one it is a pressable link with an arrow, without one a muted block
 * marked as coming soon.
 */
import { type Icon, NextIcon } from '#ui/icons.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';

interface StoreTileProps {
  /** Empty while the application is not in this store. */
  href: string;
  icon: Icon;
  title: string;
  subtitle: string;
}

export function StoreTile({ href, icon: Icon, title, subtitle }: StoreTileProps) {
  // Shared by both forms, so they keep the same size.
  const look =
    'flex min-h-16 items-center gap-3 rounded-lg border border-line bg-surface px-4 py-3 text-left';
  const content = (
    <>
      <Icon className="size-6 shrink-0" />
      <span className="min-w-0 grow">
        <span className="block text-2xs uppercase">{subtitle}</span>
        <span className="block font-semibold">
          {title}
          {!href && ' · presto disponibile'}
        </span>
      </span>
      {href && <NextIcon className="shrink-0 text-muted" />}
    </>
  );
  if (!href) return <div className={`${look} text-muted`}>{content}</div>;
  return (
    <Pressable href={href} className={`${look} ql-press hover:-translate-y-0.5`}>
      {content}
    </Pressable>
  );
}
