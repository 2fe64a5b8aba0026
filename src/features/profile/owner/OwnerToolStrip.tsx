/*
 * Lays out the owner's tools as a titled strip of tiles, which scrolls sideways on narrow screens
 * and becomes a grid on wider ones. The caller decides which tools appear by giving or withholding
 * `onClick`.
 */
import { useId } from 'react';
import type { Icon } from '#ui/icons.ts';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

/**
 * `label` is also the React key and the accessible name, so no two tiles of a strip may share it.
 */
export interface OwnerToolTile {
  label: string;
  subtitle: string;
  icon: Icon;
  /** Without it the tile is left out. */
  onClick: (() => void) | false | null | undefined;
  /**
   * A disabled tile keeps its place in the row, unlike one without `onClick`.
   */
  disabled?: boolean;
}

interface OwnerToolStripProps {
  overline?: string;
  title: string;
  tiles: readonly OwnerToolTile[];
}

/** The row of tools on the owner's page of a worker or company. */
export function OwnerToolStrip({
  overline = 'Area proprietario',
  title,
  tiles,
}: OwnerToolStripProps) {
  // Ties the section to its heading, with an id that stays distinct when several strips share a
  // page.
  const id = useId();
  return (
    <section aria-labelledby={id} className="mt-3">
      <SectionHeading id={id} eyebrow={overline}>
        {title}
      </SectionHeading>
      <div className="-mx-3 flex scroll-px-3 gap-2 overflow-x-auto px-3 py-3 sm:mx-0 sm:grid sm:grid-cols-[repeat(auto-fill,minmax(8.5rem,1fr))] sm:overflow-visible sm:px-0">
        {tiles.map(
          ({ label, subtitle, icon, onClick, disabled }) =>
            onClick && (
              <ActionTile
                key={label}
                aria-label={label}
                title={label}
                text={subtitle}
                className="w-36 shrink-0 sm:w-auto"
                {...{ icon, onClick, disabled }}
              />
            ),
        )}
      </div>
    </section>
  );
}
