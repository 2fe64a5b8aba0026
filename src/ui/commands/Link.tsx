import type { ComponentProps } from 'react';
import { useHref, useLinkClickHandler } from 'react-router';

interface LinkProps extends Omit<ComponentProps<'a'>, 'href'> {
  to: string;
  replace?: boolean;
}

/** A link to a page of the application. The router's own would bring what fetches pages of a server. */
export function Link({ to, replace, onClick, ...native }: LinkProps) {
  const go = useLinkClickHandler(to, { replace, target: native.target });
  return (
    <a
      {...native}
      href={useHref(to)}
      onClick={(event) => {
        onClick?.(event);
        if (!event.defaultPrevented) go(event);
      }}
    >
      {native.children}
    </a>
  );
}
