import { type ComponentProps, type ReactNode, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { controlLook, FieldFrame, type FieldText, useFieldLinks } from './FieldFrame.tsx';
import { HideIcon, type Icon, ShowIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';

interface FieldProps extends FieldText, ComponentProps<'input'> {
  icon?: Icon;
  /** Inside the field, at its end: a unit such as "€" or a small command. */
  end?: ReactNode;
}

/** One line of text. A password field brings its own button to show what was typed. */
export function Field({ icon: Icon, end, className, type, ...props }: FieldProps) {
  const { label, hideLabel, hint, error, ...native } = props;
  const links = useFieldLinks(props.id, props);
  const [shown, setShown] = useState(false);
  const secret = type === 'password';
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
    <FieldFrame {...{ label, hideLabel, hint, error, className }} id={links.id}>
      <div className="relative flex items-center">
        {Icon && <Icon className="pointer-events-none absolute left-3 text-muted" />}
        <input
          {...native}
          {...links}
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
