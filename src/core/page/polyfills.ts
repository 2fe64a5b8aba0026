/**
 * What the oldest supported browsers (see the README) lack and the application uses. The entry imports
 * this before all else. Whoever needs another newer call adds it here.
 */

function provide(target: object, name: string, value: unknown): void {
  // `in` also finds inherited members, so whatever the browser has in any form stays untouched.
  if (name in target) return;
  Object.defineProperty(target, name, { value, configurable: true, writable: true });
}

provide(URL, 'parse', (address: string | URL, base?: string | URL) => {
  try {
    return base === undefined ? new URL(address) : new URL(address, base);
  } catch {
    return null;
  }
});

// Relies on `URL.parse`, which the call above has made sure of.
provide(URL, 'canParse', (address: string, base?: string) => URL.parse(address, base) !== null);

if (!('size' in URLSearchParams.prototype)) {
  // `provide` stores a plain value, while this has to be counted at each reading. Repeated names
  // count separately: `a=1&a=2` gives 2.
  Object.defineProperty(URLSearchParams.prototype, 'size', {
    configurable: true,
    get(this: URLSearchParams) {
      return [...this].length;
    },
  });
}

provide(Promise, 'withResolvers', () => {
  let settlers = {};
  // The executor runs synchronously, so `settlers` is filled before the return.
  const promise = new Promise((resolve, reject) => {
    settlers = { resolve, reject };
  });
  return { promise, ...settlers };
});

provide(Map, 'groupBy', <T>(items: Iterable<T>, keyOf: (item: T, index: number) => unknown) => {
  const groups = new Map<unknown, T[]>();
  for (const [index, item] of [...items].entries()) {
    const key = keyOf(item, index);
    // `push` returns the new length, at least 1, so the condition holds only when the key has no
    // group yet.
    if (!groups.get(key)?.push(item)) groups.set(key, [item]);
  }
  return groups;
});

provide(Object, 'groupBy', <T>(items: Iterable<T>, keyOf: (item: T, index: number) => string) =>
  Object.setPrototypeOf(Object.fromEntries(Map.groupBy(items, keyOf)), null),
);

provide(AbortSignal, 'any', (signals: AbortSignal[]) => {
  const joined = new AbortController();
  for (const signal of signals) {
    const abort = () => joined.abort(signal.reason);
    // The first abort decides the reason, as later ones change nothing. Passing the joined signal
    // also removes the listeners from the other signals once it has aborted.
    if (signal.aborted) abort();
    else signal.addEventListener('abort', abort, { signal: joined.signal });
  }
  return joined.signal;
});

provide(
  Element.prototype,
  'checkVisibility',
  function (this: Element, options?: CheckVisibilityOptions) {
    // An element without layout boxes, as under `display: none`, has no rectangles.
    if (this.getClientRects().length === 0) return false;
    return !options?.visibilityProperty || getComputedStyle(this).visibility === 'visible';
  },
);
