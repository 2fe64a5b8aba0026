import type { CSSProperties } from 'react';

interface StillVideoProps {
  src: string;
  className: string;
  style?: CSSProperties;
}

/** The first frame of a video, as a picture. Without a start time Safari would draw none. */
export const StillVideo = ({ src, ...look }: StillVideoProps) => (
  <video {...look} src={`${src}#t=0.001`} muted playsInline preload="metadata" aria-hidden />
);
