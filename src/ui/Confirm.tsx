import { AlertDialog } from 'radix-ui';
import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { createSnapshot } from '#core/snapshot.ts';
import { Button } from './Button.tsx';
import { Field } from './Field.tsx';
import { useFocusReturn } from './overlay.ts';

export interface Question {
  title: ReactNode;
  text?: ReactNode;
  /** Names the act rather than "OK": "Elimina post". */
  confirm?: string;
  cancel?: string;
  /** Red for what cannot be undone. */
  tone?: 'sky' | 'red';
  /** Must be typed before the act can be confirmed. */
  phrase?: string;
}

interface ConfirmProps extends Question {
  open?: boolean;
  /** The act runs; the question stays until `open` turns false. */
  busy?: boolean;
  onConfirm(): void;
  onCancel(): void;
  /** More to decide, or why the act failed. */
  children?: ReactNode;
}

/** Asks before it acts. Where one answer is all that is needed, `await confirm({…})` is shorter. */
export function Confirm({ open = true, busy, onConfirm, onCancel, ...props }: ConfirmProps) {
  const { title, text, tone, phrase, children } = props;
  const [typed, setTyped] = useState('');
  const giveFocusBack = useFocusReturn(open);
  return (
    <AlertDialog.Root open={open} onOpenChange={(next) => !next && !busy && onCancel()}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay className="ql-scrim fixed inset-0 z-overlay" />
        <AlertDialog.Content
          onCloseAutoFocus={(event) => {
            setTyped('');
            giveFocusBack(event);
          }}
          className="ql-dialog fixed inset-4 z-overlay m-auto flex h-fit max-h-[calc(100dvh-2rem)] max-w-sm flex-col gap-2 overflow-y-auto rounded-xl bg-raised p-5 shadow-pop"
        >
          <AlertDialog.Title className="text-lg font-semibold text-balance">
            {title}
          </AlertDialog.Title>
          {text && (
            <AlertDialog.Description className="text-pretty text-muted">
              {text}
            </AlertDialog.Description>
          )}
          {children}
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
            <Button className="grow" disabled={busy} onClick={onCancel}>
              {props.cancel ?? 'Annulla'}
            </Button>
            <Button
              className="grow"
              variant="filled"
              tone={tone}
              busy={busy}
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

interface Asked {
  question: Question;
  /** False once answered; the question stays on screen while it leaves. */
  open: boolean;
  answer(yes: boolean): void;
}

const store = createSnapshot<{ asked: Asked | null }>({ asked: null });
let hosts = 0;

/** Asks and waits for the answer: `if (await confirm({ title: 'Eliminare il post?' })) …` */
export function confirm(question: Question): Promise<boolean> {
  if (hosts === 0) throw new Error('Nobody can answer: ConfirmHost is not mounted.');
  store.getSnapshot().asked?.answer(false);
  return new Promise((resolve) => {
    const asked: Asked = {
      question,
      open: true,
      answer(yes) {
        if (store.getSnapshot().asked === asked) {
          store.publish({ asked: { ...asked, open: false } });
        }
        resolve(yes);
      },
    };
    store.publish({ asked });
  });
}

function subscribe(listener: () => void): () => void {
  const leave = store.subscribe(listener);
  hosts += 1;
  return () => {
    hosts -= 1;
    leave();
  };
}

/** Where `confirm` asks. Mounted once, beside the application. */
export function ConfirmHost() {
  const { asked } = useSyncExternalStore(subscribe, store.getSnapshot);
  if (!asked) return null;
  return (
    <Confirm
      {...asked.question}
      open={asked.open}
      onConfirm={() => asked.answer(true)}
      onCancel={() => asked.answer(false)}
    />
  );
}
