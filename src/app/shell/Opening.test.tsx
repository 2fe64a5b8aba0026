/*
 * Checks that `Opening` first shows its text alone and adds the retry button once eight seconds
 * have passed without the page's code.
 */
import { act, render, screen } from '@testing-library/react';
import { lazy } from 'react';
import { expect, it, vi } from 'vitest';
import { Opening } from './Opening.tsx';

it('offers a fresh page where the code of a page does not come', async () => {
  vi.useFakeTimers();
  // This promise never settles, so the fallback stays up throughout.
  const Page = lazy(() => new Promise<never>(() => {}));
  await act(async () => {
    render(
      <Opening>
        <Page />
      </Opening>,
    );
  });
  expect(screen.getByText('Apertura della pagina…')).toBeVisible();
  expect(screen.queryByRole('button')).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(8000));
  vi.useRealTimers();
  expect(screen.getByRole('button', { name: 'Connessione lenta. Riprova' })).toBeVisible();
});
