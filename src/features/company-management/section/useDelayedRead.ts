import { useEffect, useEffectEvent, useState } from 'react';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';

interface Answer<T> {
  key: string | null;
  value?: T;
  failed?: boolean;
}

/**
 * A read that waits until its key has stopped changing, like a search. With null there is none. One that
 * failed is repeated by `retry`, and by itself once the network or the backend is back.
 */
export function useDelayedRead<T>(key: string | null, delay: number, read: () => Promise<T>) {
  const [answer, setAnswer] = useState<Answer<T>>({ key });
  if (answer.key !== key) setAnswer({ key });
  const { value, failed = false } = answer;

  async function load(): Promise<void> {
    const found = await read().then(
      (value) => ({ value }),
      () => ({ failed: true }),
    );
    setAnswer((last) => (last.key === key ? { key, ...found } : last));
  }
  const loadNow = useEffectEvent(load);
  useEffect(() => {
    if (key === null) return undefined;
    const timer = setTimeout(() => void loadNow(), delay);
    return () => clearTimeout(timer);
  }, [key, delay]);
  useNetworkBack(failed, load);

  return {
    value,
    failed,
    loading: key !== null && !failed && value === undefined,
    retry() {
      setAnswer({ key });
      void load();
    },
  };
}
