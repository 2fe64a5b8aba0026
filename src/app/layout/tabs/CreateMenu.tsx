/*
 * Lists what can be created and opens the page of the chosen entry. The options decide, through
 * createEntriesFor, which entries there are; each becomes a row with its icon, tone and label.
 */
import { useNavigate } from 'react-router';
import { cx } from '#ui/cx.ts';
import { AddIcon, type Icon, NextIcon } from '#ui/icons.ts';
import { Menu, MenuItem, MenuLabel, MenuSeparator } from '#ui/overlays/Menu.tsx';
import type { OverlayProps } from '#ui/overlays/overlay.ts';
import { type Tone, tinted } from '#ui/tones.ts';
import { createEntriesFor } from './createEntries.ts';
import type { CreateOptions } from './tabs.ts';

interface CreateMenuProps extends Required<OverlayProps> {
  options: CreateOptions;
}

/** Opens above the box around it. */
export default function CreateMenu({ open, onClose, options }: CreateMenuProps) {
  // An entry's page serves both as the row's key and as its path after the slash, so it has to be
  // unique and match a route.
  const navigate = useNavigate();
  // Whatever change the menu reports is taken as a close; opening is left to the caller's open
  // prop.
  return (
    <Menu
      label="Crea contenuto"
      open={open}
      onOpenChange={onClose}
      side="top"
      align="center"
      sideOffset={10}
      className="w-[min(86vw,19rem)]"
    >
      <MenuLabel icon={AddIcon}>Crea nuovo</MenuLabel>
      <MenuSeparator />
      {createEntriesFor(options).map(({ page, ...entry }) => (
        <CreateMenuItem key={page} {...entry} onSelect={() => void navigate(`/${page}`)} />
      ))}
    </Menu>
  );
}

interface CreateMenuItemProps {
  label: string;
  icon: Icon;
  tone: Tone;
  onSelect: () => void;
}

/**
 * The tone picks the tint behind the icon and has to be a key of tinted.
 */
function CreateMenuItem({ label, icon: Icon, tone, onSelect }: CreateMenuItemProps) {
  return (
    <MenuItem onSelect={onSelect} className="group">
      <span className={cx('flex size-8 items-center justify-center rounded-sm', tinted[tone])}>
        <Icon className="size-4.5" />
      </span>
      <span className="grow font-semibold">{label}</span>
      <NextIcon className="size-4 text-muted transition-transform group-data-highlighted:translate-x-0.5" />
    </MenuItem>
  );
}
