import { haptics } from '#core/native/haptics.ts';
import { isNativePlatform } from '#core/native/platform.ts';

/** How long the device vibrates, in milliseconds; of three numbers the second is a pause. */
const pulses = { tap: 8, swipe: 10, hold: 12, flip: 18, reply: 35, confirm: [6, 20, 6] };

/** A short pulse where the device can; silence everywhere else. */
export function vibrate(pulse: keyof typeof pulses): void {
  const pattern = [pulses[pulse]].flat();
  // The phone's shell knows no pauses.
  if (isNativePlatform()) void haptics.vibrate({ duration: pattern[0]! }).catch(() => {});
  else if ('vibrate' in navigator) navigator.vibrate(pattern);
}
