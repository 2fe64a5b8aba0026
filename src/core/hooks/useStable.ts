import { useLayoutEffect, useRef, useState } from 'react';

// oxlint-disable-next-line typescript/no-explicit-any
type Functions = { [name: string]: (...given: any[]) => unknown };

/**
 * The same functions at every render, which call those of the latest one: rows of a long list that
 * get them are not drawn again when a function changes. For use in events, not while rendering.
 */
export function useStable<F extends Functions>(functions: F): F {
  const latest = useRef(functions);
  useLayoutEffect(() => {
    latest.current = functions;
  });
  const [stable] = useState(() => {
    const names = Object.keys(functions);
    const calls = names.map((name) => [
      name,
      (...given: unknown[]) => latest.current[name]!(...given),
    ]);
    return Object.freeze(Object.fromEntries(calls)) as F;
  });
  return stable;
}
