import { useEffect, useReducer } from 'react';
import { backendNow } from '#core/data/backendClock.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import { storyExpiry, type StoryRecord } from './storyGroups.records.ts';

/** The longest that a timer can wait. */
const longestMs = 2 ** 31 - 1;

/** A story leaves at its end, without waiting for the next read. */
export function useUnexpired<S extends StoryRecord>(stories: readonly S[]): S[] {
  const [, tick] = useReducer((turns: number) => turns + 1, 0);
  const now = backendNow();
  const endOf = (story: S) => storyExpiry(story, now) ?? Infinity;
  const left = stories.filter((story) => endOf(story) > now);
  const end = Math.min(...left.map(endOf));
  const isEmpty = !stories.length;
  useEffect(() => {
    if (isEmpty) return undefined;
    const timer = setTimeout(tick, Math.min(longestMs, end - backendNow() + 1));
    // The timers of a phone that slept are late by all that time. And what left while the device's clock was
    // wrong may not be over.
    const stop = onComeback(tick);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [end, isEmpty]);
  return left;
}
