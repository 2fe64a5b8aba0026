/*
 * Places the identity control, network, notifications and menu buttons in a strip over the cover.
 * State and actions come in as props, so the menu opens when the caller passes a new `menuOpen`
 * after `onMenuToggle`.
 */
import type { ReactNode, Ref } from 'react';
import { cx } from '../cx.ts';
import { PeopleIcon } from '../icons.ts';
import { HeaderButton, HeaderDot, overPicture } from './HeaderButton.tsx';
import { MenuToggleButton } from './MenuToggleButton.tsx';
import { NotificationsButton } from './NotificationsButton.tsx';

interface OwnerProfileChromeProps {
  identityControl?: ReactNode;
  networkLabel?: string;
  /**
   * Above 0 it lights a dot that has no label of its own, so the count has to be told by
   * `networkLabel`.
   */
  pendingConnectionsCount?: number;
  onNetwork?: () => void;
  onNotifications?: () => void;
  notificationBadge?: ReactNode;
  menuButtonRef?: Ref<HTMLButtonElement> | null;
  menuOpen?: boolean;
  onMenuToggle?: () => void;
}

/** The header's controls, drawn by the owner's own profile over its cover. */
export function OwnerProfileChrome({
  identityControl = null,
  networkLabel = 'Network',
  pendingConnectionsCount = 0,
  onNetwork,
  onNotifications,
  notificationBadge = null,
  menuButtonRef = null,
  menuOpen = false,
  onMenuToggle = () => {},
}: OwnerProfileChromeProps) {
  // The buttons' own handlers run first, since a click bubbles up from them before it is stopped
  // here. `MenuToggleButton` has no `overlay` prop, so the span around it gives it the round dark
  // ground that `HeaderButton` draws for itself.
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- only keeps clicks from the cover beneath
    <div
      data-worker-owner-chrome
      onClick={(event) => event.stopPropagation()}
      className="absolute inset-x-0 top-(--quillorant-safe-top) flex h-12 items-center gap-2 px-3 sm:h-14 sm:px-4"
    >
      <div className="mr-auto min-w-0">{identityControl}</div>
      <HeaderButton overlay icon={PeopleIcon} label={networkLabel} onClick={onNetwork}>
        {pendingConnectionsCount > 0 && <HeaderDot />}
      </HeaderButton>
      <NotificationsButton overlay onClick={onNotifications}>
        {notificationBadge}
      </NotificationsButton>
      <span className={cx('rounded-full', overPicture)}>
        <MenuToggleButton
          compact
          open={menuOpen}
          onClick={onMenuToggle}
          buttonRef={menuButtonRef}
        />
      </span>
    </div>
  );
}
