import { editableSelector } from '#core/page/editable.ts';

const editable = `${editableSelector}, [role="textbox"]`;
/** Buttons and links are none of them: most of a feed is one or the other, and a pull is no press. */
const pullIgnoreSelector = `${editable}, [role="slider"], video, audio, iframe, frame, canvas, [data-pull-refresh-ignore]`;
const overlays =
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], dialog[open], [aria-modal="true"]';
const keyboardHeightPx = 120;

/** Whether a pull that begins at `target` would fight with something else the finger may mean. */
export function isPullBlocked(root: Element | null, target: EventTarget | null): boolean {
  if (!root || !(target instanceof Element) || !root.contains(target)) return true;
  return (
    root.scrollTop > 0 ||
    target.closest(pullIgnoreSelector) !== null ||
    document.activeElement?.matches(editable) === true ||
    String(document.getSelection() ?? '') !== '' ||
    isKeyboardOpen() ||
    [...document.querySelectorAll(overlays)].some(isVisibleOverlay) ||
    isInsideScrolled(target, root)
  );
}

function isKeyboardOpen(): boolean {
  const seen = window.visualViewport;
  return !!seen && window.innerHeight - seen.height - seen.offsetTop > keyboardHeightPx;
}

function isVisibleOverlay(overlay: Element): boolean {
  if (overlay.closest('[hidden], [aria-hidden="true"], [inert]')) return false;
  const { display, visibility } = getComputedStyle(overlay);
  return display !== 'none' && visibility !== 'hidden' && overlay.getClientRects().length > 0;
}

function isInsideScrolled(target: Element, root: Element): boolean {
  for (let at: Element = target; at !== root; at = at.parentElement!) {
    if (at.scrollTop > 0 && at.scrollHeight > at.clientHeight) return true;
    if (at.scrollWidth > at.clientWidth + 1 && /auto|scroll/.test(getComputedStyle(at).overflowX)) {
      return true;
    }
  }
  return false;
}
