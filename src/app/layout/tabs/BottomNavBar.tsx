/*
 * Draws the tabs in a row with the create button between them, and a pill behind the open one. The
 * scroll hook watches the main element and tells whether the bar is compact, which reaches the
 * styles through data-compact and the scrim's opacity. Pill and tabs share one way to count
 * columns, in which the create button takes a place of its own.
 */
import type { CSSProperties, ReactNode } from 'react';
import { Link } from '#ui/commands/Link.tsx';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { CreateButton } from './CreateButton.tsx';
import { followScroll } from './scrollIntent.ts';
import { type TabBarProps, type TabName, tabs } from './tabs.ts';
import { useScrollIntentCompact } from './useScrollIntentCompact.ts';

/** The create button stands in the middle, between the second tab and the third. */
const createColumn = 2;

/** The tab bar that the page draws itself. */
export function BottomNavBar(props: TabBarProps) {
  // The hook sits in Bar and not here, so on a full-screen page nothing follows the scroll, and
  // its state starts anew when the bar returns.
  return props.isFullScreenPage ? null : <Bar {...props} />;
}

function Bar({
  mainRef,
  navigationKey,
  activePage,
  getTabPath,
  onTabClick,
  isMenuOpen,
  setIsMenuOpen,
  createOptions,
  profileAvatar,
  hasUnreadMessages = false,
  renderProfileMenu,
}: TabBarProps) {
  const { compact, resetScrollIntent } = useScrollIntentCompact({
    mainRef,
    navigationKey,
    enabled: true,
    watch: followScroll,
  });
  // Makes the element for one tab; the row calls it for the tabs before the create button and
  // again for those after it.
  const column = ({ name, icon }: (typeof tabs)[number]) => {
    const isProfile = name === 'Profilo';
    const tab = (
      <Tab
        key={name}
        name={name}
        icon={icon}
        to={getTabPath(name)}
        active={name === activePage}
        onClick={onTabClick}
        avatar={isProfile && profileAvatar}
        hasNews={name === 'Messaggi' && hasUnreadMessages}
      />
    );
    // The menu wraps the finished tab, so the tab itself knows nothing of it.
    return isProfile && renderProfileMenu ? renderProfileMenu(tab) : tab;
  };

  // The nav spans the width of the screen but lets touches through to the page; only the row takes
  // them. Its capture handlers still run for whatever is pressed inside, and before the tab's own
  // handler.
  return (
    <nav
      aria-label="Navigazione principale"
      onPointerDownCapture={resetScrollIntent}
      onClickCapture={resetScrollIntent}
      className="mobile-bottom-nav pointer-events-none fixed inset-x-0 bottom-0 z-bar flex justify-center px-5 pb-[max(var(--quillorant-safe-bottom),4px)]"
    >
      <div
        data-nav-scrim
        className={cx(
          'absolute inset-x-0 bottom-0 h-24 bg-linear-to-t from-page to-transparent transition-opacity duration-220',
          compact ? 'opacity-78' : 'opacity-90',
        )}
      />
      <div
        data-compact={compact}
        className="ql-tab-row pointer-events-auto relative flex h-13 w-[min(100%,396px)]"
      >
        <div className="ql-tab-bar absolute inset-0 rounded-full border border-line shadow-pop">
          {activePage && <Pill column={tabColumnIndex(activePage)} />}
        </div>
        {tabs.slice(0, createColumn).map(column)}
        <CreateButton
          isMenuOpen={isMenuOpen}
          setIsMenuOpen={setIsMenuOpen}
          options={createOptions}
        />
        {tabs.slice(createColumn).map(column)}
      </div>
    </nav>
  );
}

/**
 * Tabs from the third on move one column right to leave room for the create button: indexes 0 and
 * 1 stay, 2 becomes 3.
 */
function tabColumnIndex(activePage: string): number {
  const index = tabs.findIndex(({ name }) => name === activePage);
  return index < createColumn ? index : index + 1;
}

/** Glides below the tab that is open. */
function Pill({ column }: { column: number }) {
  // A percentage in translate refers to the pill's own width, which is a fifth of the row. Column
  // 3 therefore gives 300%, three columns to the right. If the create button's place or the number
  // of columns changes, w-1/5 has to change with it.
  return (
    <span
      aria-hidden
      className="absolute inset-y-0 left-0 w-1/5 px-2 py-[5px] transition-[translate] duration-340 ease-pill"
      style={{ translate: `${column * 100}%` }}
    >
      <span className="block size-full rounded-full bg-sky-tint" />
    </span>
  );
}

interface TabProps {
  name: TabName;
  icon: Icon;
  to: string;
  active: boolean;
  onClick: () => void;
  /** Stands in for the icon. */
  avatar: ReactNode;
  hasNews: boolean;
}

function Tab({ name, icon: Icon, to, active, onClick, avatar, hasNews }: TabProps) {
  // The name is there for screen readers only; what is seen is the avatar or the icon. The style
  // variable tells how many columns the tab is from the create button: -2 and -1 on the left, from
  // 1 on the right.
  return (
    <Link
      to={to}
      aria-current={active ? 'page' : undefined}
      onClick={onClick}
      className={cx(
        'ql-press relative flex h-full grow basis-0 items-center justify-center rounded-full',
        active ? 'text-accent' : 'text-muted',
      )}
    >
      <span className="sr-only">{name}</span>
      <span
        className="ql-tab-face relative"
        style={{ '--from-middle': tabColumnIndex(name) - createColumn } as CSSProperties}
      >
        {avatar ? (
          <span
            className={cx(
              'block size-7 overflow-hidden rounded-full outline-2',
              active ? 'outline-accent' : 'outline-transparent',
            )}
          >
            {avatar}
          </span>
        ) : (
          <Icon aria-hidden className="size-[23px]" />
        )}
        {hasNews && (
          <span
            aria-hidden
            className="absolute -top-1 left-1/2 ml-1.5 size-2.5 rounded-full bg-danger-fill"
          />
        )}
      </span>
    </Link>
  );
}
