import type { RequestGateView } from '#core/identity/auth.ts';
import { isPageSeen } from '#core/page/windowEvents.ts';

interface TabBarCover {
  /** The session itself is covered: not even the portrait may be kept. */
  hard: boolean;
  /** Something lies over the page; the shell's bar would stand on top of it. */
  covered: boolean;
  enabled: boolean;
  dark: boolean;
}

const overlays = [
  '[data-native-startup-intro]',
  '[role="dialog"]:not([data-state="closed"], [hidden])',
  '[role="alertdialog"]:not([data-state="closed"], [hidden])',
  '[data-radix-popper-content-wrapper]',
].join(', ');

/** What the page says about whether the shell's bar may be seen and used. */
export function readTabBarCover(gate: RequestGateView | null): TabBarCover {
  const { body, documentElement: root } = document;
  const hard = gate?.isBlocked() === true || body.hasAttribute('data-native-session-obscured');
  const covered =
    hard ||
    body.style.pointerEvents === 'none' ||
    root.getAttribute('data-native-keyboard-open') === 'true' ||
    body.querySelector(overlays) !== null;
  return {
    hard,
    covered,
    enabled: !covered && gate?.isHibernating() !== true && isPageSeen(),
    dark: root.classList.contains('dark'),
  };
}

/**
 * Calls `publish` whenever something may have changed what `readTabBarCover` or the portrait say:
 * at once for the document's visibility and the gate, once per frame for changes of the page.
 */
export function watchTabBarCover(
  avatarSource: Element,
  gate: RequestGateView | null,
  { publish, schedule }: { publish: () => void; schedule: () => void },
): () => void {
  const { body, documentElement: root } = document;
  const children = new MutationObserver(schedule);
  children.observe(body, { childList: true, subtree: true });
  // Apart from the children: one observer holds one set of options for the body.
  const attributes = new MutationObserver(schedule);
  attributes.observe(body, {
    attributeFilter: ['style', 'data-native-session-obscured', 'data-native-session-paused'],
  });
  attributes.observe(root, { attributeFilter: ['class', 'data-native-keyboard-open'] });
  attributes.observe(avatarSource, {
    subtree: true,
    attributeFilter: ['src', 'data-identity-media-ready', 'data-presentation-media-error'],
  });
  document.addEventListener('visibilitychange', publish);
  const leaveGate = gate?.subscribe(publish);
  return () => {
    children.disconnect();
    attributes.disconnect();
    document.removeEventListener('visibilitychange', publish);
    leaveGate?.();
  };
}
