/*
 * Checks that the document title follows the visible page while a left, hidden one stays before it
 * in the DOM.
 */
import { render, waitFor } from '@testing-library/react';
import { type ReactNode, useRef } from 'react';
import { expect, it } from 'vitest';
import { usePageTitle } from './usePageTitle.ts';

function Tab({ children }: { children: ReactNode }) {
  const page = useRef<HTMLDivElement>(null);
  usePageTitle(page, '/page');
  return <main ref={page}>{children}</main>;
}

it('names the tab after the page on screen, also when its heading says more later', async () => {
  const left = (
    <section key="left" hidden>
      <h1>Messaggi</h1>
    </section>
  );
  const { rerender } = render(<Tab>{left}</Tab>);
  // The rows change text under the same key, then the element, then swap the heading for an
  // attribute. The page key stays the same, so later titles depend on the mutation observer.
  const pages: [ReactNode, string][] = [
    [<h1 key="own">Caricamento</h1>, 'Caricamento'],
    [<h1 key="own">Archivio</h1>, 'Archivio'],
    [<article key="other">{<h1>Ferrero Legno</h1>}</article>, 'Ferrero Legno'],
    [<article key="other" data-page-name="Home" />, 'Home'],
  ];
  for (const [page, name] of pages) {
    rerender(<Tab>{[left, page]}</Tab>);
    await waitFor(() => expect(document.title).toBe(`${name} · Quillorant`));
  }
});
