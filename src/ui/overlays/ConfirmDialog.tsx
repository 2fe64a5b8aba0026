/*
 * Shows one question with a cancel and a confirm button and reports the choice through `onClose`
 * or `onConfirm`. It never closes itself: both callbacks leave it to the owner to lower `open`.
 * Dismissals that come from the dialog primitive also end in `onClose`, so they count as a no.
 */
import { AlertDialog } from 'radix-ui';
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { useLayer } from './layers.ts';
import { type OverlayProps, type Question, useFocusReturn } from './overlay.ts';

interface ConfirmProps extends Question, Required<OverlayProps> {
  onConfirm(): void;
}

export default function ConfirmDialog(props: ConfirmProps) {
  const { open, onConfirm, onClose } = props;
  // With a `phrase` the confirm button stays disabled until the field holds exactly that text.
  // Spaces around it are dropped, but case counts: for "Elimina", " Elimina " passes and "elimina"
  // does not.
  const { title, text, tone, phrase } = props;
  const [typed, setTyped] = useState('');
  const giveFocusBack = useFocusReturn(open);
  const isShown = useLayer(open, onClose);
  return (
    <AlertDialog.Root open={isShown} onOpenChange={(next) => !next && onClose()}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <AlertDialog.Content
          onCloseAutoFocus={(event) => {
            // The component can stay mounted between two questions, as it does under
            // `ConfirmHost`. Without this the next one would open with the old phrase already
            // typed.
            setTyped('');
            giveFocusBack(event);
          }}
          className="ql-dialog fixed inset-4 bottom-[calc(1rem+var(--quillorant-keyboard-height))] z-overlay m-auto flex h-fit max-h-[calc(100dvh-2rem-var(--quillorant-keyboard-height))] max-w-sm flex-col gap-2 overflow-y-auto rounded-xl bg-raised p-5 shadow-pop"
        >
          <AlertDialog.Title className="text-lg font-semibold text-balance">
            {title}
          </AlertDialog.Title>
          {text && (
            <AlertDialog.Description className="text-pretty text-muted">
              {text}
            </AlertDialog.Description>
          )}
          {phrase !== undefined && (
            <Field
              className="mt-2"
              label={`Scrivi ${phrase} per confermare`}
              value={typed}
              autoComplete="off"
              autoCapitalize="off"
              spellCheck={false}
              onChange={(event) => setTyped(event.target.value)}
            />
          )}
          <div className="mt-4 flex flex-wrap-reverse gap-2">
            <Button className="grow" onClick={onClose}>
              {props.cancel ?? 'Annulla'}
            </Button>
            <Button
              className="grow"
              variant="filled"
              tone={tone}
              disabled={phrase !== undefined && typed.trim() !== phrase}
              onClick={onConfirm}
            >
              {props.confirm ?? 'Conferma'}
            </Button>
          </div>
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  );
}
