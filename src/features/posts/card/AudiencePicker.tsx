import { useState } from 'react';
import { cx } from '#ui/cx.ts';
import { Dialog } from '#ui/Dialog.tsx';
import { CheckIcon } from '#ui/icons.ts';
import { POST_AUDIENCE_OPTIONS, type PostAudience } from './audience.records.ts';
import { useWhenHidden } from './useWhenHidden.ts';

interface AudiencePickerProps {
  value: string | null | undefined;
  disabled?: boolean;
  isCurrent?: () => boolean;
  /** Makes the options buttons; without it the dialog only tells who can see the post. */
  onChange?: (value: PostAudience) => void;
  /** Hands the choice to an editor of its own instead of the dialog. */
  onEdit?: () => void;
  triggerIconClassName?: string;
  plainTrigger?: boolean;
}

/** The audience of a post as a small sign, which says more when it is pressed. */
export function AudiencePicker(props: AudiencePickerProps) {
  const { value, disabled, isCurrent = () => true, onChange, onEdit, plainTrigger } = props;
  const [open, setOpen] = useState(false);
  const chosen = POST_AUDIENCE_OPTIONS.find((option) => option.value === value);
  if (!chosen) return null;
  const handsOver = onEdit && !onChange;

  function press(): void {
    if (!isCurrent()) return;
    if (handsOver) onEdit();
    else setOpen(true);
  }

  return (
    <span data-interactive className="relative inline-flex">
      <button
        type="button"
        disabled={disabled}
        aria-label={`Pubblico del Post: ${chosen.label}`}
        aria-haspopup="dialog"
        aria-expanded={handsOver ? undefined : open}
        title={chosen.label}
        className={cx(
          'ql-press ql-reach inline-flex size-7 items-center justify-center',
          !plainTrigger && 'rounded-full bg-sunken text-muted',
        )}
        onClick={press}
      >
        <chosen.icon className={props.triggerIconClassName ?? 'size-5'} />
      </button>
      {open && !disabled && (
        <AudienceDialog
          chosen={chosen.value}
          onChange={onChange && ((next) => isCurrent() && onChange(next))}
          onClose={() => setOpen(false)}
        />
      )}
    </span>
  );
}

interface AudienceDialogProps {
  chosen: PostAudience;
  onChange?: (value: PostAudience) => void;
  onClose(): void;
}

function AudienceDialog({ chosen, onChange, onClose }: AudienceDialogProps) {
  useWhenHidden(onClose);
  const rowLook = 'flex w-full items-center gap-3 rounded-md px-3 py-2.5 text-left';
  const rows = POST_AUDIENCE_OPTIONS.map(({ value, label, description, icon: Icon }) => {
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
    if (!onChange) {
      return (
        <li key={value} aria-current={isChosen} className={look}>
          {content}
        </li>
      );
    }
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
  const List = onChange ? 'div' : 'ul';
  return (
    <Dialog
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
