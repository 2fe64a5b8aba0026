import { endWithMotion, isMotionWelcome } from '#core/page/motion.ts';
import { watchOnScreen } from '#core/page/onScreen.ts';
import { isSavedPageShown } from '#core/page/windowEvents.ts';
import { isPageFlying } from '../feed/drawQueue.controller.ts';

export interface RevealOptions {
  /** Which blocks below the root are revealed. */
  selector?: string;
  /** Each block waits until it comes into view. */
  viewport?: boolean;
  /** Reveals nothing, and leaves every block to be revealed later. */
  disabled?: boolean;
  /** How far a block rises, up to 16 px. */
  translateY?: number;
  /** Milliseconds, from 180 to 640. */
  duration?: number;
}

const REVEAL_SELECTOR = ':scope > :not([data-reveal-skip]), [data-reveal-structure]';
const control =
  'button, a, input, textarea, select, [role=button], [role=menuitem], [contenteditable], [data-interactive]';

/* A feed holds hundreds of cards, so all listen through the same few listeners while they wait. */

interface Touched {
  root: Element;
  onTouch(event: Event): void;
}
const busy = new Set<Touched>();
const touches = ['focusin', 'pointerdown', 'touchstart', 'keydown', 'click'];
const touchOptions = { capture: true, passive: true };

function onTouch(event: Event): void {
  for (const one of busy) if (one.root.contains(event.target as Node)) one.onTouch(event);
}

function setBusy(one: Touched, isBusy: boolean): void {
  const before = busy.size;
  if (isBusy) busy.add(one);
  else busy.delete(one);
  if (Boolean(before) === Boolean(busy.size)) return;
  for (const type of touches) {
    if (before) document.removeEventListener(type, onTouch, touchOptions);
    else document.addEventListener(type, onTouch, touchOptions);
  }
}

interface StaggeredReveal {
  /** Reveals what was not revealed yet, such as blocks that were added. */
  reveal(): void;
  dispose(): void;
}

/**
 * Fades the blocks of a page in, one after the other. Nothing is hidden before its turn, and any
 * touch, key or focus ends the play at once.
 */
export function createStaggeredReveal(
  root: Element,
  { selector = REVEAL_SELECTOR, viewport, disabled, ...options }: RevealOptions,
  revealed: WeakSet<Element>,
): StaggeredReveal {
  const rise = Math.min(16, Math.max(0, options.translateY ?? 0));
  const duration = Math.min(640, Math.max(180, options.duration || 360));
  const running = new Set<Animation>();
  /** Blocks out of sight, with what ends the wait for them. */
  const pending = new Map<Element, () => void>();
  const seen: Element[] = [];
  let stopAsking: (() => void) | null = null;

  function settle(): void {
    setBusy(self, running.size + pending.size > 0);
    if (running.size > 0) {
      stopAsking ??= endWithMotion(stop);
    } else {
      stopAsking?.();
      stopAsking = null;
    }
  }

  function stop(): void {
    for (const animation of running) animation.cancel();
    running.clear();
    settle();
  }

  function endAll(): void {
    for (const leave of pending.values()) leave();
    pending.clear();
    stop();
  }

  function play(blocks: Element[]): void {
    const stagger = Math.min(85, 480 / Math.max(1, blocks.length - 1));
    // A saved page shows them already; in a flight they would be gone before they could be seen.
    const isWelcome = isMotionWelcome() && !isSavedPageShown() && !isPageFlying();
    for (const [i, block] of blocks.entries()) {
      revealed.add(block);
      if (!isWelcome || !block.animate || block.contains(document.activeElement)) continue;
      const hidden = { opacity: 0, ...(rise && { transform: `translateY(${rise}px)` }) };
      const shown = { opacity: 1, ...(rise && { transform: 'none' }) };
      const animation = block.animate([hidden, shown], {
        duration,
        delay: i * stagger,
        easing: 'cubic-bezier(.22,.61,.36,1)',
        fill: 'backwards',
      });
      running.add(animation);
      animation.onfinish = () => {
        running.delete(animation);
        settle();
      };
    }
    settle();
  }

  /** Blocks that come into view in the same moment are played together. */
  function playSeen(): void {
    const blocks = seen.splice(0).filter((block) => pending.has(block));
    for (const block of blocks) {
      pending.get(block)!();
      pending.delete(block);
    }
    play(blocks);
  }

  function awaitSight(block: Element): void {
    // Such a page may be gone before the browser tells what is in sight: it would vanish and rise again.
    let wasShown = isSavedPageShown();
    const leave = watchOnScreen(
      block,
      ({ isIntersecting }) => {
        const isShown = wasShown && isIntersecting;
        wasShown = false;
        if (isShown) {
          revealed.add(block);
          leave();
          pending.delete(block);
          settle();
          return;
        }
        if (!isIntersecting || document.hidden || block.closest('[hidden], [inert]')) return;
        if (seen.push(block) === 1) queueMicrotask(playSeen);
      },
      { margin: '0px 0px -64px' },
    );
    pending.set(block, leave);
  }

  const self: Touched = {
    root,
    onTouch({ type, target }) {
      // A finger that scrolls is no wish to act.
      const scrolls = viewport && (type === 'pointerdown' || type === 'touchstart');
      if (scrolls && !(target as Element).closest(control)) return;
      for (const block of pending.keys()) revealed.add(block);
      endAll();
    },
  };

  return Object.freeze({
    reveal() {
      if (disabled) return;
      const blocks = [...root.querySelectorAll(selector)].filter(
        (block) => !revealed.has(block) && !pending.has(block),
      );
      if (blocks.length === 0) return;
      if (!viewport || !isMotionWelcome()) {
        play(blocks);
        return;
      }
      for (const block of blocks) awaitSight(block);
      settle();
    },
    dispose: endAll,
  });
}
