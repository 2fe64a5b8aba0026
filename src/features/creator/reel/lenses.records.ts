/* Browsers say nothing of a camera but its label, in the device's own language. */

export type CameraDevice = Pick<MediaDeviceInfo, 'deviceId' | 'label'>;

/**
 * Also the order in which lensBar lists its options, whatever order the browser gives.
 */
export const lensWords = ['0.5x', '1x', '2x'] as const;

/**
 * Ultra-wide is tested first, since 'Back Ultra Wide Camera' also contains "back" and "wide" and
 * would otherwise become '1x'. A label without a known word is named by position: index 0 gives
 * '1x', index 1 gives '2x'.
 */
function listingWord({ label }: CameraDevice, position: number): string {
  if (/ultra|0[.,]5/i.test(label)) return '0.5x';
  if (/tele|[23]x/i.test(label)) return '2x';
  return /wide|dual|triple|back|rear/i.test(label) ? '1x' : `${position + 1}x`;
}

function lensRank(device: CameraDevice, position: number): number {
  // Known words rank 0, 1 and 2. Anything else comes after them in listed order: an unknown label
  // at index 2 is '3x' and ranks 3 + 2 = 5.
  const rank = ['1x', '0.5x', '2x'].indexOf(listingWord(device, position));
  return rank < 0 ? 3 + position : rank;
}

/** The main lens first. Front cameras are left out, unless there is no other. */
export function orderCameras(inputs: readonly CameraDevice[]): readonly CameraDevice[] {
  // Positions are counted after the front cameras are gone, so they do not shift the words of the
  // others.
  const ordered = inputs
    .filter(({ label }) => !/front|user|face/i.test(label))
    .map((device, position) => ({ device, rank: lensRank(device, position) }))
    .sort((one, other) => one.rank - other.rank)
    .map(({ device }) => device);
  // A laptop with just 'FaceTime HD' would end with an empty list, so the unfiltered inputs are
  // returned.
  return ordered.length > 0 ? ordered : inputs;
}

/**
 * A label that covers several lenses gets no single word from wordBy, although listingWord reads
 * "dual" and "triple" as '1x'.
 */
const multiLens = /tripla|triple|doppia|dual/i;
const mainLabel = /^(?:fotocamera \(posteriore\)|back camera|rear camera)$|camera posteriore/i;

const switchRule = {
  front: /front|anteriore|user|selfie|facetime|true ?depth/i,
  '0.5x': /ultra[- ]grandangolo|ultra ?wide/i,
  '2x': /tele/i,
  '1x': mainLabel,
};

/**
 * Accepts more back labels than switchRule: zoom figures such as "0,5" or "3x", and 'Camera
 * (back)' as the main lens.
 */
const lensBarRule = {
  front: /front|anteriore|user|selfie|facetime/i,
  '0.5x': /ultra[- ]grandangolo|ultra[- ]?wide|0[.,]5/i,
  '2x': /tele|[23]x/i,
  '1x': new RegExp(String.raw`${mainLabel.source}|^camera \(back\)$`, 'i'),
};

function wordBy(rule: typeof switchRule, { label }: CameraDevice) {
  if (rule.front.test(label) || multiLens.test(label)) return undefined;
  // '1x' comes last because a label can match twice: 'Camera posteriore ultra-grandangolo' also
  // fits mainLabel, yet must be '0.5x'. Trimming matters for the patterns anchored at both ends.
  return (['0.5x', '2x', '1x'] as const).find((word) => rule[word].test(label.trim()));
}

const isFront = ({ label }: CameraDevice) => switchRule.front.test(label);

/** An Italian phone lists its front camera first, which by its position alone would be the "1x". */
export function mainLens(devices: readonly CameraDevice[]): CameraDevice | undefined {
  // Each step is a weaker guess than the one before: listing word, Italian or exact label, any
  // camera not known as front, then whatever is first. An empty list gives undefined.
  return (
    devices.find((device, at) => !isFront(device) && listingWord(device, at) === '1x') ??
    devices.find((device) => wordBy(switchRule, device) === '1x') ??
    devices.find((device) => !isFront(device)) ??
    devices[0]
  );
}

/** Where "Cambia" leads: from the front to the back, and from anywhere else to the front. */
export function switchTarget(devices: readonly CameraDevice[], selectedId: string | null) {
  // An id that is null or no longer listed counts as not being on the front, so the target is then
  // the first front camera, or undefined without one.
  const isOnFront = devices.some((device) => device.deviceId === selectedId && isFront(device));
  if (!isOnFront) return devices.find(isFront);
  return (
    devices.find((device) => wordBy(switchRule, device) === '1x') ??
    devices.find((device) => wordBy(switchRule, device))
  );
}

export function lensBar(devices: readonly CameraDevice[], selectedId: string | null) {
  const options = lensWords.flatMap((word) => {
    const device = devices.find((each) => wordBy(lensBarRule, each) === word);
    return device ? [{ word, deviceId: device.deviceId }] : [];
  });
  const isOnFront = devices.some(
    ({ deviceId, label }) => deviceId === selectedId && lensBarRule.front.test(label),
  );
  // One lens leaves nothing to choose, so the bar needs at least two options; on the front camera
  // it is empty too.
  return { isOnFront, options: isOnFront || options.length < 2 ? [] : options };
}

const frameRate = { ideal: 30, max: 30 };
/**
 * Sizes are wishes that a camera may miss, but the frame rate's max is binding and can make a
 * request fail. The last profile asks for nothing, so that such a camera still opens.
 */
const captureProfiles = [
  { quality: '2K', picture: { width: { ideal: 1440 }, height: { ideal: 2560 }, frameRate } },
  { quality: '1080p', picture: { width: { ideal: 1080 }, height: { ideal: 1920 }, frameRate } },
  { quality: 'Legacy', picture: {} },
];
const audio = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };

/** The best picture first; a device that was asked for before any other. */
export function captureAttempts(deviceId: string | null) {
  // An exact id fails if that camera is gone, and the back camera is tried next. With an id there
  // are 2 x 3 = 6 attempts, without one 3.
  const back = { facingMode: { ideal: 'environment' } };
  return (deviceId ? [{ deviceId: { exact: deviceId } }, back] : [back]).flatMap((camera) =>
    captureProfiles.map(({ quality, picture }) => ({
      quality,
      constraints: { video: { ...camera, ...picture }, audio },
    })),
  );
}
