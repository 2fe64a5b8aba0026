/*
 * Gives the agenda editors their common shell: heading, form, error, progress, outcome of the save
 * and the closing buttons. The editor passes its fields as children and its own submit, which runs
 * only while canSend holds. The mutation status locks the fieldset and the close button together.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { useSentFocus } from '#ui/forms/useSentFocus.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { isLocked } from '../store/store.records.ts';
import { type DraftControls, DraftOutcome, type OutcomeTexts } from './DraftOutcome.tsx';

interface EditorFrameProps {
  title: string;
  note: string;
  saveLabel: string;
  texts: OutcomeTexts;
  controls: DraftControls;
  /**
   * Decides whether closing the draft has to pass the guard for unsaved input.
   */
  isDirty: boolean;
  /** Why the input was not sent. */
  error: string | false;
  onSubmit(): void;
  children: ReactNode;
}

export function EditorFrame({ title, controls, error, children, ...props }: EditorFrameProps) {
  const { mutationStatus, canSend, onCancel } = controls;
  const locked = isLocked(mutationStatus);
  const leave = useUnsavedGuard(props.isDirty);
  const rememberFocus = useSentFocus(locked);
  const frame = useRef<HTMLDivElement>(null);
  // The button that opened it may be a whole month further down.
  useEffect(() => {
    // The second optional call covers environments whose elements have no scrollIntoView, such as
    // a simulated DOM in tests.
    frame.current?.scrollIntoView?.({ block: 'start' });
    // The section can take focus only through its tabIndex of -1. Without preventScroll the
    // browser could scroll once more and undo the alignment above.
    frame.current?.focus({ preventScroll: true });
  }, []);

  return (
    <Card
      as="section"
      ref={frame}
      tabIndex={-1}
      aria-label={title}
      className="worker-agenda-dialog outline-none"
    >
      <SectionHeading text={props.note}>{title}</SectionHeading>
      <form
        noValidate
        className="mt-4 flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          // Must come before onSubmit: once the status locks the fieldset, its disabled controls
          // can no longer hold the focus.
          rememberFocus(event.currentTarget);
          // Checked here as well as on the button, so a submit event that arrives by another way
          // sends nothing.
          if (canSend) props.onSubmit();
        }}
      >
        <fieldset disabled={locked} className="grid min-w-0 grid-cols-2 gap-4">
          {children}
        </fieldset>
        {error && <ErrorBox>{error}</ErrorBox>}
        {mutationStatus === 'pending' && (
          <output className="text-muted">Salvataggio in corso…</output>
        )}
        <DraftOutcome
          controls={controls}
          texts={props.texts}
          retryLabel="Riprova lo stesso salvataggio"
        />
        <div className="flex flex-wrap justify-end gap-2">
          <Button disabled={locked} onClick={() => leave(onCancel)}>
            Chiudi bozza
          </Button>
          <Button type="submit" variant="filled" disabled={!canSend}>
            {props.saveLabel}
          </Button>
        </div>
      </form>
    </Card>
  );
}

/**
 * An array yields its indexes as option values: ['a', 'b'] gives "0" and "1". Values reach the
 * change handler as strings, so a numeric field has to convert them back.
 */
export const optionsOf = (labels: Readonly<Record<string | number, string>> | string[]) =>
  Object.entries(labels).map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
