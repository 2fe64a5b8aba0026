/*
 * Draws two marks pinned to the lower corners of an avatar, a sign of presence at the left and a
 * button at the right, both placed absolutely and so in need of a positioned parent.
 */
import { cx } from '#ui/cx.ts';
import { AddIcon, BusyIcon } from '#ui/icons.ts';

/* What sits on the rim of a hero's avatar. */

export function OnlineMark() {
  return (
    <span className="ql-online absolute bottom-0.5 left-0.5 max-w-5 rounded-full">
      <span className="sr-only">Online ora</span>
    </span>
  );
}

interface CreateStoryButtonProps {
  label: string;
  busy?: boolean;
  onClick: () => void;
}

export function CreateStoryButton({ label, busy, onClick }: CreateStoryButtonProps) {
  // Being busy changes the icon but does not disable the button, so `onClick` can still be called
  // meanwhile.
  const Sign = busy ? BusyIcon : AddIcon;
  return (
    <span className="absolute -right-0.5 -bottom-0.5 flex">
      <button
        type="button"
        aria-label={label}
        onClick={() => onClick()}
        className="ql-press ql-reach flex size-8 items-center justify-center rounded-full border-2 border-page bg-accent text-on-accent"
      >
        <Sign className={cx('size-4', busy && 'animate-spin')} />
      </button>
    </span>
  );
}
