import { useEffect, useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';

interface Answer<T> {
  key: string | null;
  value?: T;
  failed?: boolean;
}

/** A read that waits until its key has stopped changing, like a search. With null there is none. */
export function useDelayedRead<T>(key: string | null, delay: number, read: () => Promise<T>) {
  const [answer, setAnswer] = useState<Answer<T>>({ key });
  if (answer.key !== key) setAnswer({ key });
  const calls = useStable({
    /** Puts another answer in this one's place, as long as the key is the same. */
    async load(next: () => Promise<T> = read) {
      const found = await next().then(
        (value) => ({ value }),
        () => ({ failed: true }),
      );
      setAnswer((last) => (last.key === key ? { key, ...found } : last));
    },
  });
  useEffect(() => {
    if (key === null) return undefined;
    const timer = setTimeout(() => void calls.load(), delay);
    return () => clearTimeout(timer);
  }, [key, delay, calls]);
  const { value, failed = false } = answer;
  return {
    value,
    failed,
    loading: key !== null && !failed && value === undefined,
    load: calls.load,
  };
}
