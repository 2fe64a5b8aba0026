/** Asked about a step through the browser's history: true holds it, and `proceed` takes it later. */
type Holder = (proceed: () => void) => boolean;

const holders = new Set<{ holder: Holder; index: number | null }>();
let isUndoing = false;

/** The router numbers its entries. */
function historyIndex(): number | null {
  const { idx } = (history.state ?? {}) as { idx?: unknown };
  return typeof idx === 'number' ? idx : null;
}

/** The browser has moved already, so a held step is undone before the router hears of either move. */
function onStep(event: PopStateEvent): void {
  if (isUndoing) {
    isUndoing = false;
    event.stopImmediatePropagation();
    return;
  }
  const now = historyIndex();
  for (const { holder, index } of holders) {
    const delta = now === null || index === null ? 0 : now - index;
    if (delta === 0 || !holder(() => history.go(delta))) continue;
    event.stopImmediatePropagation();
    isUndoing = true;
    history.go(-delta);
    return;
  }
}

/** Must be called before the router starts to listen. */
export function watchHistory(): () => void {
  window.addEventListener('popstate', onStep);
  return () => window.removeEventListener('popstate', onStep);
}

/** Lets a page hold the browser's back and forward away from the present entry. */
export function holdHistory(holder: Holder): () => void {
  const entry = { holder, index: historyIndex() };
  holders.add(entry);
  return () => void holders.delete(entry);
}
