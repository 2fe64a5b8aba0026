import { vi } from 'vitest';

/** A camera whose streams count whether they run, and a recorder of `recordedBytes`. */
export function fakeCamera({ labels = ['Webcam'], recordedBytes = 10 } = {}) {
  const running = new Set<object>();
  function openStream(deviceId = labels[0]) {
    const track = { stop: () => running.delete(track), getSettings: () => ({ deviceId }) };
    running.add(track);
    return { getTracks: () => [track], getVideoTracks: () => [track] } as unknown as MediaStream;
  }
  // Only an exact device id is heeded; any other request, even a plain true, gets the first
  // label's camera.
  const getUserMedia = vi.fn(async ({ video }: { video: { deviceId?: { exact: string } } }) =>
    openStream(video.deviceId?.exact),
  );
  const enumerateDevices = async () =>
    labels.map((label) => ({ kind: 'videoinput', deviceId: label, label }));
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia, enumerateDevices } });
  vi.stubGlobal(
    'MediaRecorder',
    class {
      static isTypeSupported = (type: string) => type.startsWith('video/webm');
      mimeType = 'video/webm';
      state = 'inactive';
      ondataavailable?: (event: { data: Blob }) => void;
      onstop?: () => void;
      start() {
        this.state = 'recording';
      }
      /**
       * The data comes before the stop event, as from a real recorder, but both within this call.
       */
      stop() {
        this.state = 'inactive';
        this.ondataavailable?.({ data: new Blob(['x'.repeat(recordedBytes)]) });
        this.onstop?.();
      }
    },
  );
  return { running, getUserMedia, openStream };
}
