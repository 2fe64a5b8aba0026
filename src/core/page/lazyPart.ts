import { useEffect, useState } from 'react';

/**
 * A hook that fetches the code of a part which its page can do without. It gives null until the code
 * is there: should that fail, the page stands, and whoever needs the part next tries again.
 */
export function createLazyPart<M extends object>(load: () => Promise<M>) {
  let loaded: M | null = null;
  let loading: Promise<M | null> | null = null;

  async function fetchPart(): Promise<M | null> {
    try {
      loaded = await load();
    } catch (error) {
      console.warn('part of a page not loaded:', error);
    }
    loading = null;
    return loaded;
  }

  return function useLazyPart(isNeeded: boolean): M | null {
    const [part, setPart] = useState(loaded);
    const isMissing = isNeeded && !part;
    useEffect(() => {
      if (!isMissing) return;
      loading ??= fetchPart();
      void loading.then(setPart);
    }, [isMissing]);
    return part;
  };
}
