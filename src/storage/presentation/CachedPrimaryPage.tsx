import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { HeaderBar } from '#ui/header/HeaderBar.tsx';
import { HeaderButton } from '#ui/header/HeaderButton.tsx';
import { MenuToggleButton } from '#ui/header/MenuToggleButton.tsx';
import { NotificationsButton } from '#ui/header/NotificationsButton.tsx';
import { BackIcon, PeopleIcon } from '#ui/icons.ts';

interface CachedPrimaryPageProps {
  /** Where the page's content begins, as in the live layout. */
  layout?: 'page' | 'profile' | 'messages';
  /** At the start of the header: who acts, or the way back. */
  identityControl?: ReactNode;
  /** The owner looks at their page as visitors do. */
  isPreview?: boolean;
  /** The page draws the header's controls itself. */
  hasOwnHeader?: boolean;
  className?: string;
  children: ReactNode;
}

const ignore = () => {};

/** The signed-in frame around a saved page. Nothing in it can be pressed or reads anything. */
export function CachedPrimaryPage(props: CachedPrimaryPageProps) {
  const { layout = 'page', isPreview, hasOwnHeader, className = 'bg-page', children } = props;
  const isMessages = layout === 'messages';
  const isProfile = layout === 'profile';
  return (
    <div
      inert
      data-cached-primary-page
      role="group"
      aria-label="Contenuti salvati sul dispositivo"
      data-messages-shell={isMessages || undefined}
      className={cx('ql-frame', className)}
    >
      {!hasOwnHeader && (
        <HeaderBar
          overlay={isProfile}
          pageTitle={isPreview ? 'Anteprima profilo' : null}
          identityControl={
            isPreview ? (
              <HeaderButton icon={BackIcon} label="Torna al tuo profilo" />
            ) : (
              props.identityControl
            )
          }
        >
          <HeaderButton icon={PeopleIcon} label="Network" />
          <NotificationsButton />
          <MenuToggleButton open={false} onClick={ignore} />
        </HeaderBar>
      )}
      <div
        className={cx(
          'min-h-0 grow',
          isMessages ? 'overflow-hidden' : 'overflow-y-auto',
          !isProfile && 'pt-[calc(var(--quillorant-safe-top)+var(--app-header-height))]',
          'pb-(--ql-page-foot)',
        )}
      >
        <div
          aria-busy
          className={cx('mx-auto w-full max-w-(--app-column)', isMessages && 'h-full')}
        >
          {children}
        </div>
      </div>
    </div>
  );
}
