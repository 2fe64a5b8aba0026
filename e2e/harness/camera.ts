/** Runs in the page. The fake camera opens for anybody, where a real one asks for permission. */
export function guardCamera(): void {
  const { mediaDevices, permissions } = navigator;
  if (!mediaDevices) return;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (wanted) => {
    const { state } = await permissions.query({ name: wanted?.video ? 'camera' : 'microphone' });
    if (state !== 'granted') throw new DOMException('Permission denied', 'NotAllowedError');
    return open(wanted);
  };
}
