/*
 * Supplies the bell button and the dot that marks unread signals; the caller places the dot as the
 * button's child.
 */
import type { ReactNode } from 'react';
import { NotificationsIcon } from '../icons.ts';
import { HeaderButton, HeaderDot } from './HeaderButton.tsx';

interface NotificationsButtonProps {
  overlay?: boolean;
  onClick?: () => void;
  disabled?: boolean;
  children?: ReactNode;
}

/**
 * The props type has neither `icon` nor `label`, so the spread does not replace them.
 */
export function NotificationsButton(props: NotificationsButtonProps) {
  return <HeaderButton icon={NotificationsIcon} label="Notifiche" {...props} />;
}

export interface InboxItem {
  type: string;
  is_read?: boolean;
}

/** Messages have a place of their own, so they never light the bell. */
export function UnreadSignalsDot({ items }: { items: readonly InboxItem[] | null }) {
  // A missing `is_read` counts as unread, and null items give no dot.
  const unread = items?.some(({ is_read, type }) => !is_read && type !== 'new_message');
  return unread ? <HeaderDot label="Segnali da leggere" /> : null;
}
