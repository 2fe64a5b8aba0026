import { excessOf } from '#core/data/textLength.ts';
import { type InvalidEvent, type ReactNode, useId, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { FieldLine, type FieldLineProps, tooLongText } from './FieldLine.tsx';

export interface FieldText {
  label: ReactNode;
  /** The label is read but not shown. */
  hideLabel?: boolean;
  hint?: ReactNode;
  /** Why the value was refused; takes the place of the hint. */
  error?: ReactNode;
  /** The same for what is wrong before anybody is asked: the form cannot be sent meanwhile. */
  fault?: string | false | undefined;
}

/** What is written freely, and may be too long. */
export interface WrittenText extends FieldText {
  /** A longer `value` stays whole, says so, and cannot be sent. The browser would cut it. */
  maxLength?: number | undefined;
  /** How the backend counts `maxLength`. */
  countOf?: ((text: string) => number) | undefined;
}

interface FieldFrameProps extends Omit<FieldText, 'fault'>, FieldLineProps {
  className?: string;
  children: ReactNode;
}

/** The margin is for the line below: whoever is sent to a field must see why. */
export const controlLook =
  'w-full scroll-mb-12 min-w-0 border border-field bg-surface text-base text-text transition-colors disabled:bg-sunken disabled:text-muted [&[readonly]]:bg-sunken aria-invalid:border-danger focus-visible:-outline-offset-1';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

interface OwnProps extends WrittenText {
  id?: string;
  className?: string;
  value?: unknown;
  /** A shorter text says so while it is typed: a button that waits for the rest would not. */
  minLength?: number | undefined;
}

/** What belongs to the frame and what to the control in it, tied together for screen readers. */
export function useFieldParts<P extends OwnProps>(props: P) {
  const { label, hideLabel, hint, error, fault, className, ...rest } = props;
  const { maxLength = Infinity, countOf, ...native } = rest;
  const made = useId();
  const id = native.id ?? made;
  const [refusal, setRefusal] = useState({ text: '', value: native.value });
  const length = typeof native.value === 'string' ? native.value.trim().length : 0;
  const isShort = length > 0 && length < (native.minLength ?? 0);
  const advice = isShort ? (
    <>
      {hint} {tooShortText(native.minLength!)}
    </>
  ) : (
    hint
  );
  const excess = typeof native.value === 'string' ? excessOf(native.value, maxLength, countOf) : 0;
  const wrong = (excess > 0 && tooLongText(maxLength)) || fault;
  const reason = wrong || error || (refusal.value === native.value && refusal.text);

  // The browser would say it in a bubble of its own, which looks like no other form here.
  function onInvalid(event: InvalidEvent<Control>) {
    event.preventDefault();
    const control = event.currentTarget;
    const refuse = (text: string) => setRefusal({ text, value: native.value });
    refuse(refusalOf(control));
    // Drawn before React's own handler has run, the field would lose what was typed.
    control.addEventListener('input', () => setTimeout(() => refuse('')), { once: true });
    if (control.form?.querySelector(':invalid:not(fieldset)') === control) control.focus();
  }

  const described = advice || reason ? { 'aria-describedby': `${id}-text` } : {};
  const invalid = reason ? { 'aria-invalid': true as const } : {};
  return {
    frame: {
      ...{ id, label, hideLabel, className },
      ...{ hint: advice, error: reason, excess, isFault: Boolean(wrong) },
    },
    control: { ...native, id, ...described, ...invalid, onInvalid },
  };
}

const tooShortText = (least: number) => `Servono almeno ${least} caratteri`;

function refusalOf(control: Control): string {
  const { valueMissing, typeMismatch, tooShort, patternMismatch } = control.validity;
  if (valueMissing) return 'Compila questo campo';
  if (typeMismatch && control.type === 'email') return 'Inserisci un indirizzo email valido';
  if (tooShort && 'minLength' in control) return tooShortText(control.minLength);
  if (patternMismatch && control.title) return control.title;
  return control.validationMessage;
}

export function FieldFrame(props: FieldFrameProps) {
  const { id, label, hideLabel, className, children, ...line } = props;
  return (
    <div className={cx('flex min-w-0 flex-col gap-1.5', className)}>
      <label htmlFor={id} className={hideLabel ? 'sr-only' : 'text-sm font-semibold'}>
        {label}
      </label>
      {children}
      {(line.hint || line.error || line.aside) && <FieldLine {...line} id={`${id}-text`} />}
    </div>
  );
}
