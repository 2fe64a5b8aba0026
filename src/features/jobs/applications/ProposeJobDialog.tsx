/*
 * Draws a button and, once it is pressed, a sheet in which a job picker offers one of the user's
 * own jobs to a recipient. The props that are not used for the button and the title go on to the
 * picker as they came. An application opened from there closes the sheet first. `canOpen` is asked
 * at each render and again at the press, so a sheet that is already open turns inert at the next
 * render after it says no.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { FlashIcon, JobsIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { OwnJobPicker, type OwnJobPickerProps } from './OwnJobPicker.tsx';

interface ProposeJobDialogProps extends OwnJobPickerProps {
  recipientName?: string | null;
  label?: string;
  /** False while the page that holds it takes no commands. */
  canOpen?(): boolean;
  triggerClassName?: string;
}

const titles = {
  flash: 'Proponi un lavoro Flash',
  career: 'Proponi una collaborazione',
  all: 'Proponi lavoro',
};

/** The button on a worker's page by which a company offers them one of its jobs. */
export default function ProposeJobDialog(props: ProposeJobDialogProps) {
  const { recipientName, label, canOpen = () => true, triggerClassName, ...picker } = props;
  // The default serves only the icon and the title here. `picker` still holds the scope as it was
  // given, perhaps undefined.
  const { opportunityScope = 'all', onOpenApplication } = picker;
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button
        size="sm"
        icon={opportunityScope === 'flash' ? FlashIcon : JobsIcon}
        className={triggerClassName}
        disabled={!canOpen()}
        onClick={() => setOpen(canOpen())}
      >
        {label || 'Proponi lavoro'}
      </Button>
      {isOpen && (
        <Sheet
          editor
          title={`${titles[opportunityScope]} a ${recipientName || 'questo lavoratore'}`}
          description="Scegli un tuo annuncio e verifica le condizioni prima dell’invio."
          onClose={() => setOpen(false)}
        >
          <div inert={!canOpen()} className="flex flex-col gap-4">
            <OwnJobPicker
              {...picker}
              onOpenApplication={(id) => {
                setOpen(false);
                onOpenApplication(id);
              }}
            />
          </div>
        </Sheet>
      )}
    </>
  );
}
