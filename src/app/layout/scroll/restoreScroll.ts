import { createFrameTask } from '#core/page/frameTask.ts';

interface ScrollCheckpoint {
  scrollTop: number;
  saveScroll(position: number): unknown;
}

interface RestoreScroll {
  node: HTMLElement | null;
  checkpoint: ScrollCheckpoint;
  /** What a page marks once its content, or its final error, is on screen. */
  readySelector?: string;
}

const readyAttributes = ['data-owner-profile-ready', 'data-ui-navigation-ready'];

/**
 * Brings a page back to where it was left, however slowly its content grows, and from then on
 * remembers where it is. The returned function stops both.
 */
export function restoreScrollWhenReady({
  node,
  checkpoint,
  readySelector = '[data-owner-profile-ready="true"]',
}: RestoreScroll): () => void {
  if (!node) return () => {};
  const target = checkpoint.scrollTop;
  const listening = new AbortController();
  const { signal } = listening;
  let restoring = true;

  const isShown = (mark: Element) => {
    const hidden = mark.closest('[hidden], [aria-hidden="true"]');
    // A menu that is still closing hides the whole page, which is ready all the same.
    return mark.matches(readySelector) && node.contains(mark) && !node.contains(hidden);
  };
  let found: Element | undefined;
  const isReady = () => {
    // Asked in every frame of a scroll, which leaves no time to search a long page.
    if (!found || !isShown(found)) found = [...node.querySelectorAll(readySelector)].find(isShown);
    return found !== undefined;
  };
  const finish = () => {
    restoring = false;
    stopFollowing();
    checkpoint.saveScroll(node.scrollTop);
  };
  const reachable = () => Math.max(0, node.scrollHeight - node.clientHeight);
  const apply = () => {
    if (!isReady()) return;
    if (target === 0) {
      // Nothing to look for. To ask where the page is would lay it out while it is still being built.
      restoring = false;
      stopFollowing();
      return;
    }
    node.scrollTop = Math.min(target, reachable());
    if (reachable() >= target) finish();
  };
  // What still arrives above would take a page that is read anew further down than it was left.
  if (target > 0 && (!isReady() || reachable() < target)) node.style.overflowAnchor = 'none';
  const anchor = () => {
    node.style.overflowAnchor = '';
  };

  const frame = createFrameTask(apply);
  const resizes =
    typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(frame.schedule);
  for (const sized of [node, node.firstElementChild]) if (sized) resizes?.observe(sized);
  const changes = new MutationObserver(apply);
  changes.observe(node, {
    subtree: true,
    childList: true,
    attributes: true,
    attributeFilter: [...readyAttributes, 'hidden', 'aria-hidden'],
  });
  const stopFollowing = () => {
    resizes?.disconnect();
    changes.disconnect();
    frame.cancel();
  };
  // Whoever touches the page wants it where it is now.
  for (const input of ['pointerdown', 'touchstart', 'wheel', 'keydown']) {
    const listener = () => {
      anchor();
      if (restoring && isReady()) finish();
    };
    node.addEventListener(input, listener, { signal, passive: true });
  }
  const remember = () => {
    if (!restoring && isReady()) checkpoint.saveScroll(node.scrollTop);
  };
  node.addEventListener('scroll', remember, { signal, passive: true });
  frame.schedule();

  return () => {
    listening.abort();
    stopFollowing();
    anchor();
  };
}
