import type { ReactNode } from 'react';
import { jsx } from 'react/jsx-runtime';
import { afterPaint } from '#core/page/motion.ts';
import { drawStill } from '#ui/drawStill.ts';
import type { ColdPage } from './coldPage.ts';
import { setEarlyPage } from './earlyPage.ts';

type Draw = (content: ReactNode, place: Element) => () => void;

/** Home is how most starts begin, and the only page that is made to be drawn without React. */
export async function loadDraw(domain: string): Promise<Draw> {
  return domain === 'home' ? drawStill : (await import('./drawWithReact.ts')).drawWithReact;
}

/** Shows a page that was read until the application is loaded, which then takes it over. */
export async function paintEarlyPage(accountId: string, cold: ColdPage, draw: Draw): Promise<void> {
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
  let end: () => void;
  try {
    end = draw(jsx(page.View, { saved: page, displayName: cold.displayName }), layer);
  } catch (error) {
    // Nobody else knows of the layer yet: it would cover the application for good.
    layer.remove();
    cold.dispose();
    throw error;
  }

  const stopWatching = cold.subscribe(() => cold.read() ?? close());
  function close(): void {
    stopWatching();
    setEarlyPage(null);
    layer.remove();
    end();
  }
  setEarlyPage({ accountId, cold, painted: page, close });
  await afterPaint();
}
