import '@testing-library/jest-dom/vitest';
import { afterAll, afterEach, vi } from 'vitest';
import { forgetKeptForms } from '#core/data/keptForms.ts';

const page = typeof document === 'undefined' ? null : await import('@testing-library/react');
// On a busy machine, what takes milliseconds may take seconds.
const patience = 8000;
page?.configure({ asyncUtilTimeout: patience });
const { waitFor, waitUntil } = vi;
const patient = (options: Parameters<typeof waitFor>[1]) =>
  typeof options === 'number' ? options : { timeout: patience, ...options };
vi.waitFor = (work, options) => waitFor(work, patient(options));
vi.waitUntil = (work, options) => waitUntil(work, patient(options));
// Large, and often fetched in the middle of a test, whose time is short.
if (page) await import('radix-ui');
const messages = page && (await import('sonner')).toast;

/**
 * The page draws its frames by the clock of the moment in which one was asked for. One that still
 * waits for a fake clock when that ends would never come, and no later test would see another.
 */
const leaveFakeClock = vi.useRealTimers;
vi.useRealTimers = () => {
  if (page && vi.isFakeTimers()) vi.advanceTimersByTime(17);
  return leaveFakeClock.call(vi);
};

/**
 * Test files share one environment, which makes them several times faster. Whatever a file may
 * leave behind is put back here, so that no test can depend on another. Modules are kept until the
 * end of their file: a screen that is fetched late must find the contexts that are around it.
 */
afterAll(() => {
  Object.assign(vi, { useRealTimers: leaveFakeClock, waitFor, waitUntil });
  vi.resetModules();
});

afterEach(async () => {
  // A message that was closed leaves by a timer of its own, which fails between the pages of two files.
  const fading = () => document.querySelector('[data-sonner-toast][data-removed=true]');
  if (page && !vi.isFakeTimers() && fading()) await page.waitForElementToBeRemoved(fading);
  page?.cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  if (!page) return;
  // A message outlives its page, and one that the test's last step asked for comes only with its code.
  await vi.dynamicImportSettled();
  messages?.dismiss();
  document.title = '';
  document.body.replaceChildren();
  for (const { name } of [...document.body.attributes]) document.body.removeAttribute(name);
  for (const { name } of [...document.documentElement.attributes]) {
    document.documentElement.removeAttribute(name);
  }
  forgetKeptForms();
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, '', '/');
});
