/*
 * Drives a video element through the hook with hand-fired media events. Rerendering with another
 * address stands for an answered renewal, while the mocked `renew` only counts requests. The first
 * test follows the kept place, the second tells a broken file from expired addresses.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useMediaSource } from './useMediaSource.ts';

const renew = vi.fn(async () => {});
beforeEach(() => renew.mockClear());
afterEach(() => vi.useRealTimers());

function Player({ address }: { address: string }) {
  const { source, hasFailed } = useMediaSource(address, renew);
  return hasFailed ? <p>failed</p> : <video muted data-testid="video" {...source} />;
}

it('plays on from the old address, and from the same place once that has expired', async () => {
  const { rerender } = render(<Player address="/one" />);
  const video = screen.getByTestId<HTMLVideoElement>('video');
  rerender(<Player address="/two" />);
  expect(video).toHaveAttribute('src', '/one');
  video.currentTime = 42;
  fireEvent.error(video);
  expect(video).toHaveAttribute('src', '/two');
  // A new source starts at 0, so the 42 below can only come from the hook.
  video.currentTime = 0;
  fireEvent.loadedMetadata(video);
  expect([video.currentTime, renew.mock.calls.length]).toEqual([42, 0]);

  video.currentTime = 90;
  fireEvent.error(video);
  rerender(<Player address="/three" />);
  expect(video).toHaveAttribute('src', '/three');
  // No metadata came for `/three`, so the place is still 90 and the failure counts without a time
  // limit.
  fireEvent.error(video);
  await screen.findByText('failed');
  expect(renew).toHaveBeenCalledOnce();
});

it('gives up what fails a little further with every address, but not what has expired again', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { rerender } = render(<Player address="/0" />);
  const video = screen.getByTestId<HTMLVideoElement>('video');
  let renewals = 0;
  const failAt = (seconds: number) => {
    video.currentTime = seconds;
    fireEvent.error(video);
    rerender(<Player address={`/${++renewals}`} />);
    fireEvent.loadedMetadata(video);
  };
  failAt(0.3);
  // Pressed again where it stood, and played on.
  vi.advanceTimersByTime(70_000);
  // The 70 s are past the 30 s window, so the same place is renewed again.
  failAt(0.3);
  failAt(95);
  expect(renew).toHaveBeenCalledTimes(3);
  // Only 1.2 s from 95 and inside the window its reload opened: broken, so no fourth renewal.
  video.currentTime = 96.2;
  fireEvent.error(video);
  await screen.findByText('failed');
  expect(renew).toHaveBeenCalledTimes(3);
});
