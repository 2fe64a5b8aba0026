import { cx } from '#ui/cx.ts';
import { BusyIcon, type Icon } from '#ui/icons.ts';
import { tinted, type Tone } from '#ui/tones.ts';

interface EmblemProps {
  icon: Icon;
  tone?: Tone;
  busy?: boolean;
}

/** The sign of a thing in its tinted square: a tile, the head of a card, a row. */
export function Emblem({ icon: Icon, tone = 'sky', busy }: EmblemProps) {
  return (
    <span className={cx('grid size-10 shrink-0 place-items-center rounded-md', tinted[tone])}>
      {busy ? <BusyIcon className="animate-spin" /> : <Icon />}
    </span>
  );
}
