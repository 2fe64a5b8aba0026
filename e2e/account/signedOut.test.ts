/*
 * Leaves a chat message, a job draft and a post unsent, signs out, and checks that the browser
 * keeps only the theme. The first look at the storage proves that there was something to delete;
 * without it, an empty result at the end would mean little. The sign-out begins offline and
 * completes once the network is back.
 */
import { field as chatField, conversationOf, log } from '../chat/conversationSteps.ts';
import { postText } from '../composer/steps.ts';
import {
  expect,
  navigate,
  type Page,
  press,
  setOffline,
  signOut,
  tabBar,
  test,
} from '../harness/index.ts';
import { field as jobField } from '../job-publication/steps.ts';

/** Everything that the browser keeps, as whoever holds the device could read it: name and content. */
const kept = (page: Page) =>
  page.evaluate(async () => {
    const settle = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    const found = [...Object.entries(localStorage), ...Object.entries(sessionStorage)];
    for (const { name } of await indexedDB.databases()) {
      const database = await settle(indexedDB.open(name!));
      for (const store of database.objectStoreNames) {
        const rows = await settle(database.transaction(store).objectStore(store).getAll());
        found.push(...rows.map((row): [string, string] => [store, JSON.stringify(row)]));
      }
      // A connection left open would hold up the application when it wants to delete or upgrade
      // this database.
      database.close();
    }
    // For a cache its name is enough: any cache left over fails the final comparison.
    for (const name of await caches.keys()) found.push([name, 'cache']);
    if (document.cookie) found.push(['cookie', document.cookie]);
    return found;
  });

test('leaves nothing of whoever signs out on the device', async ({ world }) => {
  const { path, write } = await conversationOf(world, 'sara', 'davide');
  await write('Ci vediamo al forno');
  const page = await world.visit({ as: 'sara', path });
  await log(page).getByText('Ci vediamo al forno').waitFor();
  await chatField(page).fill('Porto il lievito');
  await navigate(page, '/NuovaRichiesta');
  await jobField(page, 'title').fill('Aiuto cuoca per un matrimonio');
  await navigate(page, '/Home');
  await postText(page).fill('Oggi sfoglia');
  await tabBar(page).getByRole('link', { name: 'Messaggi' }).click();
  await press(page, 'Salva bozza');

  // What follows the first colon is cut off, so a key like job-draft:1 counts as job-draft.
  const names = async () => new Set((await kept(page)).map(([name]) => name.replace(/:.*/, '')));
  const written = ['job-draft', 'records', 'sizes'];
  await expect.poll(async () => [...(await names())]).toEqual(expect.arrayContaining(written));
  // Without a network its saved copy would stay over a list that has not come yet.
  await world.settle();
  await setOffline(page);
  await signOut(page);
  await press(page, 'Esci ed elimina');
  await page.getByText('Disconnessione non confermata. Riprova.').waitFor();
  // Nothing is pressed after this: the unconfirmed sign-out has to finish by itself.
  await setOffline(page, false);
  await page.getByRole('heading', { name: /comincia dalle persone/ }).waitFor();
  await expect.poll(() => kept(page)).toEqual([['theme', 'system']]);
});
