/*
 * Takes the hook through a failed fetch and then a successful one, checking both the page's text
 * and the number of fetches.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createLazyPart } from './lazyPart.ts';

it('leaves the page as it is while a part cannot be fetched, and tries again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const load = vi
    .fn()
    .mockRejectedValueOnce(new TypeError('offline'))
    .mockResolvedValue({ it: 'Ecco' });
  const usePart = createLazyPart<{ it: string }>(load);
  const Page = ({ needed = true }: { needed?: boolean }) => <p>Pagina {usePart(needed)?.it}</p>;
  const page = render(<Page needed={false} />);
  expect(load).not.toHaveBeenCalled();
  await act(async () => page.rerender(<Page />));
  expect(screen.getByText('Pagina')).toBeVisible();
  // Two pages that ask together share one pending fetch. The first page's effect does not run
  // again, so only these two get the text.
  await act(async () => {
    render(<Page />);
    render(<Page />);
  });
  expect(screen.getAllByText('Pagina Ecco')).toHaveLength(2);
  expect(load).toHaveBeenCalledTimes(2);
});
