import { useEffect, useState } from 'react';
import { firstPage } from '#core/page/firstPage.ts';

/** Whoever cannot see their page still learns what is new. */
const patienceMs = 5000;
let wasShown = false;

/** Whether the first page is on screen: what is of use only beside it waits until then. */
export function useFirstPageShown(): boolean {
  const [isShown, setShown] = useState(wasShown);
  useEffect(() => {
    if (wasShown) return;
    const show = () => {
      wasShown = true;
      setShown(true);
    };
    void firstPage.then(show);
    const timer = setTimeout(show, patienceMs);
    return () => clearTimeout(timer);
  }, []);
  return isShown;
}
