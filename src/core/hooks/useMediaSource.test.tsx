import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { useMediaSource } from './useMediaSource.ts';

const renew = vi.fn(async () => {});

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
  video.currentTime = 0;
  fireEvent.loadedMetadata(video);
  expect([video.currentTime, renew.mock.calls.length]).toEqual([42, 0]);

  video.currentTime = 90;
  fireEvent.error(video);
  rerender(<Player address="/three" />);
  expect(video).toHaveAttribute('src', '/three');
  fireEvent.error(video);
  await screen.findByText('failed');
  expect(renew).toHaveBeenCalledOnce();
});
