/*
 * Draws one action of a profile as an icon in a circle above its label. The parent owns all state
 * and passes it in as `disabled` and `spinning`.
 */
import { cx } from '#ui/cx.ts';
import { BusyIcon, type Icon } from '#ui/icons.ts';

interface ProfileActionButtonProps {
  label: string;
  icon: Icon;
  disabled?: boolean;
  onClick: () => void;
  primary?: boolean;
  spinning?: boolean;
}

/** A round button with its word below. Disabled, it keeps the focus: re-reads come at any time. */
export function ProfileActionButton(props: ProfileActionButtonProps) {
  // `disabled` becomes `aria-disabled`, which does not stop clicks by itself, so the click handler
  // has to check it.
  const { label, disabled, onClick, primary, spinning } = props;
  // Spinning changes only the icon and `aria-busy`; a parent that wants no second press must also
  // pass `disabled`.
  const Sign = spinning ? BusyIcon : props.icon;
  return (
    <button
      type="button"
      title={label}
      aria-disabled={disabled}
      aria-busy={spinning}
      onClick={() => !disabled && onClick()}
      className="ql-press ql-profile-action flex min-w-0 flex-col items-center gap-1 rounded-md text-xs font-semibold"
    >
      <span
        className={cx(
          'flex size-12 items-center justify-center rounded-full',
          primary ? 'bg-accent text-on-accent' : 'bg-white/16',
        )}
      >
        <Sign className={cx(spinning && 'animate-spin')} />
      </span>
      <span className="max-w-full truncate">{label}</span>
    </button>
  );
}
