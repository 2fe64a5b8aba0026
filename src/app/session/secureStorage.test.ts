/*
 * Checks the secure session storage against a fake store whose writes hang until the test lets
 * them go. Each test starts its calls without awaiting them, yields one microtask so that the
 * first write reaches the store, then releases it and looks at the promises and the map.
 */
import { expect, it } from 'vitest';
import { createSecureSessionStorage } from './secureStorage.ts';

const projectRef = 'abcdefghijklmnopqrst';

function openStore() {
  const held = new Map<string, string>();
  const waits: (() => void)[] = [];
  const turn = () => new Promise<void>((resolve) => waits.push(resolve));
  let broken = false;
  const storage = createSecureSessionStorage({
    projectRef,
    isNative: true,
    secureStore: {
      async get({ key }) {
        return { value: held.get(key) };
      },
      async set({ key, value }) {
        await turn();
        if (broken) throw new Error('locked');
        held.set(key, value);
      },
      async remove({ key }) {
        held.delete(key);
      },
    },
  });
  return { storage, held, waits, breakIt: () => (broken = true) };
}

it('runs operations in the order of their calls, so that a removal is final', async () => {
  const { storage, held, waits } = openStore();
  const written = storage.setItem('session', 'secret');
  const removed = storage.removeItem('session');
  const read = storage.getItem('session');
  await Promise.resolve();
  // `get` and `remove` take no turn, so this list counts writes alone.
  expect(waits).toHaveLength(1);
  waits[0]!();
  await Promise.all([written, removed]);
  expect(await read).toBeNull();
  // A removal run at once would have met an empty map, and the write released after it would have
  // left `secret` behind.
  expect(held.size).toBe(0);
});

it('goes on after a failure, and keeps its keys apart from those of other projects', async () => {
  const { storage, held, waits, breakIt } = openStore();
  // Put in past the storage, which pins the full name that a key gets.
  held.set(`supabase_auth:${projectRef}:session`, 'kept');
  breakIt();
  const written = storage.setItem('session', 'new');
  const read = storage.getItem('session');
  await Promise.resolve();
  waits[0]!();
  await expect(written).rejects.toThrow('SUPABASE_SECURE_STORAGE_FAILED');
  expect(await read).toBe('kept');
  await expect(storage.getItem('../other')).rejects.toThrow('SUPABASE_STORAGE_KEY_INVALID');
});
