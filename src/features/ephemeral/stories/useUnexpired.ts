import { useEffect, useReducer } from 'react';
import { backendNow } from '#core/data/backendClock.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import { storyExpiry, type StoryRecord } from './storyGroups.records.ts';

/** The longest that a timer can wait. */
const longestMs = 2 ** 31 - 1;

/** A story leaves at its end, without waiting for the next read. */
export function useUnexpired<S extends StoryRecord>(stories: readonly S[]): S[] {
  const [now, tick] = useReducer(backendNow, 0, backendNow);
  const endOf = (story: S) => storyExpiry(story, now) ?? Infinity;
  const left = stories.filter((story) => endOf(story) > now);
  const end = Math.min(...left.map(endOf));
  useEffect(() => {
    if (end === Infinity) return undefined;
    const timer = setTimeout(tick, Math.min(longestMs, end - backendNow() + 1));
    // The timers of a phone that slept are late by all that time.
    const stop = onComeback(tick);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [end]);
  return left;
}
