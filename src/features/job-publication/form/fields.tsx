/*
 * Ties the shared form controls to the publication's values, and gives the steps their labels,
 * errors and section frames. A text control names its field, and useTextField supplies the props
 * that bind it. A check box does the same through useValues and change, as its value is a flag.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { ErrorIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  type FlagName,
  type TextName,
  usePublication,
  useTextField,
  useValues,
} from './usePublication.ts';

/* Each bound field is a component of its own, so that typing in it renders no other. */

type Bound<P> = Omit<P, 'name' | 'value'> & { name: TextName };

/**
 * The caller's props come last, so one of the same name replaces the default or the bound one. The
 * value is left out of the type, so it can come only from the hook.
 */
export const BoundField = (props: Bound<ComponentProps<typeof Field>>) => (
  <Field autoComplete="off" {...useTextField(props.name)} {...props} />
);

export const BoundTextArea = (props: Bound<ComponentProps<typeof TextArea>>) => (
  <TextArea {...useTextField(props.name)} {...props} />
);

export const BoundSelect = (props: Bound<ComponentProps<typeof Select>>) => (
  <Select {...useTextField(props.name)} {...props} />
);

/**
 * Here onChange is left out of the type as well, so a caller can't replace the handler by mistake.
 */
export const BoundAmount = (props: Bound<Omit<ComponentProps<typeof AmountField>, 'onChange'>>) => (
  <AmountField {...useTextField(props.name)} {...props} />
);

/**
 * The caller's props come first here, unlike above, so they can't undo the binding. The computed
 * key changes this flag alone.
 */
export function BoundCheck({ name, ...props }: ComponentProps<typeof Check> & { name: FlagName }) {
  const { change } = usePublication();
  const checked = useValues(name)[name];
  return (
    <Check
      {...props}
      name={name}
      checked={checked}
      onCheckedChange={(on) => change({ [name]: on })}
    />
  );
}

export function FieldLabel({ optional, children }: { optional?: boolean; children: ReactNode }) {
  return (
    <>
      {children}
      {optional && <span className="font-normal text-muted"> · Facoltativo</span>}
    </>
  );
}

export function FieldError({ message }: { message: string | undefined }) {
  // An empty message shows nothing, just like a missing one.
  if (!message) return null;
  return (
    <p role="alert" className="ql-rise flex gap-1.5 text-xs text-danger">
      <ErrorIcon className="size-4 shrink-0" />
      {message}
    </p>
  );
}

interface PublicationSectionProps {
  title: string;
  description?: string;
  /** Follows the section before it after a rule, instead of being a card. */
  flat?: boolean;
  error?: boolean;
  children: ReactNode;
}

export function PublicationSection({
  title,
  description,
  flat,
  error,
  children,
}: PublicationSectionProps) {
  // The capital letter makes JSX use the value of the variable and not a tag of that name.
  const Frame = flat ? 'section' : Card;
  // The error attribute must be absent when there is no error, because the red border depends on
  // its presence; false would be written out as text and still match.
  return (
    <Frame
      data-error={error || undefined}
      className={cx(
        'flex flex-col gap-4 data-error:border-danger',
        flat && 'border-t border-line pt-5',
      )}
    >
      <SectionHeading text={description}>{title}</SectionHeading>
      {children}
    </Frame>
  );
}
