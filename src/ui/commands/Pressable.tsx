import {
  type ComponentProps,
  type MouseEvent,
  useImperativeHandle,
  useRef,
  useSyncExternalStore,
} from 'react';
import { useInRouterContext } from 'react-router';
import { ownPagePath } from '#core/routing/address.ts';
import { refusedFields } from '#ui/forms/refusedFields.ts';
import { Link } from './Link.tsx';

export interface PressableProps extends ComponentProps<'button'> {
  /** A page of the application: a link instead of a button. */
  to?: string;
  replace?: boolean;
  /** An address outside the application; opens beside it. One that leads back in opens in place. */
  href?: string;
  /** Keeps the focus and the size while it works, and takes no second press. */
  busy?: boolean;
  /** Cannot be undone, so it ignores a press that was meant for what stood there a moment ago. */
  final?: boolean;
}

function ignorePress(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** What can be pressed: a button, or a link when it leads somewhere. It brings no looks. */
export function Pressable(props: PressableProps) {
  const { to, replace, href, busy, final, ...native } = props;
  // A saved page is drawn before there is any router.
  const isRouted = useInRouterContext();
  const path = to ?? (isRouted && href !== undefined ? ownPagePath(href) : null);
  if (path !== null && !native.disabled) {
    return <Link to={path} replace={replace} {...(native as object)} />;
  }
  if (href !== undefined && !native.disabled) {
    return (
      <a href={href} target="_blank" rel="noreferrer" {...(native as object)}>
        {native.children}
      </a>
    );
  }
  const working = busy ? { 'aria-busy': true, 'aria-disabled': true, onClick: ignorePress } : {};
  const Control = native.type === 'submit' ? SubmitButton : 'button';
  return <Control type="button" data-final={final || undefined} {...native} {...working} />;
}

/** Off while a text of its form is too long. It can be pressed all the same, which leads to that field. */
function SubmitButton({ ref, ...props }: ComponentProps<'button'>) {
  const button = useRef<HTMLButtonElement>(null);
  useImperativeHandle(ref, () => button.current!);
  const isOff = useSyncExternalStore(refusedFields.subscribe, () =>
    refusedFields.turnsOff(button.current?.form),
  );
  // oxlint-disable-next-line react/button-has-type
  return (
    <button {...props} ref={button} {...(isOff && { 'aria-disabled': true, 'data-off': '' })} />
  );
}
