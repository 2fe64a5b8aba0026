import { useNavigate } from 'react-router';
import { cx } from '#ui/cx.ts';
import { AddIcon, type Icon, NextIcon } from '#ui/icons.ts';
import { Menu, MenuItem, MenuLabel, MenuSeparator } from '#ui/Menu.tsx';
import { type Tone, tinted } from '#ui/tones.ts';
import { type CreateOptions, createEntriesFor } from './tabs.ts';

interface CreateMenuProps extends CreateOptions {
  isMenuOpen: boolean;
  setIsMenuOpen: (open: boolean) => void;
  isCompact: boolean;
}

export function CreateMenu({ isMenuOpen, setIsMenuOpen, isCompact, ...options }: CreateMenuProps) {
  const navigate = useNavigate();
  const trigger = (
    <button
      type="button"
      aria-label="Crea contenuto"
      className="ql-press relative flex h-full grow basis-0 items-center justify-center rounded-full"
    >
      <span
        className={cx(
          'flex items-center justify-center rounded-full bg-accent text-on-accent transition-[width,height] duration-420 ease-bar',
          isCompact ? 'h-[34px] w-[50px]' : 'h-11 w-[60px]',
        )}
      >
        <AddIcon
          className={cx(
            'transition duration-300 ease-out',
            isCompact ? 'size-5' : 'size-6',
            isMenuOpen && 'scale-125 rotate-45',
          )}
        />
      </span>
    </button>
  );
  return (
    <Menu
      trigger={trigger}
      open={isMenuOpen}
      onOpenChange={setIsMenuOpen}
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
