import { isCount } from '#core/data/guards.ts';
import { endWithMotion, isMotionWelcome } from '#core/page/motion.ts';
import { displayCount } from '#core/display/format.ts';

const rolls = new WeakMap<Element, () => void>();
const timing = { duration: 480, easing: 'cubic-bezier(.2,.75,.25,1)' };

/**
 * Rolls the new number in while the old one leaves: upwards when it grows. The new text is already
 * in place, so a roll that is stopped leaves the right number.
 */
export function rollCount(element: HTMLElement, from: unknown, to: unknown): void {
  rolls.get(element)?.();
  const current = element.querySelector('[data-count-current]');
  if (!isCount(from) || !isCount(to) || displayCount(from) === displayCount(to)) return;
  if (!current?.animate || !isMotionWelcome()) return;

  const outgoing = document.createElement('span');
  outgoing.className = 'ql-post-count-outgoing';
  outgoing.ariaHidden = 'true';
  outgoing.textContent = displayCount(from);
  element.append(outgoing);
  element.dataset.countAnimating = 'true';

  const direction = to > from ? 1 : -1;
  const away = (side: number) => ({
    opacity: 0,
    transform: `translateY(${85 * side}%) rotateX(${-75 * side}deg)`,
  });
  const here = { opacity: 1, transform: 'translateY(0) rotateX(0)' };
  const coming = current.animate([away(direction), here], timing);
  const going = outgoing.animate([here, away(-direction)], timing);

  const stop = () => {
    stopAsking();
    coming.cancel();
    going.cancel();
    outgoing.remove();
    delete element.dataset.countAnimating;
    rolls.delete(element);
  };
  const stopAsking = endWithMotion(stop);
  coming.onfinish = stop;
  rolls.set(element, stop);
}
