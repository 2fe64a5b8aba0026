import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { tinted, type Tone } from '#ui/tones.ts';

/** The sign of a thing in its tinted square: a tile, the head of a card, a row. */
export function Emblem({ icon: Icon, tone = 'sky' }: { icon: Icon; tone?: Tone }) {
  return (
    <span className={cx('grid size-10 shrink-0 place-items-center rounded-md', tinted[tone])}>
      <Icon />
    </span>
  );
}
