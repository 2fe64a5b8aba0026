/*
 * A post is followed from its discussion to its removal, and its card is tried out by keyboard. In
 * the first test two people have the same post open and see each other's comments arrive; then its
 * author deletes it, and it must vanish from the other's feed and from its own address. The other
 * tests use one page each, to check that the picture viewer returns the focus and that the
 * controls of a card come in a fixed order, each with a name.
 */
import { desktop, expect, type Locator, loseReply, test } from '../harness/index.ts';
import { readOnTo, say } from './steps.ts';

test('two people talk about a post, and its author takes it back', { tag: '@sparing' }, async ({
  world,
}) => {
  test.slow(true, 'The application starts five times.');
  const [sara, giulia] = await Promise.all([
    world.visit({ as: 'sara' }),
    world.visit({ as: 'giulia' }),
  ]);
  const own = giulia.getByRole('article', { name: 'Post di Giulia Ferrero' }).first();
  await readOnTo(giulia, own);
  await own.getByRole('button', { name: 'Apri post di Giulia Ferrero' }).click();
  await giulia.waitForURL('**/Post?id=*');
  // Path and query are passed on, so that both pages show the same discussion.
  const { pathname, search } = new URL(giulia.url());
  await sara.goto(pathname + search);

  await say(sara, 'Passo domani mattina');
  // Nobody reloads here: each comment has to reach the other page by itself.
  await giulia.getByText('Passo domani mattina', { exact: true }).waitFor();
  await say(giulia, 'Ti aspetto alle nove');
  await sara.getByText('Ti aspetto alle nove', { exact: true }).waitFor();

  // Found by its text, so the question about deleting is answered in the same comment and not in a
  // neighbouring one.
  const hers = sara.getByRole('listitem').filter({ hasText: 'Passo domani mattina' });
  await hers.getByRole('button', { name: 'Opzioni commento' }).click();
  await sara.getByRole('menuitem', { name: 'Elimina' }).click();
  await hers.getByRole('button', { name: 'Sì' }).click();
  await sara.getByText('Passo domani mattina', { exact: true }).waitFor({ state: 'detached' });

  await sara.goto('/Home');
  // '?id=' has four characters, so '?id=abc' leaves 'abc' and the card is '#post-abc'. This relies
  // on the id being the only parameter.
  const listed = sara.locator(`#post-${search.slice('?id='.length)}`);
  // The card must really be in her feed before the deletion, or the later wait for its
  // disappearance would succeed at once and prove nothing.
  await readOnTo(sara, listed);
  const post = giulia.getByRole('article');
  await post.getByRole('button', { name: 'Altre azioni del post' }).click();
  await post.getByRole('button', { name: 'Azioni post' }).click();
  await giulia.getByRole('menuitem', { name: 'Elimina' }).click();
  // Set up just before the confirmation, so that it hits the deletion. The author must still
  // arrive at Home although the reply is lost.
  await loseReply(giulia, 'manage_post');
  await post.getByRole('button', { name: 'Sì' }).click();
  await giulia.waitForURL('**/Home');
  await listed.waitFor({ state: 'detached' });
  await sara.goto(pathname + search);
  await sara.getByText('Post non disponibile').waitFor();
  await expect(sara.getByRole('article')).toHaveCount(0);
});

test('pictures of a post open over the page and give the focus back', async ({ world }) => {
  const page = await world.visit({ as: 'sara' });
  // Matches the label of a lone picture. Where there are several, they are called 'Apri immagine 1
  // di 2 del post' and so on, which does not contain this name.
  const pictures = page.getByRole('button', { name: 'Apri immagine del post' });
  await readOnTo(page, pictures);
  // By its post: a picture further up may arrive later, and would then be the first.
  const id = await page.getByRole('article').filter({ has: pictures }).first().getAttribute('id');
  const picture = page.locator(`#${id}`).locator(pictures);
  // Opened by key from a known element, so it is clear where the focus has to return.
  await picture.focus();
  await page.keyboard.press('Enter');
  const viewer = page.getByRole('dialog', { name: 'Visualizzazione immagini' });
  await viewer.getByRole('img', { name: 'Immagine del post' }).waitFor();
  await page.keyboard.press('Escape');
  await viewer.waitFor({ state: 'detached' });
  await expect(picture).toBeFocused();
});

test('every action of a card has a name and is reached by keyboard', async ({ world }) => {
  const page = await world.visit({ as: 'sara', size: desktop });
  const post = page.getByRole('article', { name: 'Post di Ferrero Legno' }).first();
  // The walk below begins with whatever has the focus, so this sets the first name of the expected
  // list.
  await post.getByRole('button', { name: 'Apri post di Ferrero Legno' }).focus();
  // Parts of labels that must be there before the walk starts. A control that came later would be
  // missing from the list or shift its order.
  for (const name of [
    'Apri immagine 2 di 2',
    'Apri Stories',
    'Nessun Reel',
    'Messaggio all’autore',
  ]) {
    await post.getByRole('button', { name }).waitFor();
  }
  /** The names of what the keys lead to, until they lead out of the element. */
  async function namesIn(element: Locator, keyAfter: (name: string) => string): Promise<string[]> {
    const names: string[] = [];
    for (;;) {
      // Runs in the page and gives null once the focus is outside the element. The aria-label goes
      // before the text, as it does for assistive technology.
      const name = await element.evaluate((around) => {
        const { activeElement: focused } = document;
        return around.contains(focused)
          ? (focused!.getAttribute('aria-label') ?? focused!.textContent)
          : null;
      });
      // A name seen before ends the walk too, so a focus that goes round in circles cannot keep it
      // running forever. Two controls with the same name would therefore cut the list short and
      // fail the comparison.
      if (name === null || names.includes(name)) return names;
      names.push(name);
      await page.keyboard.press(keyAfter(name));
    }
  }
  const more = 'Altre azioni del post';
  // Enter on the button for further actions unfolds them, and the walk goes on at 'Richiudi azioni
  // del post'. Tab would pass by without showing them.
  expect(await namesIn(post, (name) => (name === more ? 'Enter' : 'Tab'))).toEqual([
    'Apri post di Ferrero Legno',
    'Apri Stories dell’autore',
    'Apri profilo di Ferrero Legno',
    'Pubblico del Post: Tutti',
    'Nessun Reel visibile dell’autore',
    'Messaggio all’autore',
    '@marco.bellandi',
    'Apri immagine 1 di 2 del post',
    'Apri immagine 2 di 2 del post',
    'Rimuovi like',
    'Mostra persone a cui piace',
    'Apri commenti (1)',
    'Riposta',
    more,
    'Richiudi azioni del post',
    'Condividi post',
    'Salva post',
    'Azioni post',
  ]);
  await post.getByRole('button', { name: 'Azioni post' }).press('Enter');
  const menu = page.getByRole('menu');
  // An arrow moves the focus a moment after the key.
  for (const name of ['Copia link', 'Salva post', 'Nascondi', 'Segnala post']) {
    await expect(menu.getByRole('menuitem', { name })).toBeFocused();
    await page.keyboard.press('ArrowDown');
  }
});
