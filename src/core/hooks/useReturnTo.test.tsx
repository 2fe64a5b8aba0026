/*
 * Turns a page whose old element gives way to a placeholder, then checks that scroll and focus
 * land on its replacement.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { useReturnTo } from './useReturnTo.ts';

it('goes on from the beginning of a page that had to be read first', () => {
  const scroll = vi.fn<() => void>();
  HTMLElement.prototype.scrollIntoView = scroll;
  let arrive = () => {};
  function List() {
    const [page, setPage] = useState<number | null>(1);
    const { ref, leave } = useReturnTo<HTMLDivElement>();
    arrive = () => setPage(2);
    if (!page) return <p>Un momento</p>;
    const turn = () => {
      leave();
      // The placeholder unmounts the `div`; were the same element kept, the hook would do nothing.
      setPage(null);
    };
    return (
      <>
        <div ref={ref}>Pagina {page}</div>
        <button type="button" onClick={turn}>
          Avanti
        </button>
      </>
    );
  }
  render(<List />);
  // `fireEvent.click` moves no focus, so the button takes it first and loses it on unmounting.
  screen.getByRole('button').focus();
  expect(scroll).not.toHaveBeenCalled();
  fireEvent.click(screen.getByRole('button'));
  act(arrive);
  expect(document.activeElement).toBe(screen.getByText('Pagina 2'));
  expect(scroll.mock.contexts).toEqual([screen.getByText('Pagina 2')]);
});
