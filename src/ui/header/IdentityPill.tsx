/*
 * Draws a pill with an icon, a name and an arrow, and leaves the pressing to its children. The
 * drawn parts are hidden from assistive technology, so the child has to bring the accessible name.
 */
import type { ReactNode } from 'react';
import { cx } from '../cx.ts';
import { CompanyIcon, ExpandIcon, PersonIcon } from '../icons.ts';

interface IdentityPillProps {
  isCompany: boolean;
  name: string;
  /**
   * Dims the pill and nothing more; the child must be disabled separately.
   */
  disabled?: boolean;
  /** What is pressed, as large as the pill. */
  children?: ReactNode;
}

/** Whoever acts now, where one can choose. */
export function IdentityPill({ isCompany, name, disabled, children }: IdentityPillProps) {
  // Capitalised because JSX takes a lowercase name for an HTML tag.
  const Icon = isCompany ? CompanyIcon : PersonIcon;
  return (
    <div
      className={cx(
        'relative flex h-9 max-w-56 items-center gap-1.5 rounded-full border border-line bg-surface px-2.5 text-xs font-semibold outline-offset-2 outline-accent has-focus-visible:outline-2',
        disabled && 'opacity-50',
      )}
    >
      <Icon aria-hidden className="size-4 shrink-0" />
      <span aria-hidden className="min-w-0 truncate">
        {name}
      </span>
      <ExpandIcon aria-hidden className="size-3.5 shrink-0" />
      {children}
    </div>
  );
}
