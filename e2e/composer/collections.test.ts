/*
 * Browser tests of what a reader does with someone else's post: sending it to a person in chat,
 * saving it, hiding it. Posts are put in place by `publishedPost`, and giulia then acts on them
 * through the menu that `pressBehindMore` opens. A lost or failed call is set up before the press
 * it is meant for, because it acts on calls still to come. Whether a repeat did its work twice is
 * read from the recorded calls or from the rows in the backend's database.
 */
import type { Locator, Page } from '@playwright/test';
import {
  expect,
  failCall,
  loseReply,
  navigate,
  press,
  recordCalls,
  setHidden,
  test,
  untilKept,
} from '../harness/index.ts';
import { feedPost, publishedPost } from './steps.ts';

/**
 * Both lookups stay inside `post`, so with several cards on a page the press cannot land on
 * another one. A plain string as `name` matches any part of a button's name, and the click fails
 * if two buttons of the post fit.
 */
async function pressBehindMore(post: Locator, name: string): Promise<void> {
  await post.getByRole('button', { name: 'Altre azioni del post' }).click();
  await post.getByRole('button', { name }).click();
}

const dialog = (page: Page) => page.getByRole('dialog', { name: 'Condividi post' });

test('a share whose reply was lost is repeated from the next dialog, once', async ({ world }) => {
  const { path } = await publishedPost(world, 'sara', 'Corso di intaglio a marzo');
  const page = await world.visit({ as: 'giulia', path });
  await pressBehindMore(page.getByRole('article'), 'Condividi post');
  await dialog(page).getByRole('searchbox').fill('marco');
  await dialog(page).getByRole('button', { name: /Marco/ }).first().click();
  await dialog(page).getByLabel('Messaggio').fill('Ti interessa?');
  const send = dialog(page).getByRole('button', { name: 'Invia', exact: true });
  await expect(send).toBeEnabled();
  // To look something up in another tab.
  await setHidden(page);
  await setHidden(page, false);
  // Recording starts here, after the dialog is filled, so `sent` begins with the first attempt to
  // send. The chat function also serves other actions, hence `only`, which narrows the fault to
  // the call that carries the post.
  const sent = recordCalls(page, 'manage_chat_messages');
  await loseReply(page, 'manage_chat_messages', { only: 'shared_post_id' });
  await send.click();
  await expect(dialog(page)).toContainText('Invio non confermato.');
  await press(page, 'Annulla');

  // The post's menu is still open from the first time, so the button is pressed directly. Going
  // through `pressBehindMore` would look for a closed menu.
  await press(page, 'Condividi post');
  await expect(dialog(page).getByLabel('Messaggio')).toHaveValue('Ti interessa?');
  await press(page, 'Riprova invio');
  await expect(page.getByText('Post condiviso.')).toBeVisible();
  await expect(dialog(page)).toBeHidden();
  const shares = sent.filter((call) => JSON.stringify(call).includes('shared_post_id'));
  // Passes with exactly two calls that are equal in full. One call fails on the length, and a
  // repeat that carried a new identifier would fail on the content.
  expect(shares).toEqual([shares[0], shares[0]]);
});

test('the message of a share outlives the application, and arrives once if only its reply was lost', async ({
  world,
}) => {
  const { id, path } = await publishedPost(world, 'sara', 'Corso di intaglio a marzo');
  const page = await world.visit({ as: 'giulia', path });
  const text = dialog(page).getByLabel('Messaggio');
  await pressBehindMore(page.getByRole('article'), 'Condividi post');
  await dialog(page).getByRole('button', { name: /Marco/ }).first().click();
  await text.fill('Ti interessa?');
  await loseReply(page, 'manage_chat_messages', { only: 'shared_post_id' });
  const send = dialog(page).getByRole('button', { name: 'Invia', exact: true });
  // The reload below would race with the saving of the message, so the click is wrapped until that
  // is done. No phone shell is open here, hence `undefined`.
  await untilKept(page, undefined, () => send.click());
  await expect(dialog(page)).toContainText('Invio non confermato.');
  await page.reload();
  await pressBehindMore(page.getByRole('article'), 'Condividi post');
  await expect(text).toHaveValue('Ti interessa?');
  await dialog(page).getByRole('button', { name: /Marco/ }).first().click();
  await expect(send).toBeEnabled();
  // One more obstacle for the second attempt: a call that mentions "bootstrap" fails once, and the
  // share must still go through.
  await failCall(page, 'manage_chat_messages', { only: '"bootstrap"', times: 1 });
  await send.click();
  await expect(page.getByText('Post condiviso.')).toBeVisible();
  const shares = 'SELECT 1 FROM chat_message WHERE shared_post_id = ?';
  // Two attempts were made and the first one lost merely its reply, so a second row would mean
  // that the message arrived twice.
  expect(world.backend.db.all(shares, id)).toHaveLength(1);
  await press(page, 'Condividi post');
  await expect(text).toHaveValue('');
});

