import { Suspense, useState } from 'react';
import type { ContextType } from '#core/identity/scope.ts';
import { cx } from '#ui/cx.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { audienceOptionsOf, type PostAudience } from './audiences.tsx';

const AudienceDialog = lazyOverlay(() => import('./AudienceDialog.tsx'));

interface AudiencePickerProps {
  /** Whose post it is. */
  author?: ContextType | null;
  value: string | null | undefined;
  disabled?: boolean;
  isCurrent?: () => boolean;
  /** Makes the options buttons; without it the dialog only tells who can see the post. */
  onChange?: (value: PostAudience) => void;
  /** Hands the choice to an editor of its own instead of the dialog. */
  onEdit?: () => void;
  triggerIconClassName?: string;
  plainTrigger?: boolean;
  /** Says the audience in words too, where it is about to be chosen. */
  showLabel?: boolean;
}

/** The audience of a post as a small sign, which says more when it is pressed. */
export function AudiencePicker(props: AudiencePickerProps) {
  const { value, disabled, isCurrent = () => true, onChange, onEdit, plainTrigger } = props;
  const [open, setOpen] = useState(false);
  const options = audienceOptionsOf(props.author);
  const chosen = options.find((option) => option.value === value);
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
          'ql-press ql-reach',
          props.showLabel ? 'ql-composer-pill' : 'inline-flex size-7 items-center justify-center',
          !plainTrigger && 'rounded-full bg-sunken text-muted',
        )}
        onClick={press}
      >
        <chosen.icon className={props.triggerIconClassName ?? 'size-5'} />
        {props.showLabel && chosen.label}
      </button>
      <Suspense>
        <AudienceDialog
          open={open && !disabled}
          options={options}
          chosen={chosen.value}
          onChange={onChange && ((next) => isCurrent() && onChange(next))}
          onClose={() => setOpen(false)}
        />
      </Suspense>
    </span>
  );
}
