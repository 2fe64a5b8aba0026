import { afterPaint } from './motion.ts';
import { isSavedPageShown } from './windowEvents.ts';

const shown = Promise.withResolvers<void>();

/** Settles when the first live page is on screen. What nobody needs before that is fetched after it. */
export const firstPage: Promise<void> = shown.promise;

/**
 * Settles right after it, for code that nobody has asked for yet: sixty files of it would otherwise be
 * sent ahead of the one that the page itself still lacks.
 */
export const afterFirstPage = firstPage.then(() => new Promise<void>((end) => setTimeout(end)));

/** What pages leave in the document when they show what they are for, or what ended the start. */
const marks = '[data-persistent-page-ready=true], [data-application-startup-terminal]';

/** Belongs to the application's root; returns its end. */
export function watchFirstPage(): () => void {
  const look = () => {
    if (isSavedPageShown() || !document.querySelector(marks)) return;
    observer.disconnect();
    void afterPaint().then(shown.resolve);
  };
  const observer = new MutationObserver(look);
  observer.observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: [
      'data-persistent-page-ready',
      'data-application-startup-terminal',
      'data-cached-presentation-layer',
    ],
  });
  look();
  return () => observer.disconnect();
}
