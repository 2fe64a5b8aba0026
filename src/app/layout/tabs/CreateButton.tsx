/*
 * Draws the button that toggles the create menu, and the menu beside it. The open state belongs to
 * the parent: both the button and the menu only ask for a change through setIsMenuOpen.
 */
import { Suspense } from 'react';
import { cx } from '#ui/cx.ts';
import { AddIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { CreateOptions } from './tabs.ts';

/**
 * Loaded as a chunk of its own, which is why the menu is a default export.
 */
const CreateMenu = lazyOverlay(() => import('./CreateMenu.tsx'));

interface CreateButtonProps {
  isMenuOpen: boolean;
  setIsMenuOpen: (open: boolean) => void;
  options: CreateOptions;
}

export function CreateButton(props: CreateButtonProps) {
  const { isMenuOpen, setIsMenuOpen, options } = props;
  // Suspense encloses the menu alone, so the button stays usable while the menu's code is still
  // loading.
  return (
    <div className="relative flex h-full grow basis-0">
      <button
        type="button"
        aria-label="Crea contenuto"
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        className="ql-press flex grow items-center justify-center rounded-full"
        onClick={() => setIsMenuOpen(!isMenuOpen)}
      >
        <span className="ql-tab-face flex h-11 w-[60px] items-center justify-center rounded-full bg-accent text-on-accent">
          <AddIcon
            className={cx(
              'size-6 transition duration-300 ease-out',
              isMenuOpen && 'scale-125 rotate-45',
            )}
          />
        </span>
      </button>
      <Suspense>
        <CreateMenu open={isMenuOpen} onClose={() => setIsMenuOpen(false)} options={options} />
      </Suspense>
    </div>
  );
}