test('a message about a post that is deleted meanwhile is not lost without a word', async ({
  world,
}) => {
  // With sockets blocked the page does not hear of the deletion and learns of it on sending. With
  // sockets open the card disappears by itself while the dialog is up. The post is removed in
  // either round, so the next one needs a new post and a new page.
  for (const blockSockets of [true, false]) {
    const post = await publishedPost(world, 'sara', 'Corso di intaglio a marzo');
    const page = await world.visit({ as: 'giulia', blockSockets });
    const card = feedPost(page, 'Corso di intaglio a marzo');
    await pressBehindMore(card, 'Condividi post');
    await dialog(page).getByRole('button', { name: /Marco/ }).first().click();
    await dialog(page).getByLabel('Messaggio').fill('Ti interessa?');
    const send = dialog(page).getByRole('button', { name: 'Invia', exact: true });
    await expect(send).toBeEnabled();
    await post.remove();
    if (blockSockets) {
      await send.click();
      await expect(dialog(page)).toContainText('Il post non è più disponibile.');
      continue;
    }
    // The card goes, and the dialog with it.
    await page.getByText('Il post non c’è più. Il tuo messaggio non è stato inviato.').waitFor();
    await expect(page.getByRole('button', { name: 'Copia', exact: true })).toBeVisible();
  }
});

test('a saved post is found, and its removal survives a lost reply', async ({ world }) => {
  await publishedPost(world, 'sara', 'Corso di intaglio a marzo');
  // A page whose channel has just joined reads again by itself, and would take "Riprova" away.
  const page = await world.visit({ as: 'giulia', blockSockets: true });
  const post = feedPost(page, 'Corso di intaglio a marzo');
  await pressBehindMore(post, 'Salva post');
  await expect(page.getByText('Salvato', { exact: true })).toBeVisible();

  // Without `times` the fault lasts until `repair` is called, so a repeated read cannot clear the
  // error before it is checked.
  const repair = await failCall(page, 'get_post_feed');
  await navigate(page, '/PostSalvati');
  await expect(page.getByText('Non è stato possibile caricare i post salvati.')).toBeVisible();
  await repair();
  await press(page, 'Riprova');
  // Two replies are lost in a row, so a single repeat cannot yet confirm the removal.
  await loseReply(page, 'remove_saved_post', { times: 2 });
  await pressBehindMore(post, 'Rimuovi dai salvati');
  await press(page, 'Riprova rimozione');
  await expect(page.getByText('La rimozione dai salvati non è confermata.')).toBeHidden();
  await expect(post).toHaveCount(0);
});

test('a post hidden after the first visit is on the kept page, and comes back', {
  tag: '@sparing',
}, async ({ world }) => {
  await publishedPost(world, 'sara', 'Corso di intaglio a marzo');
  // The first visit has to find the list empty. Coming back later then shows whether the page
  // still holds that old, empty answer.
  const page = await world.visit({ as: 'giulia', path: '/PostNascosti' });
  await expect(page.getByText('Nessun post nascosto disponibile')).toBeVisible();
  await navigate(page, '/Home');
  const post = feedPost(page, 'Corso di intaglio a marzo');
  await pressBehindMore(post, 'Azioni post');
  await loseReply(page, 'manage_post_collection');
  await page.getByRole('menuitem', { name: 'Nascondi' }).click();
  await expect(post).toHaveCount(0);

  await navigate(page, '/PostNascosti');
  await expect(post).toBeVisible();
  // Pressed with the keyboard, so that the focus is on a button that disappears together with its
  // post.
  await page.getByRole('button', { name: 'Mostra di nuovo' }).press('Enter');
  await expect(page.getByText('Il post può comparire di nuovo nel tuo feed.')).toBeVisible();
  await expect(post).toHaveCount(0);
  // The keyboard goes on from where the post was.
  await expect(page.locator('main :focus')).toBeVisible();
});
