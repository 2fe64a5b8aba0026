/*
 * Wraps the profile tab and opens a list of saved accounts on a long press or a secondary click.
 * The press handlers sit on a box around the tab and swallow the click that ends a long press, so
 * the tab's own handler sees plain taps only. Switching and adding are left to the callbacks; what
 * is pending comes back through the props and locks the entries.
 */
import {
  type DragEvent,
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import { cx } from '#ui/cx.ts';
import { vibrate } from '#ui/haptics.ts';
import { AddIcon, BusyIcon, CheckIcon, PersonIcon } from '#ui/icons.ts';
import { Menu, MenuItem, MenuLabel, MenuSeparator } from '#ui/overlays/Menu.tsx';
import type { AccountActions, SavedAccount } from './savedAccounts.ts';

const accountSwitchLongPressMs = 520;
const accountSwitchSlopPx = 12;

interface SavedAccountsSwitcherProps extends Omit<AccountActions, 'accountId'> {
  /** The profile tab. A tap stays a tap; a long press or a secondary click opens the list. */
  children: ReactNode;
  currentAccountId: string;
  onBeforeOpen: () => void;
}

export default function SavedAccountsSwitcher({
  children,
  currentAccountId,
  onBeforeOpen,
  accounts = [],
  pendingAccountId = null,
  isAdding = false,
  onOpen,
  onSwitchAccount,
  onAddAccount,
}: SavedAccountsSwitcherProps) {
  const [open, setOpen] = useState(false);
  // The callbacks run before the list is shown. Despite its name, byTouch is also true for a
  // primary mouse button that is held down; only the contextmenu event gives false.
  const press = useLongPress((byTouch) => {
    onBeforeOpen();
    onOpen?.();
    setOpen(true);
    if (byTouch) vibrate('hold');
  });
  // A single switch or sign-in under way disables every account and the add entry, so that no
  // second one can start.
  const busy = isAdding || pendingAccountId !== null;

  return (
    <div className="relative flex h-full grow basis-0">
      {/* Beside the menu: React would take presses on its entries for presses on the tab. */}
      <div
        {...press}
        title="Tieni premuto per cambiare account"
        className="flex grow select-none [-webkit-touch-callout:none]"
      >
        {children}
      </div>
      <Menu
        modal={false}
        open={open}
        onOpenChange={setOpen}
        side="top"
        align="end"
        sideOffset={10}
        className="w-[min(86vw,19rem)]"
        label="Cambia account"
      >
        <MenuLabel icon={PersonIcon} text="Account salvati sul dispositivo">
          Cambia account
        </MenuLabel>
        <MenuSeparator />
        {accounts.map((account) => (
          <AccountRow
            key={account.accountId}
            account={account}
            isCurrent={account.accountId === currentAccountId}
            isPending={account.accountId === pendingAccountId}
            disabled={busy || !onSwitchAccount}
            onChoose={() => onSwitchAccount?.(account.accountId)}
          />
        ))}
        {accounts.length === 0 && (
          <p className="px-3 py-2 text-muted">Nessun account salvato disponibile.</p>
        )}
        <MenuSeparator />
        {!onAddAccount && (
          <p className="px-3 py-2 text-xs text-muted">
            Il cambio tra account salvati non è ancora disponibile in questa versione.
          </p>
        )}
        <MenuItem
          icon={isAdding ? BusyIcon : AddIcon}
          disabled={busy || !onAddAccount}
          onSelect={onAddAccount}
        >
          Aggiungi un altro account
        </MenuItem>
      </Menu>
    </div>
  );
}

interface AccountRowProps {
  account: SavedAccount;
  isCurrent: boolean;
  isPending: boolean;
  disabled: boolean;
  onChoose: () => void;
}

/**
 * The current account can never be chosen. A pending row shows the spinner even if it is the
 * current one, since that case is asked first. Without a name the email takes its place, and
 * without both a fixed label.
 */
function AccountRow({ account, isCurrent, isPending, disabled, onChoose }: AccountRowProps) {
  return (
    <MenuItem
      disabled={disabled || isCurrent}
      onSelect={(event) => {
        // Selecting an entry would close the menu, and the spinner of the pending account with it.
        event.preventDefault();
        onChoose();
      }}
    >
      <span
        className={cx(
          'flex size-8 shrink-0 items-center justify-center rounded-sm',
          isCurrent ? 'bg-sky-tint text-sky-ink' : 'bg-sunken text-muted',
        )}
      >
        <PersonIcon className="size-4.5" />
      </span>
      <span className="min-w-0 grow">
        <span className="block truncate font-semibold">
          {account.fullName || account.email || 'Account Quillorant'}
        </span>
        {account.email && (
          <span className="block truncate text-xs text-muted">{account.email}</span>
        )}
      </span>
      {isPending ? (
        <BusyIcon className="size-4.5 animate-spin" />
      ) : isCurrent ? (
        <CheckIcon className="size-4.5" />
      ) : (
        <span className="text-xs text-accent">Entra</span>
      )}
    </MenuItem>
  );
}

/** Handlers that tell a long press from a tap; the click that ends a long press does nothing. */
function useLongPress(onOpen: (byTouch: boolean) => void) {
  // Refs, since none of these values is drawn and a change must not cost a render in the middle of
  // a press.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const start = useRef({ x: 0, y: 0 });
  // True from the moment the list opens until the next click or press.
  const opened = useRef(false);
  const stop = () => clearTimeout(timer.current);
  // A tab that goes away during a press must not open a list afterwards.
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    onPointerDown({ pointerType, button, clientX, clientY }: PointerEvent) {
      stop();
      // A long press may end without a click, for example when the pointer is let go elsewhere.
      // Its mark would then swallow the next real tap.
      opened.current = false;
      // The other mouse buttons start no timer; the secondary one arrives through onContextMenu.
      if (pointerType === 'mouse' && button !== 0) return;
      start.current = { x: clientX, y: clientY };
      timer.current = setTimeout(() => {
        opened.current = true;
        onOpen(true);
      }, accountSwitchLongPressMs);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const { x, y } = start.current;
      // Measured from where the press began, not from the last move. 9 px across and 9 px down
      // make about 12.7, which is too far. The timer is not started again if the finger comes
      // back.
      if (Math.hypot(clientX - x, clientY - y) > accountSwitchSlopPx) stop();
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    onPointerLeave({ pointerType }: PointerEvent) {
      // A finger is judged by its distance alone; a mouse also gives up when it leaves the tab.
      if (pointerType === 'mouse') stop();
    },
    // In the capture phase, so that it comes before the tab's own handler. One call keeps the link
    // from being followed, the other keeps the click from reaching the tab.
    onClickCapture(event: MouseEvent) {
      if (!opened.current) return;
      opened.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      // Some touch browsers send this event for a long press as well. If it comes before the 520
      // ms are over, the timer must not open the list a second time.
      stop();
      opened.current = true;
      onOpen(false);
    },
    // A link or picture that starts to be dragged would cancel the pointer, and the long press
    // with it.
    onDragStart: (event: DragEvent) => event.preventDefault(),
  };
}
