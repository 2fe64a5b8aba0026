import { type ReactNode, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { ExpandIcon } from '#ui/icons.ts';

interface AgreementDetailsProps {
  /** What the button says while the details are hidden. */
  invitation: string;
  children: ReactNode;
}

/** The foot of an agreement's card, which opens the rest of it. */
export function AgreementDetails({ invitation, children }: AgreementDetailsProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="ql-row flex min-h-11 w-full items-center justify-between border-t border-line px-3 font-semibold text-accent"
      >
        {isOpen ? 'Nascondi dettagli' : invitation}
        <ExpandIcon className={cx('transition-[rotate] duration-200', isOpen && 'rotate-180')} />
      </button>
      {isOpen && <div className="flex flex-col gap-3 px-3 pb-3 empty:hidden">{children}</div>}
    </>
  );
}
