/*
 * Follows one host through its whole life against a fake shell: the page's bar gives way, choices
 * navigate or are held back, a dialog hides the shell's bar, and a refused update brings the
 * page's bar back. The steps build on one another, so their order and the revision numbers matter.
 */
import { act, screen, waitFor } from '@testing-library/react';
import { createRef } from 'react';
import { expect, it, vi } from 'vitest';
import { openShell } from '#core/native/shell.fixtures.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { renderSignedIn } from '../layout.fixtures.tsx';
import { Avatar } from '#ui/marks/Avatar.tsx';
import NativeTabBarHost from './NativeTabBarHost.tsx';

/**
 * Gives null instead of throwing, because the absence of the bar is checked too.
 */
const pageBar = () => screen.queryByRole('navigation', { name: 'Navigazione principale' });

// One test: the bridge keeps the plugin that it met first for the life of the page.
it("gives way to the shell's bar, follows it, and takes over again when it fails", async () => {
  const update = vi.fn((_state: { selected: string; visible: boolean; avatar: string }) => ({
    applied: true,
  }));
  const shell = openShell('ios', {
    VeskNativeTabBar: { open: () => ({ supported: true, lease: 'L1' }), update, close: () => {} },
  });
  const main = document.body.appendChild(document.createElement('main'));
  const router = renderSignedIn(
    <NativeTabBarHost
      mainRef={Object.assign(createRef<HTMLElement>(), { current: main })}
      navigationKey="a"
      activePage="Home"
      getTabPath={(tab) => `/${tab}`}
      onTabClick={() => {}}
      isFullScreenPage={false}
      isMenuOpen={false}
      setIsMenuOpen={() => {}}
      createOptions={{ canCreateEphemeral: false, canPublishWork: false }}
      profileAvatar={<Avatar name="Giulia Rossi" />}
      renderProfileMenu={null}
    />,
  );
  const path = () => router.state.location.pathname;
  // Sends the lease that `open` returned; the controller ignores any other.
  const choose = (tab: string, selectionRevision: number) =>
    act(async () =>
      shell.send('VeskNativeTabBar', 'select', { lease: 'L1', tab, selectionRevision }),
    );
  // The page's bar stays until the shell has applied a visible state.
  expect(pageBar()).toBeVisible();
  await waitFor(() => expect(pageBar()).toBeNull());
  // A portrait without a picture counts as ready with empty pixels; otherwise `visible` would be
  // false.
  expect(update.mock.lastCall![0]).toMatchObject({ selected: 'Home', visible: true, avatar: '' });

  await choose('Lavoro', 1);
  expect(path()).toBe('/Lavoro');
  // A create page repeats the accepted revision instead of raising it. The path stays because both
  // create options are off.
  await choose('CreaStory', 1);
  expect(path()).toBe('/Lavoro');

  let proceed = () => {};
  const stop = onWindowEvent('vesk:request-draft-navigation', (detail, event) => {
    // Holds the navigation back and keeps `proceed` to let it through later.
    event.preventDefault();
    proceed = detail.proceed;
  });
  // A main tab needs a higher revision than the last accepted one.
  await choose('Messaggi', 2);
  expect(path()).toBe('/Lavoro');
  await act(async () => proceed());
  expect(path()).toBe('/Messaggi');
  stop();

  const dialog = document.createElement('div');
  dialog.setAttribute('role', 'dialog');
  document.body.append(dialog);
  await waitFor(() => expect(update.mock.lastCall![0].visible).toBe(false));

  // Set before the dialog goes, since its removal triggers the next update, which must be the
  // refused one.
  update.mockReturnValue({ applied: false });
  dialog.remove();
  await waitFor(() => expect(pageBar()).toBeVisible());
});
