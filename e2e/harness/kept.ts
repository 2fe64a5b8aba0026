import { expect, type Page } from '@playwright/test';
import type { PhoneShell } from './phoneShell.ts';

/** Everything that the browser keeps of saved screens, as whoever holds the device could read it. */
export const kept = (page: Page) =>
  page.evaluate(async () => {
    const settle = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const database = await settle(indexedDB.open('quillorant-presentation-cache'));
    const store = (name: string) => database.transaction(name).objectStore(name);
    const records = (await settle(store('records').getAll())) as { domain: string }[];
    const keys = await settle(store('keys').count());
    database.close();
    return { keys, domains: records.map(({ domain }) => domain), text: JSON.stringify(records) };
  });

/** The same of a phone, whose shell keeps it in files. */
export function keptByPhone({ files, secrets }: Pick<PhoneShell, 'files' | 'secrets'>) {
  const pages = [...files].filter(([path]) => path.includes('/quillorant-presentation-cache/'));
  const records = pages
    .filter(([path]) => !path.endsWith('.index.json'))
    .map(([, bytes]) => JSON.parse(String(bytes)) as { domain: string });
  return {
    keys: [...secrets.keys()].filter((name) => name.startsWith('presentation_cache:')).length,
    domains: records.map(({ domain }) => domain),
    text: JSON.stringify(records),
  };
}

const drafts = 'quillorant-private-post-drafts';

/** What the device keeps of unsent texts, as whoever holds it could read it. */
export function privateTexts(page: Page, shell?: Pick<PhoneShell, 'files'>) {
  if (shell) {
    const found = [...shell.files].filter(([path]) => path.includes(`/${drafts}/`));
    return JSON.stringify(found.map(([path, bytes]) => [path, String(bytes)]));
  }
  return page.evaluate(async (name) => {
    // Opened too early, it would stand there empty when the application comes to it.
    const known = await indexedDB.databases();
    if (!known.some((one) => one.name === name)) return '[]';
    const settle = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const database = await settle(indexedDB.open(name));
    const rows = await settle(database.transaction('records').objectStore('records').getAll());
    database.close();
    return JSON.stringify(rows);
  }, drafts);
}

/** Waits until what `type` does has reached the device. */
export async function untilKept(
  page: Page,
  shell: Pick<PhoneShell, 'files'> | undefined,
  type: () => Promise<unknown>,
): Promise<void> {
  const before = await privateTexts(page, shell);
  await type();
  await expect.poll(() => privateTexts(page, shell)).not.toBe(before);
}
