const mebibyte = 1024 ** 2;

export const reelLimits = {
  bytes: 32 * mebibyte,
  /** Half a second more than is promised: recorders stop a little late. */
  seconds: 15.5,
  recordingSeconds: 15,
  preparationMs: 8000,
  /** Nobody can choose it again, however slow the phone is. */
  filmPreparationMs: 120_000,
  /** Above this the upload takes long enough to say so. */
  largeBytes: 20 * mebibyte,
};

/** A video that can be published. */
export interface ReelVideo {
  file: File;
  cover: File;
  previewUrl: string;
  /** In seconds, with two decimals. */
  duration: number;
  width: number;
  height: number;
}

export const preparationTexts = {
  verify: 'Verifica qualità...',
  optimize: 'Thumbnail HD...',
};
export type PreparationStage = keyof typeof preparationTexts;

function resolutionLabel({ width, height }: ReelVideo): string {
  const longer = Math.max(width, height);
  if (longer >= 2500) return '2K';
  if (longer >= 1900) return '1080p';
  return longer >= 1200 ? '720p' : `${width}×${height}`;
}

export function videoFactsLine(video: ReelVideo): string {
  const size = Number((video.file.size / mebibyte).toFixed(1));
  return `${resolutionLabel(video)} • ${size}MB • ${Math.round(video.duration)}s`;
}

export function recordedReelFile(chunks: Blob[], type: string): File {
  const other = type.includes('webm') ? 'webm' : 'mp4';
  const extension = type.includes('quicktime') ? 'mov' : other;
  return new File(chunks, `flash-reel-hd-${Date.now()}.${extension}`, { type });
}
