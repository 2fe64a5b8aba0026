/*
 * Joins the header's look with the two reasons for hiding it: scrolling down in the main element,
 * and a `modal-open` class on the body. Either one is enough, and the bar returns when neither
 * holds. Navigation and the menu are left to the caller through callbacks.
 */
import { counted } from '#core/display/format.ts';
import { type ReactNode, type Ref, type RefObject, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import { PeopleIcon } from '../icons.ts';
import { HeaderBar } from './HeaderBar.tsx';
import { HeaderButton, HeaderDot } from './HeaderButton.tsx';
import { MenuToggleButton } from './MenuToggleButton.tsx';
import { useHideOnScroll } from './useHideOnScroll.ts';

interface TopHeaderBarProps {
  mainRef: RefObject<HTMLElement | null>;
  isMenuOpen: boolean;
  onMenuToggle: () => void;
  onNavigate: (path: string) => void;
  identityControl?: ReactNode;
  notificationControl?: ReactNode;
  pendingConnectionsCount?: number;
  networkPath?: string;
  menuButtonRef?: Ref<HTMLButtonElement> | null;
  /** For pages without a title of their own. All of ours have one. */
  pageTitle?: string | null;
  /** The page's content runs under the bar. */
  overlay?: boolean;
}

/**
 * At 0 the label is plain `Network`; above 0 it carries the count, with the singular or plural
 * wording left to `counted`.
 */
export function networkLabel(pendingConnectionsCount: number): string {
  return pendingConnectionsCount > 0
    ? `Collegamenti: ${counted(pendingConnectionsCount, 'richiesta ricevuta', 'richieste ricevute')}`
    : 'Network';
}

/**
 * Stands outside the component so that its identity stays the same; a new function at each render
 * would make React subscribe again each time.
 */
function watchBodyClass(changed: () => void) {
  const observer = new MutationObserver(changed);
  observer.observe(document.body, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

/** The strip at the top of signed-in pages. It makes way while somebody reads on. */
export function TopHeaderBar({
  mainRef,
  isMenuOpen,
  onMenuToggle,
  onNavigate,
  identityControl = null,
  notificationControl = null,
  pendingConnectionsCount = 0,
  networkPath = '/Network',
  menuButtonRef = null,
  pageTitle = null,
  overlay = false,
}: TopHeaderBarProps) {
  const scrolledAway = useHideOnScroll(mainRef, useLocation().pathname, isMenuOpen);
  // The snapshot is a boolean, so other changes to the body's class do not draw the header again.
  const behindModal = useSyncExternalStore(watchBodyClass, () =>
    document.body.classList.contains('modal-open'),
  );
  // The explicit `title` replaces the tooltip that `HeaderButton` takes from its label, while the
  // accessible name keeps the count. That is why the dot needs no label.
  return (
    <HeaderBar
      identityControl={identityControl}
      pageTitle={pageTitle}
      overlay={overlay}
      hidden={scrolledAway || behindModal}
    >
      <HeaderButton
        icon={PeopleIcon}
        label={networkLabel(pendingConnectionsCount)}
        title="Collegamenti"
        onClick={() => onNavigate(networkPath)}
      >
        {pendingConnectionsCount > 0 && <HeaderDot />}
      </HeaderButton>
      {notificationControl}
      <MenuToggleButton open={isMenuOpen} onClick={onMenuToggle} buttonRef={menuButtonRef} />
    </HeaderBar>
  );
}
