/*
 * The button with the three dots and the menu that it opens. The parent owns the open state:
 * pointer, keyboard and the menu itself only ask for a change through onOpenChange. The remaining
 * props pass untouched to the lazily loaded menu.
 */
import { Suspense } from 'react';
import { MoreIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { PostMenuEntries } from './PostMenu.tsx';

const PostMenu = lazyOverlay(() => import('./PostMenu.tsx'));

/**
 * The import of PostMenuEntries is for types only, so it does not pull the menu's code in with the
 * button.
 */
interface PostCardMenuProps extends PostMenuEntries {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/**
 * Closing is free, but opening needs isCurrent(): with open true a click asks for false without
 * checking, and with open false on a card no longer current it asks for nothing.
 */
export function PostCardMenu({ open, onOpenChange, ...entries }: PostCardMenuProps) {
  return (
    <span className="relative">
      <IconButton
        icon={MoreIcon}
        label="Azioni post"
        aria-haspopup="menu"
        aria-expanded={open}
        className="ql-post-tool"
        // The open menu would close at this, and the click after it would open it again.
        onPointerDown={(event) => event.stopPropagation()}
        onKeyDown={(event) => {
          // Arrow down only opens, so pressing it again never closes the menu. preventDefault
          // keeps the page from scrolling on the same key.
          if (event.key !== 'ArrowDown') return;
          event.preventDefault();
          if (entries.card.isCurrent()) onOpenChange(true);
        }}
        onClick={() => (open || entries.card.isCurrent()) && onOpenChange(!open)}
      />
      <Suspense>
        <PostMenu open={open} onClose={() => onOpenChange(false)} {...entries} />
      </Suspense>
    </span>
  );
}
