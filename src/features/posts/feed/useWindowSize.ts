import { useEffect, useState } from 'react';
import type { WindowSize } from './postHeight.records.ts';

const measure = (): WindowSize => ({ innerWidth, innerHeight });

/** Asked at every render, the browser would lay the page out each time. */
export function useWindowSize(): WindowSize {
  const [size, setSize] = useState(measure);
  useEffect(() => {
    // Only the width counts: a phone's height changes with its address bar, in every scroll.
    const follow = () => setSize((last) => (last.innerWidth === innerWidth ? last : measure()));
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, []);
  return size;
}
