import { canTakeFocus, isFocusLost, moveFocusTo } from '#core/page/focus.ts';

/** Back to the menu's button, or to the dock's toggle when the dock has closed over it. */
export function focusCardActions(card: HTMLElement): void {
  const controls = card.querySelectorAll<HTMLElement>(
    '.ql-post-dock-toggle, button[aria-haspopup=menu]',
  );
  [...controls].findLast(canTakeFocus)?.focus();
}

/** Before a card goes: the focus passes to the next post, or to the one before the last. */
export function passFocusOn(card: HTMLElement): void {
  const { activeElement } = document;
  const isHere = card.contains(activeElement) || activeElement?.closest('[role=menu]');
  if (!isHere && !isFocusLost()) return;
  const posts = [...document.querySelectorAll<HTMLElement>('article.ql-post-card')].filter(
    canTakeFocus,
  );
  const index = posts.findIndex((post) => card.contains(post));
  if (index < 0) return;
  const next = posts[index + 1] ?? posts[index - 1] ?? card.closest('main');
  if (next) moveFocusTo(next);
}
