/*
 * Draws one row with an icon, a title, an optional second line and a remove button; it keeps no
 * state, and the caller takes the row away when onRemove is called.
 */
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, type Icon } from '#ui/icons.ts';

interface StripProps {
  icon: Icon;
  title: string;
  /**
   * Without it, or when it is empty, the second line is left out altogether.
   */
  text?: string;
  /**
   * Read out as the button's name, so it should say what is being removed.
   */
  removeLabel: string;
  disabled: boolean;
  onRemove(): void;
}

/** What goes out with the next message: the one that it answers, a post, an announcement. */
export function ComposerStrip({ icon: Icon, title, text, ...remove }: StripProps) {
  return (
    <div className="flex items-center gap-3 rounded-lg bg-sunken pl-3">
      <Icon className="shrink-0 text-accent" />
      <div className="min-w-0 grow py-1.5 text-xs">
        <p className="truncate font-semibold">{title}</p>
        {text && <p className="truncate text-muted">{text}</p>}
      </div>
      <IconButton
        icon={CloseIcon}
        label={remove.removeLabel}
        disabled={remove.disabled}
        onClick={remove.onRemove}
      />
    </div>
  );
}
