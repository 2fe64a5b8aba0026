/*
 * Draws the controls laid over the reel camera's picture: side tools, lens bar, and the row with
 * timer and shutter. All three read the same camera state from their props and act by calling
 * methods of camera, whose new state comes back as props. Changing camera or lens and opening the
 * gallery are disabled during a recording. The lens bar also acts by itself, asking for a usual
 * lens when the selected camera is not among its options.
 */
import { type ComponentProps, useEffect } from 'react';
import { ViewerButton } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { cx } from '#ui/cx.ts';
import {
  CountdownIcon,
  FlipCameraIcon,
  GridIcon,
  ImageIcon,
  NextIcon,
  SettingsIcon,
} from '#ui/icons.ts';
import { ShutterButton } from '../capture/ShutterButton.tsx';
import { lensBar, lensWords, switchTarget } from './lenses.records.ts';
import type { ReelCamera, ReelCameraState } from './reelCamera.controller.ts';
import { reelLimits } from './reelVideo.records.ts';

export interface ReelCameraProps extends ReelCameraState {
  camera: ReelCamera;
  onOpenGallery(): void;
}

/**
 * The caption repeats the label unless given, and is hidden from screen readers because the button
 * already carries the label. The wrapper dims button and caption together, so the button's own
 * disabled opacity is put back to 100; otherwise it would fade twice.
 */
function ReelToolButton(props: ComponentProps<typeof ViewerButton> & { caption?: string }) {
  const { caption = props.label, ...button } = props;
  return (
    <div className="flex w-18 flex-col items-center gap-1 has-disabled:opacity-45">
      <ViewerButton
        {...button}
        className="aria-pressed:bg-white aria-pressed:text-black disabled:opacity-100"
      />
      <span aria-hidden className="text-2xs font-semibold">
        {caption}
      </span>
    </div>
  );
}

export function ReelCameraTools(props: ReelCameraProps) {
  const { camera, devices, selectedId, isRecording, hasGrid } = props;
  // Without another camera to switch to there is no target, and the button is disabled.
  const target = switchTarget(devices, selectedId);
  return (
    <div className="flex flex-col gap-3 self-end">
      <ReelToolButton
        icon={FlipCameraIcon}
        label="Cambia"
        disabled={!target || isRecording}
        onClick={() => camera.selectReelCamera(target?.deviceId)}
      />
      <ReelToolButton
        icon={GridIcon}
        label="Griglia"
        aria-pressed={hasGrid}
        onClick={camera.toggleGrid}
      />
      <ReelToolButton icon={CountdownIcon} label="Timer" disabled />
      <ReelToolButton icon={SettingsIcon} label="Impostazioni" disabled />
    </div>
  );
}

const lensLook = (isChosen: boolean) =>
  cx(
    'grid h-9 min-w-11 place-items-center rounded-full text-xs font-semibold',
    isChosen && 'bg-white text-black',
  );

export function ReelLensBar({ camera, devices, selectedId, isRecording }: ReelCameraProps) {
  const { options, isOnFront } = lensBar(devices, selectedId);
  // A recording counts as settled whatever the lens, so that the effect below does not ask for
  // another camera in the middle of it.
  const isSettled = isRecording || options.some(({ deviceId }) => deviceId === selectedId);
  // Prefers 1x, else the first option; undefined when there are no options.
  const usual = options.find(({ word }) => word === '1x') ?? options[0];
  // If the bar offers 0.5x and 1x while a camera outside it is selected, this is the id of 1x.
  // Once that is selected it becomes undefined, and the effect asks for no particular camera.
  const wantedId = isSettled ? undefined : usual?.deviceId;
  useEffect(() => camera.selectReelCamera(wantedId), [camera, wantedId]);

  // Stand in for buttons when no lens can be chosen: plain words, hidden from screen readers, with
  // 1x drawn as the current one. The front camera shows just 1x.
  const fixed = isOnFront ? ['1x'] : lensWords;
  return (
    <div className="flex rounded-full bg-black/40 p-1">
      {options.map(({ word, deviceId }) => (
        <button
          key={word}
          type="button"
          aria-label={`Cambia lente ${word}`}
          aria-pressed={deviceId === selectedId}
          disabled={isRecording}
          className={cx('ql-reach disabled:opacity-45', lensLook(deviceId === selectedId))}
          onClick={() => camera.selectReelCamera(deviceId)}
        >
          {word}
        </button>
      ))}
      {options.length === 0 &&
        fixed.map((word) => (
          <span
            key={word}
            aria-hidden
            className={cx(lensLook(word === '1x'), word !== '1x' && 'opacity-45')}
          >
            {word}
          </span>
        ))}
    </div>
  );
}

export function ReelRecordControls(props: ReelCameraProps) {
  const { camera, isRecording, seconds } = props;
  // Printed straight after "00:" and used as the divisor for the shutter's progress, so it has to
  // stay a two-digit number from 10 to 59.
  const limit = reelLimits.recordingSeconds;
  // Seven seconds into a recording this reads "REC 07s". Outside a recording it is 00:00, whatever
  // seconds still holds.
  const time = isRecording ? `REC ${String(seconds).padStart(2, '0')}s` : '00:00';
  return (
    <>
      <p
        role="timer"
        className={cx(
          'rounded-full px-3 py-1 text-xs font-semibold tabular-nums',
          isRecording ? 'bg-danger-fill' : 'bg-black/40',
        )}
      >
        {time} / 00:{limit}
      </p>
      <div className="flex w-full items-center justify-evenly">
        <ReelToolButton
          icon={ImageIcon}
          label="Apri galleria"
          caption="Galleria"
          // The recording would end after the choice, and take the chosen video's place.
          disabled={isRecording}
          onClick={props.onOpenGallery}
        />
        <ShutterButton
          look={isRecording ? 'recording' : 'video'}
          progress={seconds / limit}
          label={isRecording ? 'Ferma registrazione' : 'Registra'}
          onStart={camera.startReelRecording}
          onStop={camera.stopReelRecording}
        />
        <ReelToolButton icon={NextIcon} label="Avanti" onClick={camera.closeReelCamera} />
      </div>
      <p className="text-2xs font-semibold tracking-wider">
        TIENI PREMUTO PER <span className="text-accent">REGISTRARE</span>
      </p>
    </>
  );
}
