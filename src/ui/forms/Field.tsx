/*
 * Builds a labelled one-line input from the parts that `useFieldParts` splits: the frame gets
 * label and messages, the control gets native and aria props. What is typed passes through
 * `asLine` before the caller hears of it, except in a password.
 */
import { type ChangeEvent, type ComponentProps, type ReactNode, useState } from 'react';
import { asLine } from '#core/data/visible.ts';
import { cx } from '#ui/cx.ts';
import { DateInput } from './DateInput.tsx';
import { controlLook, FieldFrame, useFieldParts, type WrittenText } from './FieldFrame.tsx';
import { HideIcon, type Icon, ShowIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';

interface FieldProps extends WrittenText, Omit<ComponentProps<'input'>, 'maxLength'> {
  icon?: Icon;
  /** Inside the field, at its end: a unit such as "€" or a small command. */
  end?: ReactNode;
}

/** One line of text. A password field brings its own button to show what was typed. */
export function Field({ icon: Icon, end, type, ...props }: FieldProps) {
  const { frame, control } = useFieldParts(props);
  const [shown, setShown] = useState(false);
  // Taken from the prop, not from the type drawn: a password that is shown is a text input, yet
  // must keep its button and its exact characters.
  const secret = type === 'password';
  // Matches `datetime-local` as well; without a type it is a plain input.
  const Input = /date|time|month/.test(type ?? '') ? DateInput : 'input';

  function onChange(event: ChangeEvent<HTMLInputElement>) {
    const input = event.currentTarget;
    const plain = secret ? input.value : asLine(input.value);
    // Written back before the caller's handler runs, so that it reads the cleaned text from the
    // same event. Left alone when equal, as a write can move the caret.
    if (plain !== input.value) input.value = plain;
    control.onChange?.(event);
  }

  // For a password the button takes the place of `end`, which is then not drawn.
  const tail = secret ? (
    <IconButton
      icon={shown ? HideIcon : ShowIcon}
      label={shown ? 'Nascondi password' : 'Mostra password'}
      onClick={() => setShown(!shown)}
    />
  ) : (
    end
  );
  return (
    <FieldFrame {...frame}>
      <div className="relative flex items-center">
        {Icon && <Icon className="pointer-events-none absolute left-3 text-muted" />}
        <Input
          {...control}
          onChange={control.onChange && onChange}
          type={secret && shown ? 'text' : type}
          className={cx(
            controlLook,
            'rounded-md h-11',
            Icon ? 'pl-10' : 'pl-3',
            tail ? 'pr-12' : 'pr-3',
          )}
        />
        {tail && <div className="absolute right-0 flex min-w-11 justify-center">{tail}</div>}
      </div>
    </FieldFrame>
  );
}
