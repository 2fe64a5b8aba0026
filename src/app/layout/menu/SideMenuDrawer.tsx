/*
 * Shows the menu as a modal dialog over the whole window and carries out the chosen entry.
 * SideMenuDrawer handles opening, closing and focus, while DrawerContent works out whose identity
 * to show and which sections to list. Values passed as props win over those from the user and auth
 * contexts, so the drawer also works with just open and setOpen. Choosing an entry closes the
 * drawer first and then logs out or navigates.
 */
import { Dialog } from 'radix-ui';
import { useNavigate } from 'react-router';
import { type AccountRecord, useAuth } from '#core/identity/auth.ts';
import { toActiveIdentity } from '#core/identity/identity.ts';
import { pagePath } from '#core/routing/paths.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { useLayer } from '#ui/overlays/layers.ts';
import { keepOpenForToasts } from '#ui/overlays/overlay.ts';
import { MenuToggleButton } from '#ui/header/MenuToggleButton.tsx';
import { MenuAccordion } from './MenuAccordion.tsx';
import { type MenuItem, type MenuSection, menuSections } from './menus.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { ThemeSwitchFooter } from '#ui/forms/ThemeSwitchFooter.tsx';

interface SideMenuDrawerProps {
  open: boolean;
  setOpen: (open: boolean) => void;
  /** Without sections the drawer shows the whole menu of the active context. */
  sections?: readonly MenuSection[] | null;
  /**
   * Null or an empty string makes the drawer derive the name from the active context.
   */
  identityLabel?: string | null;
  /**
   * Without it, a logout entry calls the logout of the auth context.
   */
  onLogout?: (() => unknown) | null;
  busy?: boolean;
  account?: AccountRecord | null;
  /** Takes the focus over when the drawer closes. */
  onCloseFocus?: (() => void) | null;
}

/** The whole-window menu behind the header's three bars. */
export function SideMenuDrawer({
  open,
  setOpen,
  onCloseFocus = null,
  ...menu
}: SideMenuDrawerProps) {
  useLayer(open, () => setOpen(false));
  // Radix names a dialog after its title through aria-labelledby, which outranks aria-label.
  // Clearing it keeps the name 'Menu principale' in both contexts, while the visible title changes
  // between company and personal space.
  return (
    <Dialog.Root open={open} onOpenChange={setOpen}>
      <Dialog.Portal>
        <Dialog.Overlay className="ql-scrim fixed inset-0 z-overlay backdrop-blur-scrim" />
        <Dialog.Content
          asChild
          aria-modal
          aria-label="Menu principale"
          aria-labelledby={undefined}
          onInteractOutside={keepOpenForToasts}
          onCloseAutoFocus={(event) => {
            // Without a handler Radix places the focus itself. With one, its default has to be
            // prevented first, or it would move the focus again after onCloseFocus.
            if (!onCloseFocus) return;
            event.preventDefault();
            onCloseFocus();
          }}
        >
          <aside className="ql-drawer fixed inset-0 z-overlay flex h-dvh flex-col overflow-y-auto bg-hub">
            <Dialog.Description id="app-menu-description" className="sr-only">
              Navigazione e impostazioni del profilo attivo.
            </Dialog.Description>
            <DrawerContent {...menu} close={() => setOpen(false)} />
          </aside>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

interface DrawerContentProps
  extends Omit<SideMenuDrawerProps, 'open' | 'setOpen' | 'onCloseFocus'> {
  close: () => void;
}

function DrawerContent({
  close,
  sections = null,
  identityLabel = null,
  onLogout = null,
  busy = false,
  account = null,
}: DrawerContentProps) {
  const { user, workerProfile, companies, activeContext } = useUserContext();
  const { logout } = useAuth();
  const navigate = useNavigate();
  const person = account ?? user;
  // May be absent; the portrait and the pill are then left out and the texts are those of a
  // worker.
  const identity = toActiveIdentity(activeContext);
  const asCompany = identity?.context_type === 'company';
  // Uses ||, so empty names are skipped as well as missing ones, and the label is never empty.
  const label =
    identityLabel ||
    activeContext.displayName ||
    workerProfile?.full_name ||
    workerProfile?.alias ||
    (person?.full_name as string | null) ||
    'Profilo';
  // Only a missing list is replaced; an empty one is kept and shows no entries. Acting as a
  // company passes that company's id; acting as a worker passes the first company's, so with
  // company-1 and company-2 it is company-1, and with none it is null.
  const shown =
    sections ??
    menuSections({
      user: person,
      hasCompany: companies.length > 0,
      companyId: (asCompany ? identity.context_id : companies[0]?.id) ?? null,
      activeContext,
    });

  // An action outranks any path, and whatever its value it logs out. Otherwise path is used as it
  // stands: + binds tighter than ??, so params are appended only to an address derived from page.
  // An item with neither action nor path must therefore have a page.
  const choose = (item: MenuItem) => {
    close();
    if (item.action) (onLogout ?? logout)();
    else void navigate(item.path ?? pagePath(item.page!) + (item.params ?? ''));
  };

  // The identity card needs a person, from the account prop or the context; the menu and the theme
  // switch are shown without one.
  return (
    <>
      <header className="mx-auto w-full max-w-lg px-4 pt-[calc(var(--quillorant-safe-top)+10px)] pb-3">
        <div className="flex items-center">
          <div className="min-w-0 grow">
            <p className="text-xs font-semibold text-accent">Quillorant</p>
            <Dialog.Title className="text-xl font-bold">
              {asCompany ? 'Spazio azienda' : 'Spazio personale'}
            </Dialog.Title>
          </div>
          <MenuToggleButton open onClick={close} />
        </div>
        {person && (
          <div className="mt-3 flex items-center gap-3 rounded-lg border border-line bg-surface px-4 py-3">
            {identity && (
              <AvatarImage
                identity={identity}
                src={identity.photo}
                name={label}
                type={identity.type}
                size={44}
                label=""
              />
            )}
            <div className="min-w-0 grow">
              <p className="text-xs text-muted">Identità attiva</p>
              <p className="truncate text-base font-semibold">{label}</p>
            </div>
            {identity && <StatusPill tone="sky">{asCompany ? 'Azienda' : 'Lavoratore'}</StatusPill>}
          </div>
        )}
      </header>
      {/* On a phone held sideways the whole menu scrolls: header and footer would leave this no room. */}
      <div className="grow overscroll-contain [@media(height>=30rem)]:min-h-0 [@media(height>=30rem)]:overflow-y-auto">
        <MenuAccordion sections={shown} busy={busy} onChoose={choose} />
      </div>
      <footer className="border-t border-line bg-hub">
        <div className="mx-auto w-full max-w-lg px-4 pt-3 pb-[calc(var(--quillorant-safe-bottom)+12px)]">
          <ThemeSwitchFooter />
        </div>
      </footer>
    </>
  );
}
