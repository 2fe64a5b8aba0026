import { Suspense } from 'react';
import { cx } from '#ui/cx.ts';
import { AddIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { CreateOptions } from './tabs.ts';

const CreateMenu = lazyOverlay(() => import('./CreateMenu.tsx'));

interface CreateButtonProps {
  isMenuOpen: boolean;
  setIsMenuOpen: (open: boolean) => void;
  isCompact: boolean;
  options: CreateOptions;
}

export function CreateButton(props: CreateButtonProps) {
  const { isMenuOpen, setIsMenuOpen, isCompact, options } = props;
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
      <Suspense>
        <CreateMenu open={isMenuOpen} onClose={() => setIsMenuOpen(false)} options={options} />
      </Suspense>
    </div>
  );
}
