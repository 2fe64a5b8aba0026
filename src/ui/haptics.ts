import { haptics } from '#core/native/haptics.ts';
import { isNativePlatform } from '#core/native/platform.ts';

/** How long the device vibrates, in milliseconds. */
const pulses = { tap: 8, swipe: 10, hold: 12, flip: 18, reply: 35 } as const;

/** A short pulse where the device can; silence everywhere else. */
export function vibrate(pulse: keyof typeof pulses): void {
  const duration = pulses[pulse];
  if (isNativePlatform()) void haptics.vibrate({ duration }).catch(() => {});
  else if ('vibrate' in navigator) navigator.vibrate(duration);
}
