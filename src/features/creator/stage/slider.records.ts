/*
 * Supplies the role, ARIA values and arrow-key handling that make a plain element a slider; the
 * result is spread onto that element, which adds its own pointer handling.
 */
import type { KeyboardEvent } from 'react';
import { clamp } from './overlays.records.ts';

interface Slider {
  label: string;
  value: number;
  min: number;
  max: number;
  step: number;
  onChange(value: number): void;
}

const directions: Record<string, number> = {
  ArrowUp: 1,
  ArrowRight: 1,
  ArrowDown: -1,
  ArrowLeft: -1,
};

/** Makes a track that follows the pointer a slider for keyboards and screen readers too. */
export const sliderAttributes = ({ label, value, min, max, step, onChange }: Slider) => ({
  role: 'slider',
  tabIndex: 0,
  'aria-label': label,
  'aria-valuemin': min,
  'aria-valuemax': max,
  'aria-valuenow': value,
  onKeyDown(event: KeyboardEvent) {
    const direction = directions[event.key];
    // Leaves before preventDefault, so other keys such as Tab keep their normal effect.
    if (!direction) return;
    event.preventDefault();
    // Held to the range: 71 with a step of 2 gives 72, not 73.
    onChange(clamp(value + direction * step, min, max));
  },
});
