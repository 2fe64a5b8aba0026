/*
 * Checks both sides of shellPlugin: in a browser a call rejects, and inside a shell answers,
 * failures and events come through. The second test calls openShell before its imports, because
 * that resets the modules and puts a double in place of the bridge.
 */
import { expect, it } from 'vitest';
import { openShell } from './shell.fixtures.ts';

it('refuses in a browser without loading the bridge', async () => {
  const { secureStore } = await import('./secureStore.ts');
  await expect(secureStore.get({ key: 'a' })).rejects.toThrow('NATIVE_SHELL_REQUIRED');
});

it('speaks with the plugins of the shell: answers, failures and events', async () => {
  const shell = openShell('android', {
    VeskSecureSessionStore: {
      get: ({ key }: { key: string }) => ({ value: `of ${key}` }),
      remove: () => {
        throw new Error('locked');
      },
    },
    App: {},
  });
  const { nativePlatform } = await import('./platform.ts');
  const { secureStore } = await import('./secureStore.ts');
  const { appPlugin } = await import('./appPlugin.ts');
  expect(nativePlatform()).toBe('android');
  expect(await secureStore.get({ key: 'a' })).toEqual({ value: 'of a' });
  await expect(secureStore.remove({ key: 'a' })).rejects.toThrow('locked');

  const seen: boolean[] = [];
  // The `App` double can be empty: openShell answers addListener itself, for any plugin.
  const listener = await appPlugin.addListener('appStateChange', (s) => seen.push(s.isActive));
  shell.send('App', 'appStateChange', { isActive: false });
  await listener.remove();
  shell.send('App', 'appStateChange', { isActive: true });
  // The second event came after `remove`, so only the first was seen.
  expect(seen).toEqual([false]);
});
