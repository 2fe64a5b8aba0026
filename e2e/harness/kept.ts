import type { Page } from '@playwright/test';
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
