import { type RefObject, useEffect } from 'react';
import { afterPaint } from '#core/page/motion.ts';
import { productName, productSlogan } from '#core/release/product.ts';

/** What names a page: its heading, or a name that it carries where that one greets or is missing. */
const named = '[data-page-name], h1';

function nameIn(page: HTMLElement): string {
  // Pages that were left stay behind the one on screen, or before it until it has something to show.
  const shown = [...page.querySelectorAll<HTMLElement>(named)].find(
    (one) => !one.closest('[hidden], [inert]'),
  );
  return shown?.dataset.pageName ?? shown?.textContent?.trim() ?? '';
}

/** Names the browser's tab, and with it the entries of its history, after the page on screen. */
export function usePageTitle(pageRef: RefObject<HTMLElement | null>, pageKey: string): void {
  useEffect(() => {
    const page = pageRef.current!;
    let isLeft = false;
    const observer = new MutationObserver(write);
    function write(): void {
      const name = nameIn(page);
      if (!name) return;
      observer.disconnect();
      document.title = `${name} · ${productName}`;
    }
    void afterPaint().then(() => {
      if (isLeft) return;
      // A page that is still being read has no heading yet.
      observer.observe(page, {
        childList: true,
        subtree: true,
        attributeFilter: ['hidden', 'inert'],
      });
      write();
    });
    return () => {
      isLeft = true;
      observer.disconnect();
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- every page has its own name
  }, [pageRef, pageKey]);

  useEffect(() => () => void (document.title = `${productName} · ${productSlogan}`), []);
}
