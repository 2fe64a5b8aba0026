/*
 * Mounts the signed-in frame in a memory router and checks it from outside, through roles,
 * accessible names, scroll offsets and the router's location. Most tests start with renderLayout,
 * which hands back the router, the main scroll container and a mocked switch callback, and then
 * drive the page with user events or navigation. The queries use the Italian texts of the
 * interface, so a reworded label breaks them even if the behaviour stays the same.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { use, useEffect } from 'react';
import { describe, expect, it } from 'vitest';
import { PagePresentationContext, useOwnerChrome } from '#core/page/layoutContexts.ts';
import { getNavigationHistory } from '#core/routing/navigationHistory.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { contextsOf, renderLayout } from './layout.fixtures.tsx';

/**
 * queryByRole throws when several elements match, so this also demands that at most one link is
 * marked as the current page.
 */
const currentTab = () => screen.queryByRole('link', { current: 'page' })?.textContent;
const profileSelect = () => screen.queryByRole('combobox', { name: 'Profilo attivo' });
const backControl = () => screen.queryByRole('button', { name: 'Torna alla schermata precedente' });

describe('the active profile', () => {
  it('switches from the header, and asks an open draft first', async () => {
    const { onSwitchContext } = renderLayout('/Home');
    // A placeholder until the listener below stores the real continuation. If no request were
    // sent, calling it would do nothing and the last assertion would fail.
    let proceed = () => {};
    // Plays the part of an open draft: it cancels the event and keeps detail.proceed, so the
    // switch is held until the test lets it go on.
    const stop = onWindowEvent('vesk:request-draft-navigation', (detail, event) => {
      event.preventDefault();
      proceed = detail.proceed;
    });
    await userEvent.selectOptions(profileSelect()!, 'Officine Rossi');
    expect(onSwitchContext).not.toHaveBeenCalled();
    proceed();
    expect(onSwitchContext).toHaveBeenCalledWith({ target: { value: 'company:company-1' } });
    // A window listener outlives the rendered tree; left in place it would hold back navigation in
    // later tests too.
    stop();
  });

  it('switches between companies also without a worker profile', () => {
    const companies = [
      { id: 'company-1', name: 'Officine Rossi' },
      { id: 'company-2', name: 'Rossi Verniciature' },
    ];
    // Without a worker profile no worker option precedes the companies, so the option names must
    // equal the input list, in the same order.
    renderLayout('/Home', { contexts: contextsOf('company', { workerProfile: null, companies }) });
    const names = within(profileSelect()!).getAllByRole('option');
    expect(names.map(({ textContent }) => textContent)).toEqual(companies.map(({ name }) => name));
  });

  it.each([
    ['a person without a company', { companies: [] }],
    ['whoever has one company and no worker profile', { workerProfile: null }],
  ])('%s has nothing to switch', (_name, change) => {
    // Each row leaves exactly one identity: the worker profile when companies is empty, the
    // default company when workerProfile is null. A single choice renders no select at all, not a
    // disabled one.
    renderLayout('/Home', { contexts: contextsOf('company', change) });
    expect(profileSelect()).toBeNull();
  });
});

it('marks the tab of the address while the page before it is still shown', () => {
  const home = { pathname: '/Home', search: '', hash: '', state: null, key: 'home' };
  // The address is /Messaggi while the presented page is /Home. The tab and the recorded history
  // must follow the address, but the chat attribute on main must follow the presented page.
  renderLayout('/Messaggi', { presentationLocation: home });
  expect(currentTab()).toBe('Messaggi');
  expect(screen.getByRole('main')).not.toHaveAttribute('data-chat-shell-content');
  expect(getNavigationHistory().entries.map(({ href }) => href)).toEqual(['/Messaggi']);
});

it('hands the header’s controls to one’s own profile', async () => {
  const Cover = () => <div data-testid="cover">{useOwnerChrome()}</div>;
  const { router } = renderLayout('/ProfiloLavoratore', {
    pendingConnectionsCount: 3,
    children: <Cover />,
  });
  expect(screen.queryByRole('banner')).toBeNull();
  const cover = within(screen.getByTestId('cover'));
  // The count of 3 appears in the label and also turns the target into the received view; with a
  // count of 0 the path would be plain /Network.
  await userEvent.click(cover.getByRole('button', { name: 'Collegamenti: 3 richieste ricevute' }));
  expect(router.state.location).toMatchObject({ pathname: '/Network', search: '?view=received' });
});

