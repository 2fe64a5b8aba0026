/*
 * Runs the cache from loading through leases down to files and keys, on a device whose files and
 * secrets the tests inspect and damage. Each openApp acts as a new start of the page, so what a
 * later one reads must have come from the device.
 */
import { expect, it, vi } from 'vitest';
import { openDevice } from '../storage.fixtures.ts';

const account = { provider: 'supabase', projectId: 'ref', accountId: 'giulia' };
const worker = { ...account, contextType: 'worker', contextId: 'w1', formatVersion: 1 } as const;

async function openApp() {
  // Accounts and open leases live in module variables, which a second start must not inherit.
  vi.resetModules();
  const { loadPresentationCache } = await import('./presentationCache.ts');
  const store = await loadPresentationCache({ projectId: 'ref' });
  // Loading never rejects, so without this check a store that keeps nothing could pass for one
  // with missing copies.
  expect(store.supported).toBe(true);
  const lease = store.bind(worker, { isCurrent: () => true });
  const home = (key: string) => ({ domain: 'home', key });
  return {
    store,
    read: async (key: string) => {
      const found = await lease.read(home(key));
      return found && 'value' in found ? found.value : null;
    },
    write: (key: string, value: unknown) => lease.write({ ...home(key), value }),
    remove: (key: string) => lease.remove(home(key)),
  };
}

it.each(['ios', 'android'] as const)('keeps copies on %s until the account goes', async (os) => {
  const { files, secrets } = openDevice(os);
  const app = await openApp();
  expect(await app.read('all')).toBeNull();
  expect(await app.write('all', 'Perché no?')).toBe(true);
  expect(await app.write('jobs', 2)).toBe(true);
  expect(await app.write('all', 'Però')).toBe(true);
  const later = await openApp();
  expect(await later.read('all')).toBe('Però');
  expect([...files.values()].join()).not.toMatch(/Perché|Però/);
  // One index and the records of all and jobs; the second write of all replaced its file.
  expect(files.size).toBe(3);

  expect(await later.remove('all')).toBe(true);
  expect(await later.read('all')).toBeNull();
  expect(await later.read('jobs')).toBe(2);
  await later.store.purgeAccount(account);
  expect([files.size, secrets.size]).toEqual([0, 0]);
});

it('a shell killed while writing loses that copy only', async () => {
  const { files } = openDevice('android');
  const app = await openApp();
  for (const key of ['all', 'jobs']) await app.write(key, key);
  // Fifty characters are too few for a whole record or index, so what remains is not valid JSON.
  // The index is written before its record, which makes the last name ending in .json that of
  // jobs.
  const cut = (end: string) => {
    const name = [...files.keys()].findLast((name) => name.endsWith(end))!;
    files.set(name, files.get(name)!.slice(0, 50));
  };
  cut('.json');
  cut('.index.json');
  // With the index unreadable, this write rebuilds the list from the files: all is kept, the cut
  // jobs is deleted, and work is added, which gives the two entries expected below.
  expect(await app.write('work', 'work')).toBe(true);
  expect(await Promise.all(['all', 'jobs', 'work'].map(app.read))).toEqual(['all', null, 'work']);
  const index = [...files.keys()].find((name) => name.endsWith('.index.json'))!;
  expect(JSON.parse(files.get(index)!).entries).toHaveLength(2);
});

it('a full disk and a broken key are no more than a missing copy', async () => {
  const { plugins, secrets } = openDevice('android');
  const app = await openApp();
  await app.write('all', 'old');
  const { writeFile } = plugins;
  plugins.writeFile = () => {
    throw new Error('full');
  };
  expect(await app.write('jobs', 1)).toBe(false);
  expect(await app.read('all')).toBe('old');
  plugins.writeFile = writeFile;
  const [name] = [...secrets.keys()];
  // Well formed except for its length: 31 bytes where the adapter demands 32.
  secrets.set(name!, JSON.stringify({ version: 1, id: 'a', key: btoa('x'.repeat(31)) }));
  expect(await app.read('all')).toBeNull();
  expect(await app.write('all', 'new')).toBe(false);
});
