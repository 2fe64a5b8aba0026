import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { ColdPage } from './coldPage.ts';
import { setEarlyPage } from './earlyPage.ts';

/** Shows a page that was read until the application is loaded, which then takes it over. */
export function paintEarlyPage(accountId: string, cold: ColdPage): void {
  const page = cold.read();
  if (!page) {
    cold.dispose();
    return;
  }

  // Only the page inside is inert: an inert cover would let taps through to the live page.
  const cover = document.createElement('div');
  cover.className = 'ql-shield';
  cover.dataset.cachedPresentationLayer = '';
  document.body.append(cover);
  const root = createRoot(cover, {
    onUncaughtError(error) {
      console.warn('saved page: render failed', error);
      close();
      cold.dispose();
    },
  });

  const stopWatching = cold.subscribe(() => cold.read() ?? close());
  function close(): void {
    stopWatching();
    setEarlyPage(null);
    cover.remove();
    // React refuses to unmount one tree while it renders another.
    queueMicrotask(() => root.unmount());
  }
  setEarlyPage({ accountId, cold, painted: page, close });
  flushSync(() => root.render(<page.View saved={page} displayName={cold.displayName} />));
}
