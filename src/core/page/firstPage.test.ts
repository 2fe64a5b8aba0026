/*
 * Checks that `firstPage` settles only once a page is marked ready and no saved page covers it.
 * The promise belongs to the module and settles once, so another test of it would need fresh
 * modules.
 */
import { expect, it, vi } from 'vitest';
import { firstPage, watchFirstPage } from './firstPage.ts';

it('counts a visitor’s page, which has no frame around it, once no saved page lies over it', async () => {
  const shown = vi.fn();
  void firstPage.then(shown);
  const saved = document.body.appendChild(document.createElement('div'));
  saved.dataset.cachedPresentationLayer = '';
  const stop = watchFirstPage();
  const page = document.createElement('main');
  page.dataset.persistentPageReady = 'true';
  document.body.append(page);
  // Leaves time for a settling that comes too early to show.
  await new Promise((end) => setTimeout(end, 50));
  expect(shown).not.toHaveBeenCalled();
  saved.removeAttribute('data-cached-presentation-layer');
  await vi.waitFor(() => expect(shown).toHaveBeenCalled());
  stop();
});
