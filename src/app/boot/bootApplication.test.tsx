/*
 * Runs the boot code against real addresses in the test page, with the runtime and the root
 * component mocked. The address is set first, then the boot function reads and cleans it, and the
 * tests compare what is left in the location with the options that reached the runtime. Later
 * tests cover starts that fail: which message appears, and when it is held back.
 */
import { render, screen } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ApplicationRuntimeOptions } from './applicationRuntime.ts';

const attempt = '0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11';
const started = vi.fn<(options: ApplicationRuntimeOptions) => Promise<unknown>>();

vi.mock('./applicationRuntime.ts', () => ({
  createSupabaseApplicationRuntime: (options: ApplicationRuntimeOptions) => started(options),
}));
vi.mock('#app/gate/ApplicationRoot.tsx', () => ({ default: () => <p>Applicazione</p> }));

beforeEach(() => {
  started.mockReset().mockResolvedValue({ runtime: { kind: 'supabase' } });
  // The boot code takes the root element without checking for null, so it has to exist before each
  // boot.
  document.body.innerHTML = '<div id="root"></div><button class="ql-start-retry" hidden></button>';
});

async function boot(address: string) {
  history.replaceState(null, '', address);
  const { bootApplication } = await import('./bootApplication.ts');
  bootApplication();
}
const shownAddress = () => location.href.slice(location.origin.length);

// Each row holds the address opened, the address left and the options expected. In the first,
// '//Home?__mobile_preview=1' loses a slash and then the preview parameter, which leaves '/Home'.
// It carries the origin because a bare '//Home' would name another host. An empty options object
// matches any options.
it.each([
  [`${location.origin}//Home?__mobile_preview=1`, '/Home', { spotifyReturn: null }],
  ['/auth/google-calendar?result=success&attempt_id=1', '/DisponibilitaLavoratore', {}],
  [
    `/auth/spotify?spotify_result=success&spotify_attempt=${attempt}`,
    '/auth/spotify',
    { webOAuth: null, spotifyReturn: { callback: true, result: 'success', attempt_id: attempt } },
  ],
  [
    '/auth/supabase?code=1&sb_flow_id=2',
    '/dev-access',
    {
      spotifyReturn: null,
      webOAuth: {
        callbackUrl: 'https://quillorant.test/auth/supabase',
        callback: 'https://quillorant.test/auth/supabase?code=1&sb_flow_id=2',
      },
    },
  ],
  ['/Home?__mobile_preview=1&a=2#x', '/Home?a=2#x', {}],
])('opens %s', async (address, left, options) => {
  await boot(address);
  expect(shownAddress()).toBe(left);
  await screen.findByText('Applicazione');
  expect(started).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(options));
});

it.each([
  ['/auth/google-calendar?result=success', 'Google Calendar'],
  ['/auth/spotify?spotify_result=success', 'Spotify'],
])('stops when the address of %s cannot be cleared', async (address, service) => {
  history.replaceState(null, '', address);
  // Only the first rewrite is refused, so the test's own rewrite has to come before the spy.
  vi.spyOn(history, 'replaceState').mockImplementationOnce(() => {
    throw new Error('refused');
  });
  // The boot helper is not used here: its own replaceState would use up the single refusal.
  const { bootApplication } = await import('./bootApplication.ts');
  bootApplication();
  expect(screen.getByRole('alert').textContent).toBe(
    `Ritorno ${service} non disponibile. Chiudi questa pagina e riapri l’app.`,
  );
  expect(started).not.toHaveBeenCalled();
});

it('serves no backend but its own kind', async () => {
  const { readBackendKind } = await import('./bootApplication.ts');
  expect(readBackendKind({})).toBe('supabase');
  expect(() => readBackendKind({ APP_BACKEND: 'other' })).toThrow('APPLICATION_BACKEND_INVALID');
});

it.each([
  ['nothing arrives', () => Promise.reject(new Error('offline'))],
  [
    'the runtime is of another kind',
    async () => ({ Component: () => null, applicationRuntime: {} }) as never,
  ],
])('says that it could not start when %s', async (_name, load) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { ApplicationLoader } = await import('./ApplicationLoader.tsx');
  render(<ApplicationLoader loadApplication={load} pathname="/Home" />);
  const alert = await screen.findByRole('alert');
  // The heading and the sentence run together because textContent puts no space between elements.
  expect(alert.textContent).toBe(
    'Avvio non disponibileImpossibile avviare l’app. Verifica la configurazione e riprova.',
  );
  expect(alert.hasAttribute('data-application-startup-terminal')).toBe(true);
});

it('says nothing of a start that ends because the person leaves or reloads the page', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await import('./bootApplication.ts');
  // The spy is in place before pageshow is sent, so that a beforeunload listener added in response
  // is recorded and can be called directly below.
  const listening = vi.spyOn(window, 'addEventListener');
  window.dispatchEvent(new Event('pageshow'));
  // Only the browser itself can send this event.
  const [, leave] = listening.mock.calls.findLast(([name]) => name === 'beforeunload')!;
  (leave as (event: object) => void)({ isTrusted: true });
  started.mockRejectedValue(new TypeError('error loading dynamically imported module'));
  await boot('/Home');
  // An alert that must not appear cannot be waited for, so the failed start gets 100 ms in which
  // it could have shown one.
  await new Promise((end) => setTimeout(end, 100));
  expect(screen.queryByRole('alert')).toBeNull();
  // The failure was held back, not dropped: after pagehide the same start shows its alert.
  window.dispatchEvent(new Event('pagehide'));
  await screen.findByRole('alert');
});
