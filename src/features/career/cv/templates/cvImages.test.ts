import { expect, it, vi } from 'vitest';
import { loadCvImage } from './cvImages.adapter.ts';

/** A page that may show the pictures of other hosts, but not call them. */
function openPage(isGiven: (address: string) => boolean) {
  const asked: string[] = [];
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLImageElement,
    address: string,
  ) {
    asked.push(`${this.crossOrigin} ${address}`);
    queueMicrotask(() => this.dispatchEvent(new Event(isGiven(address) ? 'load' : 'error')));
  });
  const surface = { fillRect: vi.fn(), drawImage: vi.fn() };
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(surface as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((give) =>
    give(new Blob(['drawn'])),
  );
  return asked;
}

const address = 'https://old.example/photo.png';

it.each<[string, (address: string) => boolean, string[], boolean]>([
  ['from another host', () => true, [address], true],
  [
    'that the browser has kept without its host’s leave',
    (asked) => asked !== address,
    [address, `${address}?cv`],
    true,
  ],
  ['that its host gives to nobody', () => false, [address, `${address}?cv`], false],
])('draws a picture %s', async (_name, isGiven, addresses, isDrawn) => {
  const asked = openPage(isGiven);
  const image = await loadCvImage(address, 10, 10);
  expect(image !== null).toBe(isDrawn);
  expect(asked).toEqual(addresses.map((of) => `anonymous ${of}`));
});
