import { cx } from '#ui/cx.ts';
import { CloseIcon, type Icon } from '#ui/icons.ts';
import { Pressable, type PressableProps } from '#ui/commands/Pressable.tsx';
import { type Tone, tinted } from '#ui/tones.ts';

interface ChipProps extends PressableProps {
  tone?: Tone;
  icon?: Icon;
  /** A filter that can be switched on and off. */
  selected?: boolean;
  /** Adds a button that takes the chip away; `removeLabel` names it. */
  onRemove?(): void;
  removeLabel?: string;
}

/** A word in a capsule: a skill, a filter, a topic. It is a button when it can be pressed. */
export function Chip({
  tone = 'grey',
  icon: Icon,
  selected,
  onRemove,
  removeLabel,
  ...props
}: ChipProps) {
  const { className, children, ...native } = props;
  const content = (
    <>
      {Icon && <Icon className="size-4 shrink-0" />}
      <span className="truncate">{children}</span>
    </>
  );
  const shape = 'inline-flex max-w-full items-center gap-1.5 rounded-full text-xs font-semibold';
  if (native.onClick || native.to !== undefined || native.href !== undefined) {
    return (
      <Pressable
        aria-pressed={selected}
        {...native}
        className={cx(
          shape,
          'ql-press ql-reach h-9 shrink-0 border px-3.5',
          selected ? 'border-accent bg-accent text-on-accent' : 'border-line bg-surface text-text',
          className,
        )}
      >
        {content}
      </Pressable>
    );
  }
  return (
    <span {...(native as object)} className={cx(shape, 'h-7 px-3', tinted[tone], className)}>
      {content}
      {onRemove && (
        <button
          type="button"
          aria-label={removeLabel ?? 'Rimuovi'}
          className="ql-press ql-reach -mr-1.5 rounded-full p-0.5"
          onClick={onRemove}
        >
          <CloseIcon className="size-4" />
        </button>
      )}
    </span>
  );
}
