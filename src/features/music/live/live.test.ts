/*
 * Checks the parts under live listening that need no server: the estimated position, the renewal
 * pauses, and the seat that live services over one activity service share. The seat tests cover
 * ownership by one service at a time and reads that take turns.
 */
import { expect, it } from 'vitest';
import {
  emptySpotifyLiveState,
  estimateSpotifyPosition,
  spotifyLiveRenewalMs,
  spotifyLiveUnavailable,
  spotifyUnavailableRenewalMs,
} from './live.records.ts';
import { liveSeatOf } from './liveSeat.controller.ts';

const track = {
  uri: 'spotify:track:1',
  name: 'Volare',
  artistName: 'A',
  albumName: '',
  durationMs: 3000,
  artworkUrl: null,
};
/**
 * At clock time 10 000 the track stood at 1000 ms, so at 11 500 it is estimated at 2500. At 15 000
 * the sum would be 6000, which the duration of 3000 caps; a clock before the observation adds
 * nothing.
 */
const playing = {
  ...emptySpotifyLiveState,
  track,
  isPaused: false,
  playbackPositionMs: 1000,
  positionObservedAtMs: 10_000,
};

it.each([
  ['goes on', playing, 11_500, 2500],
  ['ends with the track', playing, 15_000, 3000],
  ['never goes back', playing, 5000, 1000],
  ['stands while paused', { ...playing, isPaused: true }, 15_000, 1000],
  ['is nowhere without a track', { ...playing, track: null }, 15_000, 0],
])('the position %s', (_what, state, at, position) => {
  expect(estimateSpotifyPosition(state, at)).toBe(position);
});

it('asks less often while nothing plays', () => {
  expect(spotifyUnavailableRenewalMs).toBeGreaterThan(spotifyLiveRenewalMs);
});

it('one live service at a time follows an activity service', () => {
  const [activity, first, second] = [{}, {}, {}];
  const seat = liveSeatOf(activity);
  expect(liveSeatOf(activity)).toBe(seat);
  expect(liveSeatOf({})).not.toBe(seat);
  seat.take(first);
  seat.take(first);
  // Taking the seat twice did no harm to its owner, but another object is refused, and its `leave`
  // must not free a seat it does not hold.
  expect(() => seat.take(second)).toThrow(spotifyLiveUnavailable());
  seat.leave(second);
  expect(seat.isTakenBy(first)).toBe(true);
  seat.leave(first);
  seat.take(second);
  expect([seat.isTakenBy(first), seat.isTakenBy(second)]).toEqual([false, true]);
});

it('reads wait for each other, also after a failure', async () => {
  const seat = liveSeatOf({});
  const order: string[] = [];
  const read = (name: string) =>
    seat.read(
      () => {},
      async () => {
        order.push(`${name} begins`);
        await Promise.resolve();
        order.push(`${name} ends`);
        if (name === 'first') throw spotifyLiveUnavailable(true);
      },
    );
  // Both are asked for at once, and the first rejects: the second must still get its turn.
  const reads = [read('first'), read('second')];
  await expect(reads[0]).rejects.toMatchObject({
    code: 'SPOTIFY_LIVE_UNAVAILABLE',
    interrupted: true,
  });
  await reads[1];
  expect(order).toEqual(['first begins', 'first ends', 'second begins', 'second ends']);
});
