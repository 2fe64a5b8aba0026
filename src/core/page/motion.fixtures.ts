/*
 * Replaces `matchMedia` and `Element.prototype.animate`, so that a started animation is only
 * recorded in `running` until its `cancel` removes it.
 */
import { vi } from 'vitest';

/** Takes the place of the browser's animations: they run until a test finishes them. */
export function fakeMotion({ reduced = false } = {}) {
  const media = Object.assign(new EventTarget(), { matches: reduced });
  vi.stubGlobal('matchMedia', () => media);
  const running: { element: Element; frames: Keyframe[]; timing: KeyframeAnimationOptions }[] = [];
  Element.prototype.animate = function animate(this: Element, frames, timing) {
    const entry = {
      element: this,
      frames: frames as Keyframe[],
      timing: timing as KeyframeAnimationOptions,
    };
    running.push(entry);
    const cancel = () => {
      // Without the check, a second `cancel` would splice at -1 and remove another animation's
      // entry.
      if (running.includes(entry)) running.splice(running.indexOf(entry), 1);
    };
    return { cancel } as Animation;
  };
  return {
    running,
    reduce() {
      // Set before the event, because listeners may read `matches` while it is dispatched.
      media.matches = true;
      media.dispatchEvent(new Event('change'));
    },
  };
}
