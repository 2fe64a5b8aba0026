import { fileType } from '../../core/fileType.ts';
import { refuse } from '../../core/refusal.ts';
import { inThread } from '../../core/thread.ts';
import type { VideoTracks } from './videoTracks.ts';

const longestSeconds = 15.5;
const longestSide = 4096;
const videoCodecs = new Set<unknown>(['avc', 'hevc', 'vp8', 'vp9', 'av1']);
const audioCodecs = new Set<unknown>(['aac', 'opus', 'vorbis', 'mp3']);

/** On a busy machine too, a story takes no longer. */
const patienceMs = 20_000;

/**
 * In a thread of its own: what has been made of millions of tiny parts would hold up everybody for
 * seconds.
 */
function readTracks(bytes: Uint8Array): Promise<VideoTracks> {
  const copy = new Uint8Array(bytes);
  return inThread(new URL('videoTracks.ts', import.meta.url), {
    data: copy,
    // Else it would be copied a second time.
    transferList: [copy.buffer],
    patienceMs,
  });
}

/** One after the other, as each may take a lot of memory. */
let last: Promise<unknown> = Promise.resolve();
function readInTurn(bytes: Uint8Array): Promise<VideoTracks> {
  const tracks = last.then(() => readTracks(bytes));
  last = tracks.catch(() => {});
  return tracks;
}

/** The length of a video in milliseconds, or the reason why it is refused. Null for other files. */
export async function measureVideo(bytes: Uint8Array): Promise<number | null> {
  if (!fileType(bytes)?.startsWith('video/')) return null;
  const { seconds, videos, soundCodecs } = await readInTurn(bytes).catch(() =>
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