it('leads back to one’s own page from the preview of it, for as long as it is registered', async () => {
  function Preview() {
    const presentation = use(PagePresentationContext);
    // Whatever register returns becomes the effect's cleanup, so the registration ends with the
    // component that made it.
    useEffect(() => presentation?.register('own'), [presentation]);
    return null;
  }
  const { router } = renderLayout('/GestioneAzienda', {
    contexts: contextsOf('company'),
    children: <Preview />,
  });
  expect(screen.queryByRole('banner')).toBeNull();
  // The router starts with a single entry, so there is no earlier page to return to and the
  // control has to use its fallback, which a registered preview changes from /Home to the owner's
  // path.
  await userEvent.click(backControl()!);
  expect(router.state.location.pathname).toBe('/GestioneAzienda');
});

it('opens the menu by keyboard, closes with Escape and gives the focus back', async () => {
  const person = userEvent.setup();
  const { router } = renderLayout('/Home');
  const button = screen.getByRole('button', { name: 'Apri menu' });
  button.focus();
  await person.keyboard('{Enter}');
  // The menu is loaded lazily, so the first opening has to be awaited.
  const menu = await screen.findByRole('dialog', { name: 'Menu principale' });
  expect(menu).toHaveAccessibleDescription('Navigazione e impostazioni del profilo attivo.');
  await person.keyboard('{Escape}');
  await waitFor(() => expect(button).toHaveFocus());

  // Enter works here without another focus call only because closing gave the focus back to the
  // button.
  await person.keyboard('{Enter}');
  await person.click(screen.getByRole('button', { name: 'Profilo & Identità' }));
  await person.click(screen.getByRole('button', { name: 'Progressi' }));
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(router.state.location.pathname).toBe('/Gamification');
});

it.each([
  ['worker', 'owner', true, 'Post, Story, Flash Reel'],
  ['worker', 'owner', false, 'Post'],
  ['company', 'recruiter', true, 'Post, Story, Flash Reel, Pubblica lavoro'],
  ['company', 'viewer', true, 'Post'],
] as const)(
  'a %s %s may create (stories served: %s): %s',
  async (type, role, ephemeralReady, all) => {
    // Role and ephemeralReady both count: a company viewer gets only Post although stories are
    // served, and a worker owner loses Story and Flash Reel when they are not.
    const contexts = contextsOf(type, { role });
    const { router } = renderLayout('/Home', { contexts, ephemeralReady });
    await userEvent.click(screen.getByRole('button', { name: 'Crea contenuto' }));
    const entries = await screen.findAllByRole('menuitem');
    expect(entries.map(({ textContent }) => textContent).join(', ')).toBe(all);
    // Post comes first in each row, so the first entry leads to the same page in all four cases.
    await userEvent.click(entries[0]!);
    expect(router.state.location.pathname).toBe('/CreaPost');
  },
);

it('keeps each page’s scroll position, and takes the one that a closed post hands back', async () => {
  const { router, main } = renderLayout('/Cerca', { postReturnOrigin: 'origin' });
  main.scrollTop = 420;
  // Assigning scrollTop in a simulated DOM sends no scroll event, so the test fires one to have
  // the offset noticed.
  fireEvent.scroll(main);
  await act(() => router.navigate('/Cerca?q=1'));
  expect(main.scrollTop).toBe(0);
  await act(() => router.navigate('/Cerca'));
  expect(main.scrollTop).toBe(420);
  // The returned offset counts only if postOrigin equals the layout's postReturnOrigin: 'another'
  // leaves the page at 0, while 'origin' takes it to 1200.
  const comeBack = (returnScrollY: number, postOrigin = 'origin') =>
    act(() => router.navigate('/Cerca?q=2', { state: { postOrigin, returnScrollY } }));
  await comeBack(1200, 'another');
  expect(main.scrollTop).toBe(0);
  // Leaves /Cerca?q=2 first, so that the second return is again an arrival from another page.
  await act(() => router.navigate('/Cerca'));
  await comeBack(1200);
  expect(main.scrollTop).toBe(1200);
});

it('locks what would get in the way of a switch under way, and says when it failed', () => {
  renderLayout('/Home', { busy: true, error: 'Cambio profilo non riuscito. Riprova.' });
  expect(screen.getByRole('alert')).toHaveTextContent('Cambio profilo non riuscito. Riprova.');
  expect(profileSelect()).toBeDisabled();
});
