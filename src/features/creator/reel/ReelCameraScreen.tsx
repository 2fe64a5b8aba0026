/*
 * Lays the camera's header, tools, lens choice and recording controls over the live picture. The
 * screen keeps no state of its own: stream, quality and grid setting come in as props, and the
 * controls receive the same props whole. The panel and the header's button both close through
 * camera.closeReelCamera, so the two ways out behave alike, even in the middle of a recording.
 */
import { useEffect, useRef } from 'react';
import { ViewerButton, ViewerPanel } from '#features/ephemeral/presentation/ViewerPanel.tsx';
import { AddIcon, CloseIcon, NextIcon, VideoIcon } from '#ui/icons.ts';
import {
  type ReelCameraProps,
  ReelCameraTools,
  ReelLensBar,
  ReelRecordControls,
} from './ReelCameraControls.tsx';

export function ReelCameraScreen(props: ReelCameraProps) {
  const { camera, stream, quality, hasGrid } = props;
  return (
    <ViewerPanel label="Registrazione HD" onClose={camera.closeReelCamera} onKey={() => {}}>
      <div className="ql-ephemeral-frame">
        <LivePicture stream={stream} />
        <div className="ql-ephemeral-shade" />
        {hasGrid && <FramingGrid />}
        <div className="ql-safe-top ql-safe-bottom absolute inset-3 flex flex-col justify-between">
          <ReelCameraHeader quality={quality} onClose={camera.closeReelCamera} />
          <ReelCameraTools {...props} />
          <div className="flex flex-col items-center gap-3">
            <ReelLensBar {...props} />
            <ReelRecordControls {...props} />
          </div>
        </div>
      </div>
    </ViewerPanel>
  );
}

function LivePicture({ stream }: { stream: MediaStream | null }) {
  const element = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const video = element.current!;
    // JSX has no attribute for a stream object, so it is set on the element by hand after each
    // change. Null makes the element let go of the old stream.
    video.srcObject = stream;
    // play() rejects when the stream is swapped before playback starts. A new stream brings its
    // own call, so the rejection is dropped.
    if (stream) video.play().catch(() => {});
  }, [stream]);
  const look = 'absolute inset-0 size-full object-cover';
  return <video ref={element} muted playsInline autoPlay className={look} />;
}

function FramingGrid() {
  // Side borders draw the lines of thirds: a box inset by 1/3 left and right marks 1/3 and 2/3 of
  // the width, and the other does the same for the height.
  return (
    <div aria-hidden className="absolute inset-0 grid place-items-center">
      <div className="absolute inset-x-1/3 inset-y-0 border-x border-white/35" />
      <div className="absolute inset-x-0 inset-y-1/3 border-y border-white/35" />
      <AddIcon className="opacity-60" />
    </div>
  );
}

function ReelCameraHeader({ quality, onClose }: { quality: string; onClose(): void }) {
  return (
    <header className="grid grid-cols-[1fr_auto_1fr] items-center">
      <span className="pl-1 text-lg font-bold">vesk</span>
      <div className="flex h-11 items-center gap-2.5 rounded-full bg-black/40 pr-2.5 pl-4">
        <VideoIcon className="size-4.5" />
        <p className="text-2xs">
          <span className="block text-xs font-semibold">Registrazione HD</span>
          {quality} • 1x • max 15s
        </p>
        <NextIcon className="size-4 opacity-70" />
      </div>
      <ViewerButton
        icon={CloseIcon}
        label="Chiudi camera"
        className="justify-self-end"
        onClick={onClose}
      />
    </header>
  );
}
