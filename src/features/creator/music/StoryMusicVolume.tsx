/*
 * Draws the upright music volume slider with its mute button. The volume belongs to the parent;
 * this component keeps just the level to return to after muting and the point where a drag began.
 * Button, drag and slider attributes all go through setVolume, which clamps to 0–1 and keeps that
 * level up to date.
 */
import { useRef, useState } from 'react';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { MusicIcon, SoundOffIcon } from '#ui/icons.ts';
import { clamp } from '../stage/overlays.records.ts';
import { sliderAttributes } from '../stage/slider.records.ts';
import { defaultStoryAudio, isSilent } from './storyAudio.records.ts';

interface StoryMusicVolumeProps {
  /** Hidden, it still remembers the volume to which "Riattiva musica" returns. */
  visible: boolean;
  volume: number;
  onChange(volume: number): void;
}

/**
 * Pixels of drag for the whole range, so 30 px upwards adds 0.25.
 */
const fullTravel = 120;

export function StoryMusicVolume({ visible, volume, onChange }: StoryMusicVolumeProps) {
  const [lastAudible, setLastAudible] = useState(defaultStoryAudio.volume);
  const dragStart = useRef({ y: 0, volume });
  const muted = isSilent(volume);
  const percent = Math.round(volume * 100);

  // Muting at 0.7 stores 0.7 before sending 0, even if that volume came from the parent and never
  // passed through here. Once muted, further silent values leave the stored level alone.
  function setVolume(wanted: number): void {
    const next = clamp(wanted, 0, 1);
    if (!isSilent(next)) setLastAudible(next);
    else if (!muted) setLastAudible(volume);
    onChange(next);
  }

  // Has to come after the hooks, and hides by rendering nothing so that their state survives.
  if (!visible) return null;
  return (
    <div className="ql-creator-slider top-1/2">
      <ViewerButton
        icon={muted ? SoundOffIcon : MusicIcon}
        label={muted ? 'Riattiva musica' : 'Disattiva musica'}
        className="bg-transparent"
        onClick={() => setVolume(muted ? lastAudible : 0)}
      />
      <div
        {...sliderAttributes({
          label: 'Volume musica',
          value: percent,
          min: 0,
          max: 100,
          step: 5,
          onChange: (value) => setVolume(value / 100),
        })}
        className="flex h-34 w-full cursor-ns-resize justify-center rounded-full pb-4"
        onPointerDown={({ currentTarget, pointerId, clientY }) => {
          currentTarget.setPointerCapture(pointerId);
          // Each move is measured from this point, not from the move before, so rerenders during
          // the drag add no drift.
          dragStart.current = { y: clientY, volume };
        }}
        onPointerMove={({ currentTarget, pointerId, clientY }) => {
          // A mouse also sends moves while merely hovering; without a captured press they must not
          // change the volume.
          if (!currentTarget.hasPointerCapture(pointerId)) return;
          setVolume(dragStart.current.volume + (dragStart.current.y - clientY) / fullTravel);
        }}
      >
        <div className="flex w-1.5 items-end rounded-full bg-white/30">
          <div className="w-full rounded-full bg-white" style={{ height: `${percent}%` }} />
        </div>
      </div>
    </div>
  );
}
