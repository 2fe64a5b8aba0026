/*
 * Lists the audiences of a post in a dialog, either to choose from or just to read. Whether
 * onChange is given decides it: with it the rows are buttons in a labelled group, without it they
 * are items of a plain list. The dialog holds no state; the chosen value and the open flag come
 * from the caller, who is told through onChange and onClose.
 */
import { cx } from '#ui/cx.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { CheckIcon } from '#ui/icons.ts';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import type { AudienceOption, PostAudience } from './audiences.tsx';
import { useWhenHidden } from './useWhenHidden.ts';

interface AudienceDialogProps extends Required<OverlayProps> {
  options: readonly AudienceOption[];
  chosen: PostAudience;
  onChange?: (value: PostAudience) => void;
}

export default function AudienceDialog(props: AudienceDialogProps) {
  const { open, options, chosen, onChange, onClose } = props;
  useWhenHidden(onClose);
  const rowLook = 'flex w-full items-center gap-3 rounded-md px-3 py-2.5 text-left';
  const rows = options.map(({ value, label, description, icon: Icon }) => {
    const isChosen = value === chosen;
    const look = cx(rowLook, isChosen && 'bg-sky-tint text-sky-ink');
    const content = (
      <>
        <Icon className="shrink-0" />
        <span className="min-w-0 grow">
          <span className="block font-semibold">{label}</span>
          <span className={cx('block text-xs', !isChosen && 'text-muted')}>{description}</span>
        </span>
        {isChosen && <CheckIcon className="shrink-0" />}
      </>
    );
    // To read only, the chosen row is marked with aria-current, since a list item cannot be
    // pressed.
    if (!onChange) {
      return (
        <li key={value} aria-current={isChosen} className={look}>
          {content}
        </li>
      );
    }
    // Reports the value first and closes after. Pressing the row that is already chosen does the
    // same, so onChange may get the value it had.
    const choose = () => {
      onChange(value);
      onClose();
    };
    return (
      <button
        key={value}
        type="button"
        aria-pressed={isChosen}
        className={cx('ql-row', look)}
        onClick={choose}
      >
        {content}
      </button>
    );
  });
  // Has to follow the same condition as the rows: list items belong in a ul, buttons in the div
  // that carries the group role.
  const List = onChange ? 'div' : 'ul';
  return (
    <Dialog
      open={open}
      title="Chi può vedere questo Post?"
      description="Scegli chi può vedere questo Post. La scelta riguarda soltanto questo Post; restano valide la privacy del profilo e le protezioni dei contenuti originali ripubblicati."
      onClose={onClose}
    >
      <List
        className="flex flex-col gap-1"
        {...(onChange ? { role: 'group', 'aria-label': 'Pubblico del Post' } : {})}
      >
        {rows}
      </List>
    </Dialog>
  );
}
