import { fileType } from '../../core/fileType.ts';
import { refuse } from '../../core/refusal.ts';

const longestSeconds = 15.5;
const longestSide = 4096;
const videoCodecs = new Set<unknown>(['avc', 'hevc', 'vp8', 'vp9', 'av1']);
const audioCodecs = new Set<unknown>(['aac', 'opus', 'vorbis', 'mp3']);

async function readTracks(bytes: Uint8Array) {
  const { BufferSource, Input, MP4, QTFF, WEBM } = await import('mediabunny');
  const input = new Input({ source: new BufferSource(bytes), formats: [MP4, QTFF, WEBM] });
  try {
    const videos = await input.getVideoTracks();
    const sounds = await input.getAudioTracks();
    // From the packets: what a browser records names no length of its own.
    const seconds = await input.computeDuration();
    return {
      seconds,
      videos: videos.map(({ codec, codedWidth, codedHeight }) => ({
        codec,
        sides: [codedWidth, codedHeight],
      })),
      soundCodecs: sounds.map(({ codec }) => codec),
    };
  } finally {
    input.dispose();
  }
}

/** The length of a video in milliseconds, or the reason why it is refused. Null for other files. */
export async function measureVideo(bytes: Uint8Array): Promise<number | null> {
  if (!fileType(bytes)?.startsWith('video/')) return null;
  const { seconds, videos, soundCodecs } = await readTracks(bytes).catch(() =>
    refuse(400, 'invalid_video'),
  );
  const [video = refuse(400, 'video_track_missing')] = videos;
  if (videos.length > 1) refuse(400, 'video_track_layout_unsupported');
  if (!videoCodecs.has(video.codec)) refuse(400, 'video_codec_unsupported');
  // An iPhone adds a second track with spatial sound, which players pass over.
  if (soundCodecs.length > 0 && !soundCodecs.some((codec) => audioCodecs.has(codec))) {
    refuse(400, 'video_audio_codec_unsupported');
  }
  if (!video.sides.every((side) => side > 0 && side <= longestSide)) {
    refuse(400, 'video_dimensions_invalid');
  }
  if (!(seconds > 0)) refuse(400, 'video_duration_invalid');
  if (seconds > longestSeconds) refuse(400, 'video_duration_limit');
  return Math.round(seconds * 1000);
}
