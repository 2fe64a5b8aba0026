import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { ColdPage } from './coldPage.ts';
import { setEarlyPage } from './earlyPage.ts';

/** Shows a page that was read until the application is loaded, which then takes it over. */
export async function paintEarlyPage(accountId: string, cold: ColdPage): Promise<void> {
  const page = cold.read();
  if (!page) {
    cold.dispose();
    return;
  }

  const layer = document.createElement('div');
  layer.className = 'ql-shield';
  layer.inert = true;
  layer.dataset.cachedPresentationLayer = '';
  document.body.append(layer);
  const root = createRoot(layer);
  flushSync(() => root.render(<page.View saved={page} displayName={cold.displayName} />));

  const stopWatching = cold.subscribe(() => cold.read() ?? close());
  function close(): void {
    stopWatching();
    setEarlyPage(null);
    layer.remove();
    // React refuses to end one tree while it draws another.
    queueMicrotask(() => root.unmount());
  }
  setEarlyPage({ accountId, cold, painted: page, close });
  await nextPaint();
}

/** A hidden page has no frames. */
const nextPaint = () =>
  new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, 100);
  });
