/*
 * Shows a long text whole, in a dialog whose visible way out depends on the kind. A worker's has a
 * header with the title and a close icon, a company's a wide button at the foot; the slot that is
 * not used gets `false`.
 */
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';

interface AboutDialogProps {
  kind: 'worker' | 'company';
  title: string;
  about: string;
  open: boolean;
  onClose: () => void;
}

/** The whole of a bio or a description. */
export default function AboutDialog({ kind, about, ...dialog }: AboutDialogProps) {
  // The visible title is hidden from screen readers, since `title` also reaches `Dialog` through
  // the spread.
  const header = kind === 'worker' && (
    <header className="flex shrink-0 items-start gap-3 py-1.5 pr-1.5 pl-4">
      <p aria-hidden className="grow py-2.5 text-lg font-semibold">
        {dialog.title}
      </p>
      <IconButton icon={CloseIcon} label="Chiudi bio" onClick={dialog.onClose} />
    </header>
  );
  const footer = kind === 'company' && (
    <Button className="w-full" onClick={dialog.onClose}>
      Chiudi
    </Button>
  );
  return (
    <Dialog {...dialog} header={header} footer={footer}>
      <p className="wrap-break-word whitespace-pre-wrap">{about}</p>
    </Dialog>
  );
}
