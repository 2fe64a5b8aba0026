import type { FormEvent, ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';

interface StepPageProps {
  /** Without it there is no step before this one. */
  onBack?(): void;
  onNext(): void;
  nextLabel?: string;
  /** The last press failed, and the next one asks again. */
  hasFailed?: boolean;
  disabled?: boolean;
  busy?: boolean;
  /** A command of its own runs: nothing else can be pressed. */
  locked?: boolean;
  children: ReactNode;
}

/** One step with its two commands, always within reach of the thumb. */
export function StepPage(props: StepPageProps) {
  const { onBack, onNext, nextLabel = 'Continua', disabled, busy, locked, children } = props;
  function submit(event: FormEvent) {
    event.preventDefault();
    onNext();
  }
  return (
    <form onSubmit={submit} className="ql-rise flex grow flex-col gap-5">
      {children}
      <div className="sticky bottom-(--quillorant-keyboard-height) mt-auto -mb-2 flex gap-2 bg-welcome pt-3 pb-[max(0.75rem,var(--quillorant-safe-bottom)-var(--quillorant-keyboard-height))]">
        {onBack && (
          <Button variant="outline" disabled={locked} onClick={onBack}>
            Indietro
          </Button>
        )}
        <Button
          type="submit"
          data-retry={props.hasFailed || undefined}
          variant="filled"
          className="grow"
          disabled={disabled}
          busy={busy}
        >
          {nextLabel}
        </Button>
      </div>
    </form>
  );
}
