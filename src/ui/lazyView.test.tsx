/*
 * Covers what people see when lazily fetched code fails to arrive: a page shows an alert in its
 * place, and an overlay shows a toast and leaves the page usable. The loaders are mocks that
 * reject a set number of times, so the tests can tell which attempt succeeds.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Suspense, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { lazyOverlay, lazyView } from './lazyView.tsx';
import { ToastHost } from './overlays/toast.tsx';

// A failed load is logged with `console.warn`, which would fill the output here.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

const offline = new TypeError('Failed to fetch dynamically imported module');

it('says that a page did not arrive, and shows it once the network is back', async () => {
  // The first render uses up one rejection and the second render the next, because a failed view
  // is replaced once its message is mounted. The `online` event starts the third load, which
  // succeeds.
  const load = vi
    .fn()
    .mockRejectedValueOnce(offline)
    .mockRejectedValueOnce(offline)
    .mockResolvedValue({ default: () => <h1>Aiuto</h1> });
  const Page = lazyView(load);
  const application = (
    <Suspense fallback="Apertura…">
      <Page />
    </Suspense>
  );
  const first = render(application);
  expect(await screen.findByRole('alert')).toHaveTextContent('Pagina non caricata');
  first.unmount();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await act(async () => render(application));
  expect(screen.getByRole('alert')).toHaveTextContent('Sei offline.');
  await act(async () => window.dispatchEvent(new Event('online')));
  expect(screen.getByRole('heading')).toHaveTextContent('Aiuto');
  expect(load).toHaveBeenCalledTimes(3);
});

// While the browser counts as online, the retry button clicks the element with this class and does
// not fetch the view itself.
it('starts anew as the start itself does, which looks at the files that the browser has kept', async () => {
  const startAgain = vi.fn();
  const start = document.createElement('button');
  start.className = 'ql-start-retry';
  start.onclick = startAgain;
  document.body.append(start);
  const Page = lazyView(vi.fn().mockRejectedValue(offline));
  await act(async () => render(<Page />));
  await userEvent.click(await screen.findByRole('button', { name: 'Riprova' }));
  expect(startAgain).toHaveBeenCalledOnce();
  // A button left behind would be found by later lookups in the same document.
  start.remove();
});

it('leaves a page usable when a sheet does not arrive, and opens it at the next press', async () => {
  const Sheet = lazyOverlay<{ open: boolean; onClose(): void }>(
    vi
      .fn()
      .mockRejectedValueOnce(offline)
      .mockResolvedValue({ default: ({ open }: { open: boolean }) => open && <p>Commenti</p> }),
  );
  function Page() {
    // The refusal calls `onClose`, which sets this back to false, so the second press opens the
    // sheet anew and takes the fresh attempt.
    const [open, setOpen] = useState(false);
    return (
      <>
        <button type="button" onClick={() => setOpen(true)}>
          Apri
        </button>
        <Sheet open={open} onClose={() => setOpen(false)} />
        <ToastHost />
      </>
    );
  }
  const user = userEvent.setup();
  render(<Page />);
  await user.click(screen.getByRole('button', { name: 'Apri' }));
  expect(await screen.findByText('Controlla la connessione e riprova.')).toBeVisible();
  await user.click(screen.getByRole('button', { name: 'Apri' }));
  expect(await screen.findByText('Commenti')).toBeVisible();
});
