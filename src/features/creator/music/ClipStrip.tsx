/*
 * Lets the user pick which stretch of a track the story plays, by sliding a window along a drawn
 * waveform. While a finger is down, the new start lives in local state and moves just this strip.
 * The parent hears of it through onCommit at release and hands it back as start, which matters
 * because useClip begins the sound afresh whenever start changes.
 */
import { type PointerEvent, useState } from 'react';
import {
  storyMusicClipSeconds,
  type StoryTrack,
} from '#features/ephemeral/presentation/storyMusic.records.ts';
import { cx } from '#ui/cx.ts';
import { clamp } from '../stage/overlays.records.ts';
import { sliderAttributes } from '../stage/slider.records.ts';
import { formatClipTime, latestClipStart, storyWaveformBars } from './storyAudio.records.ts';

interface ClipStripProps {
  track: StoryTrack;
  start: number;
  /** How far the preview has played; null without one. */
  progress: number | null;
  /** Called when the finger lets go, so that a preview restarts once. */
  onCommit(start: number): void;
}

const windowBars = 7;

export function ClipStrip({ track, start, progress, onCommit }: ClipStripProps) {
  // Null means no drag. 0 is a real start, hence the comparisons with null instead of a truth
  // test.
  const [dragged, setDragged] = useState<number | null>(null);
  const max = latestClipStart(track);
  const shown = dragged ?? start;
  // A track no longer than the clip has max 0; without the guard, 0 / 0 would put NaN into the
  // window's left offset.
  const ratio = max ? shown / max : 0;
  // Keeps the white bars in step with the window and leaves seven to draw at the far end: of 40
  // bars, a ratio of 0.5 gives round(0.5 × 33) = 17, so indexes 17 to 23.
  const firstBar = Math.round(ratio * (storyWaveformBars.length - windowBars));

  // Reads the finger's place on the whole strip, so a plain tap moves the window too. At 50 px of
  // 200 with max 121, the start is round(0.25 × 121) = 30. A strip without width keeps the start
  // shown.
  function startAt({ currentTarget, clientX }: PointerEvent): number {
    const { left, width } = currentTarget.getBoundingClientRect();
    return width ? Math.round(clamp((clientX - left) / width, 0, 1) * max) : shown;
  }
  // A pointer that lifts without a drag commits nothing. A cancelled one commits the start last
  // shown.
  function release(final: number): void {
    if (dragged !== null) onCommit(final);
    setDragged(null);
  }

  return (
    <div className="text-xs text-muted tabular-nums">
      <div className="flex justify-between">
        <p>
          Inizio <b className="block text-sm text-text">{formatClipTime(shown)}</b>
        </p>
        <p className="text-right">
          Fine{' '}
          <b className="block text-sm text-text">{formatClipTime(shown + storyMusicClipSeconds)}</b>
        </p>
      </div>
      <div
        {...sliderAttributes({
          label: 'Seleziona spezzone musica',
          value: shown,
          min: 0,
          max,
          step: 1,
          onChange: onCommit,
        })}
        className="relative my-2 h-16 cursor-grab touch-none rounded-md"
        onPointerDown={(event) => {
          // Capture keeps the moves coming once the finger slides off the strip, where startAt
          // clamps them to its ends.
          event.currentTarget.setPointerCapture(event.pointerId);
          setDragged(startAt(event));
        }}
        onPointerMove={(event) => dragged !== null && setDragged(startAt(event))}
        onPointerUp={(event) => release(startAt(event))}
        onPointerCancel={() => release(shown)}
      >
        <div className="ql-creator-waveform flex h-full items-center justify-between">
          {storyWaveformBars.map((bar) => (
            <span
              key={bar}
              className="w-0.75 rounded-full bg-field"
              style={{ height: clamp(bar * 0.62, 18, 48) }}
            />
          ))}
        </div>
        <div
          className={cx(
            'absolute inset-y-0 flex w-20.5 items-center justify-evenly overflow-hidden rounded-md border-2 bg-sky-tint',
            dragged === null ? 'border-accent transition-[left] duration-150' : 'border-white',
          )}
          style={{ left: `calc(${ratio} * (100% - 82px))` }}
        >
          {progress !== null && (
            <span
              className="absolute inset-y-0 left-0 border-b-2 border-accent bg-accent/30"
              style={{ width: `${Math.max(6, progress * 100)}%` }}
            />
          )}
          {storyWaveformBars.slice(firstBar, firstBar + windowBars).map((bar) => (
            <span
              key={bar}
              className="w-1 rounded-full bg-white"
              style={{ height: clamp(bar * 0.66, 24, 50) }}
            />
          ))}
        </div>
      </div>
      <p className="flex justify-between">
        <span>0:00</span>
        <span>Trascina per scegliere i 15s</span>
        <span>{track.duration}</span>
      </p>
    </div>
  );
}
