/*
 * Adapts the layout's props to the drawer: it computes the sections from the user, contexts, links
 * and owner's path, and passes the rest through.
 */
import type { AccountRecord } from '#core/identity/auth.ts';
import type { NavigationLink } from '#core/routing/adminLinks.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import { drawerMenuSections } from './menus.ts';
import { SideMenuDrawer } from './SideMenuDrawer.tsx';

interface SideMenuProps extends Required<OverlayProps> {
  user: AccountRecord;
  contexts: UserContextValue;
  links: readonly NavigationLink[];
  ownerPath: string;
  identityLabel: string;
  onLogout: () => unknown;
  busy: boolean;
  onCloseFocus: () => void;
}

/** The menu of the signed-in layout. */
export default function SideMenu(props: SideMenuProps) {
  // What is not named here, such as open, busy and onCloseFocus, reaches the drawer unchanged.
  const { user, contexts, links, ownerPath, onClose, ...drawer } = props;
  // onClose can serve as setOpen because the drawer has no trigger of its own: it only ever asks
  // to be closed.
  return (
    <SideMenuDrawer
      {...drawer}
      setOpen={onClose}
      sections={drawerMenuSections({ user, contexts, links, ownerPath })}
      account={user}
    />
  );
}
