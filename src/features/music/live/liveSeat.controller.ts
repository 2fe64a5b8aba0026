import { type Flights, runSingleFlight } from '#core/data/keyedRuns.ts';
import { spotifyLiveUnavailable } from './live.records.ts';

/** What all live services over one activity service share; theirs is the same object. */
export interface LiveSeat {
  /** One live service follows the music at a time; it fails while another one does. */
  take(service: object): void;
  leave(service: object): void;
  isTakenBy(service: object): boolean;
  /** Reads wait for each other. `assertCurrent` is asked when the turn has come. */
  read<T>(assertCurrent: () => void, read: () => Promise<T>): Promise<T>;
}

const seats = new WeakMap<object, LiveSeat>();

export function liveSeatOf(activityService: object): LiveSeat {
  const known = seats.get(activityService);
  if (known) return known;
  const reads: Flights = { flights: new Map() };
  let owner: object | null = null;
  const seat = Object.freeze<LiveSeat>({
    take(service) {
      if (owner && owner !== service) throw spotifyLiveUnavailable();
      owner = service;
    },
    leave(service) {
      if (owner === service) owner = null;
    },
    isTakenBy: (service) => owner === service,
    read: (assertCurrent, read) => runSingleFlight(reads, 'playback', assertCurrent, read),
  });
  seats.set(activityService, seat);
  return seat;
}
