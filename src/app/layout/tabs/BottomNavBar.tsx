import type { ReactNode } from 'react';
import { Link } from 'react-router';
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
  const column = ({ name, icon }: (typeof tabs)[number]) => {
    const isProfile = name === 'Profilo';
    const tab = (
      <Tab
        key={name}
        name={name}
        icon={icon}
        to={getTabPath(name)}
        active={name === activePage}
        compact={compact}
        onClick={onTabClick}
        avatar={isProfile && profileAvatar}
        hasNews={name === 'Messaggi' && hasUnreadMessages}
      />
    );
    return isProfile && renderProfileMenu ? renderProfileMenu(tab) : tab;
  };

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
        className={cx(
          'ql-tab-bar pointer-events-auto relative flex rounded-full border border-line shadow-pop transition-[width,height] duration-420 ease-bar',
          compact ? 'h-10 w-[min(100%,318px)]' : 'h-13 w-[min(100%,396px)]',
        )}
      >
        {activePage && <Pill column={tabColumnIndex(activePage)} compact={compact} />}
        {tabs.slice(0, createColumn).map(column)}
        <CreateButton
          isMenuOpen={isMenuOpen}
          setIsMenuOpen={setIsMenuOpen}
          isCompact={compact}
          options={createOptions}
        />
        {tabs.slice(createColumn).map(column)}
      </div>
    </nav>
  );
}

function tabColumnIndex(activePage: string): number {
  const index = tabs.findIndex(({ name }) => name === activePage);
  return index < createColumn ? index : index + 1;
}

/** Glides below the tab that is open. */
function Pill({ column, compact }: { column: number; compact: boolean }) {
  return (
    <span
      aria-hidden
      className={cx(
        'absolute inset-y-0 left-0 w-1/5 transition-[translate,padding] duration-340 ease-pill',
        compact ? 'px-[7px] py-1' : 'px-2 py-[5px]',
      )}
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
  compact: boolean;
  onClick: () => void;
  /** Stands in for the icon. */
  avatar: ReactNode;
  hasNews: boolean;
}

function Tab({ name, icon: Icon, to, active, compact, onClick, avatar, hasNews }: TabProps) {
  const resizes = 'transition-[width,height] duration-420 ease-bar';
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
      {avatar ? (
        <span
          className={cx(
            'overflow-hidden rounded-full outline-2',
            resizes,
            active ? 'outline-accent' : 'outline-transparent',
            compact ? 'size-6' : 'size-7',
          )}
        >
          {avatar}
        </span>
      ) : (
        <Icon aria-hidden className={cx(resizes, compact ? 'size-5' : 'size-[23px]')} />
      )}
      {hasNews && (
        <span
          aria-hidden
          className="absolute top-2 left-1/2 ml-1.5 size-2.5 rounded-full bg-danger-fill"
        />
      )}
    </Link>
  );
}
