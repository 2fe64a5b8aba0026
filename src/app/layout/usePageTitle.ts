import { type RefObject, useEffect } from 'react';
import { afterPaint } from '#core/page/motion.ts';
import { productName, productSlogan } from '#core/release/product.ts';

/** What names a page: its heading, or a name that it carries where that one greets or is missing. */
const named = '[data-page-name], h1';
const comesAndGoes = { childList: true, attributeFilter: ['hidden', 'inert'] };

function nameOn(page: HTMLElement): HTMLElement | undefined {
  return [...page.querySelectorAll<HTMLElement>(named)].find((one) => {
    // Pages that were left stay behind the one on screen, or before it until it has something to show.
    const left = one.closest('[hidden], [inert]');
    // An open menu makes the whole page inert.
    return !left || left.contains(page);
  });
}

/** Names the browser's tab, and with it the entries of its history, after the page on screen. */
export function usePageTitle(pageRef: RefObject<HTMLElement | null>, pageKey: string): void {
  useEffect(() => {
    const page = pageRef.current!;
    let isLeft = false;
    const observer = new MutationObserver(write);
    function write(): void {
      observer.disconnect();
      const shown = nameOn(page);
      const name = shown?.dataset.pageName ?? shown?.textContent?.trim();
      if (!shown || !name) {
        // A page that is still being read has no heading yet.
        observer.observe(page, { ...comesAndGoes, subtree: true });
        return;
      }
      document.title = `${name} · ${productName}`;
      // The heading may say more once more is known. What else moves on a long page is not looked at.
      const isHeading = !shown.dataset.pageName;
      observer.observe(shown, { ...comesAndGoes, subtree: isHeading, characterData: isHeading });
      for (let one = shown; one !== page; one = one.parentElement!) {
        observer.observe(one.parentElement!, comesAndGoes);
      }
    }
    void afterPaint().then(() => {
      if (!isLeft) write();
    });
    return () => {
      isLeft = true;
      observer.disconnect();
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- every page has its own name
  }, [pageRef, pageKey]);

  useEffect(() => () => void (document.title = `${productName} · ${productSlogan}`), []);
}
