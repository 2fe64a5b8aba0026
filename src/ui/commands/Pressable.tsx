import type { ComponentProps, MouseEvent } from 'react';
import { useInRouterContext } from 'react-router';
import { ownPagePath } from '#core/routing/address.ts';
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
  return <button type="button" data-final={final || undefined} {...native} {...working} />;
}
