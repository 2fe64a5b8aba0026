import { AlertDialog } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { Button } from './Button.tsx';
import { Field } from './Field.tsx';
import { keepOpenForToasts, useFocusReturn } from './overlay.ts';

export interface Question {
  title: ReactNode;
  text?: ReactNode;
  /** Names the act, not "OK": "Elimina post". */
  confirm?: string;
  cancel?: string;
  /** Red for what cannot be undone. */
  tone?: 'sky' | 'red';
  /** Must be typed before the act can be confirmed. */
  phrase?: string;
}

export interface ConfirmProps extends Question {
  open?: boolean;
  busy?: boolean;
  children?: ReactNode;
  onConfirm(): void;
  onCancel(): void;
}

export function Confirm({ open = true, onConfirm, onCancel, busy, ...question }: ConfirmProps) {
  const { title, text, phrase, tone, children } = question;
  const [typed, setTyped] = useState('');
  const giveFocusBack = useFocusReturn(open);
  return (
    <AlertDialog.Root open={open} onOpenChange={(next) => !next && !busy && onCancel()}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <div className="pointer-events-none fixed inset-0 z-overlay flex items-center justify-center p-4">
          <AlertDialog.Content
            onCloseAutoFocus={giveFocusBack}
            onFocusOutside={keepOpenForToasts}
            className="ql-dialog pointer-events-auto flex w-full max-w-sm flex-col gap-3 rounded-xl bg-raised p-5 shadow-pop"
            {...(text ? {} : { 'aria-describedby': undefined })}
          >
            <AlertDialog.Title className="text-lg font-semibold text-balance">
              {title}
            </AlertDialog.Title>
            {text && (
              <AlertDialog.Description className="text-muted">{text}</AlertDialog.Description>
            )}
            {children}
            {phrase && (
              <Field
                label={`Scrivi “${phrase}” per confermare`}
                value={typed}
                autoComplete="off"
                autoCapitalize="none"
                onChange={(event) => setTyped(event.target.value)}
              />
            )}
            <div className="mt-2 flex flex-wrap-reverse justify-end gap-2">
              <Button variant="soft" disabled={busy} onClick={onCancel}>
                {question.cancel ?? 'Annulla'}
              </Button>
              <Button
                variant="filled"
                tone={tone}
                busy={busy}
                disabled={phrase !== undefined && typed.trim() !== phrase}
                onClick={onConfirm}
              >
                {question.confirm ?? 'Conferma'}
              </Button>
            </div>
          </AlertDialog.Content>
        </div>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  );
}
