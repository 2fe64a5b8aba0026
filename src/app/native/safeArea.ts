import { shellPlugin } from '#core/native/shellPlugin.ts';
import { sendWindowEvent, type WindowEvents } from '#core/page/windowEvents.ts';

type Insets = WindowEvents['vesk:native-safe-area-change'];

const edges = ['top', 'right', 'bottom', 'left'] as const;
const layout = shellPlugin<{ getInsets(): Promise<Partial<Record<keyof Insets, unknown>>> }>(
  'VeskNativeLayout',
  { getInsets: true },
);

/** Pixels as the shell reports them; whatever is no size counts as none. */
export function pixels(value: unknown): number {
  const size = Number(value);
  return size > 0 ? size : 0;
}

function applySafeAreaInsets(reported: Partial<Record<keyof Insets, unknown>>): Insets {
  const root = document.documentElement;
  const insets = { top: 0, right: 0, bottom: 0, left: 0 };
  for (const edge of edges) {
    insets[edge] = pixels(reported[edge]);
    root.style.setProperty(`--quillorant-safe-area-${edge}`, `${insets[edge]}px`);
  }
  root.dataset.nativeSafeArea = 'true';
  sendWindowEvent('vesk:native-safe-area-change', insets);
  return insets;
}

export async function readSafeArea(): Promise<void> {
  try {
    applySafeAreaInsets(await layout.getInsets());
  } catch (error) {
    const cause = error instanceof Error ? error.message : error;
    console.warn('nativeRuntime: safe area unavailable', cause);
  }
}

let frame = 0;

/** Turning the device sends a burst of events; one reading in a frame answers them all. */
export function scheduleSafeAreaReading(): void {
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(() => void readSafeArea());
}
