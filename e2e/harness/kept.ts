import { expect, type Page } from '@playwright/test';
import type { PhoneShell } from './phoneShell.ts';

/** One store of the browser's databases as text; empty while there is no such database. */
const storeAsText = (page: Page, database: string, store: string) =>
  page.evaluate(
    async ([name, part]) => {
      // Opened too early, it would stand there empty when the application comes to it.
      const known = await indexedDB.databases();
      if (!known.some((one) => one.name === name)) return '[]';
      const settle = <T>(request: IDBRequest<T>) =>
        new Promise<T>((resolve) => {
          request.onsuccess = () => resolve(request.result);
        });
      const opened = await settle(indexedDB.open(name));
      const rows = await settle(opened.transaction(part).objectStore(part).getAll());
      opened.close();
      return JSON.stringify(rows);
    },
    [database, store] as const,
  );

const savedPages = 'quillorant-presentation-cache';

/** Everything that the browser keeps of saved screens, as whoever holds the device could read it. */
export async function kept(page: Page) {
  const text = await storeAsText(page, savedPages, 'records');
  const records = JSON.parse(text) as { domain: string }[];
  const keys = JSON.parse(await storeAsText(page, savedPages, 'keys')) as unknown[];
  return { keys: keys.length, domains: records.map(({ domain }) => domain), text };
}

/** The same of a phone, whose shell keeps it in files. */
export function keptByPhone({ files, secrets }: Pick<PhoneShell, 'files' | 'secrets'>) {
  const pages = [...files].filter(([path]) => path.includes(`/${savedPages}/`));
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
function privateTexts(page: Page, shell?: Pick<PhoneShell, 'files'>) {
  if (shell) {
    const found = [...shell.files].filter(([path]) => path.includes(`/${drafts}/`));
    return JSON.stringify(found.map(([path, bytes]) => [path, String(bytes)]));
  }
  return storeAsText(page, drafts, 'records');
}

/** Waits until what `type` does has reached the device. */
export async function untilKept(
  page: Page,
  shell: Pick<PhoneShell, 'files'> | undefined,
  type: () => Promise<unknown>,
): Promise<void> {
  const before = await privateTexts(page, shell);
  await type();
  // Texts are written in a rhythm, and a file apart from the text that names it: half of it is not kept yet.
  let last = before;
  const isWhole = async () => {
    const now = await privateTexts(page, shell);
    const isStill = now === last;
    last = now;
    return isStill && now !== before;
  };
  await expect.poll(isWhole, { intervals: [1000] }).toBe(true);
}
