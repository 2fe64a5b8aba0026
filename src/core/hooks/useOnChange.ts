import { useEffect, useEffectEvent, useRef } from 'react';

/** Runs when a value differs from that of the last render, and not for the first one. */
export function useOnChange(value: unknown, run: () => void): void {
  const last = useRef(value);
  const react = useEffectEvent(run);
  useEffect(() => {
    if (Object.is(last.current, value)) return;
    last.current = value;
    react();
  }, [value]);
}
