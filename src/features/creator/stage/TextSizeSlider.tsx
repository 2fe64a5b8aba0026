/*
 * Draws a vertical slider for the text size that works by pointer and by arrow keys. The value
 * comes from the parent and goes back through onChange; nothing is stored here. A press captures
 * the pointer and moves are followed while the capture lasts.
 */
import type { PointerEvent } from 'react';
import { clamp, textSizes } from './overlays.records.ts';
import { sliderAttributes } from './slider.records.ts';

interface TextSizeSliderProps {
  value: number;
  onChange(size: number): void;
}

const { min, max } = textSizes;

export function TextSizeSlider({ value, onChange }: TextSizeSliderProps) {
  // The share of the range as a height: 45 gives (45 - 18) / 54, so 50%. A size outside the range
  // fills the bar to an end, while the number below still shows the real value.
  const filled = `${clamp((value - min) / (max - min), 0, 1) * 100}%`;

  function follow({ currentTarget, clientY }: PointerEvent): void {
    const { top, height } = currentTarget.getBoundingClientRect();
    // Screen y grows downwards, so the share is inverted to put the largest size at the top. A
    // quarter of the way down gives 18 + 0.75 * 54 = 58.5, rounded to 59. The clamp holds the size
    // at an end when the captured pointer runs past the track.
    onChange(Math.round(min + clamp(1 - (clientY - top) / height, 0, 1) * (max - min)));
  }

  return (
    <div
      data-story-size-slider
      className="ql-creator-slider top-[42%] py-3 text-xs font-bold"
      onPointerDown={(event) => event.stopPropagation()}
    >
      <span aria-hidden>A</span>
      <div
        {...sliderAttributes({ label: 'Dimensione testo', value, min, max, step: 2, onChange })}
        className="grid h-40 w-full cursor-pointer place-items-center rounded-full"
        onPointerDown={(event) => {
          // Keeps the moves coming to the track when the pointer slides off it. The browser drops
          // the capture on release or cancel, so no handler for those is needed.
          event.currentTarget.setPointerCapture(event.pointerId);
          follow(event);
        }}
        onPointerMove={(event) => {
          // Without this test a mouse that merely hovers over the track would change the size.
          if (event.currentTarget.hasPointerCapture(event.pointerId)) follow(event);
        }}
      >
        <div className="flex h-28 w-1 items-end rounded-full bg-white/30">
          <div className="relative w-full rounded-full bg-white" style={{ height: filled }}>
            <span className="absolute -top-2.5 -left-2 size-5 rounded-full bg-white" />
          </div>
        </div>
      </div>
      <span aria-hidden className="tabular-nums">
        {Math.round(value)}
      </span>
    </div>
  );
}
