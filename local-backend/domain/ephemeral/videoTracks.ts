// The script of a thread: it gets the bytes of a video and answers with what plays in it.
import { parentPort, workerData } from 'node:worker_threads';
import { BufferSource, Input, MP4, QTFF, WEBM } from 'mediabunny';

export interface VideoTracks {
  seconds: number;
  videos: { codec: string | null; sides: [width: number, height: number] }[];
  soundCodecs: (string | null)[];
}

const source = new BufferSource(workerData as Uint8Array);
const input = new Input({ source, formats: [MP4, QTFF, WEBM] });
const videos = await input.getVideoTracks();
const sounds = await input.getAudioTracks();
const tracks: VideoTracks = {
  // From the packets: what a browser records names no length of its own.
  seconds: await input.computeDuration(),
  videos: videos.map(({ codec, codedWidth, codedHeight }) => ({
    codec,
    sides: [codedWidth, codedHeight],
  })),
  soundCodecs: sounds.map(({ codec }) => codec),
};
// oxlint-disable-next-line unicorn/require-post-message-target-origin -- A thread is no window.
parentPort!.postMessage(tracks);
