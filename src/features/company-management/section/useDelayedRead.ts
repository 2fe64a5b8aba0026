import { useEffect, useEffectEvent, useState } from 'react';

interface Answer<T> {
  key: string | null;
  value?: T;
  failed?: boolean;
}

/** A read that waits until its key has stopped changing, like a search. With null there is none. */
export function useDelayedRead<T>(key: string | null, delay: number, read: () => Promise<T>) {
  const [answer, setAnswer] = useState<Answer<T>>({ key });
  if (answer.key !== key) setAnswer({ key });
  const load = useEffectEvent(async () => {
    const found = await read().then(
      (value) => ({ value }),
      () => ({ failed: true }),
    );
    setAnswer((last) => (last.key === key ? { key, ...found } : last));
  });
  useEffect(() => {
    if (key === null) return undefined;
    const timer = setTimeout(() => void load(), delay);
    return () => clearTimeout(timer);
  }, [key, delay]);
  const { value, failed = false } = answer;
  return { value, failed, loading: key !== null && !failed && value === undefined };
}
