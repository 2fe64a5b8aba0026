import { type RefObject, useEffect, useRef } from 'react';

/** True from the moment a component is on screen until it has gone. For answers that arrive later. */
export function useIsShown(): Readonly<RefObject<boolean>> {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}
