import '@testing-library/jest-dom/vitest';
import { afterAll, afterEach, vi } from 'vitest';

if (typeof document !== 'undefined') {
  const { configure } = await import('@testing-library/react');
  // On a busy machine, what takes milliseconds may take seconds.
  configure({ asyncUtilTimeout: 4000 });
}

/**
 * Test files share one environment, which makes them several times faster. Whatever a file may
 * leave behind is put back here, so that no test can depend on another. Modules are kept until the
 * end of their file: a screen that is fetched late must find the contexts that are around it.
 */
afterAll(() => {
  vi.resetModules();
});

afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  if (typeof document === 'undefined') return;
  const { cleanup } = await import('@testing-library/react');
  cleanup();
  document.title = '';
  document.body.replaceChildren();
  for (const { name } of [...document.body.attributes]) document.body.removeAttribute(name);
  for (const { name } of [...document.documentElement.attributes]) {
    document.documentElement.removeAttribute(name);
  }
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, '', '/');
});
