/*
 * Tests the posts on a worker's profile with their likes, votes, comments and mentions. Posts are
 * published on the server first, and then a visitor, marco unless a test says otherwise, opens the
 * Attività tab on Giulia's profile. From there the tests disturb what he does: a reply is lost,
 * the post changes elsewhere, the phone pauses or the profile is read again. Two rules are checked
 * throughout: an action repeated after a lost reply counts once, and a text being written stays
 * until it was sent.
 */
import {
  expect,
  failCall,
  holdCall,
  type Locator,
  loseReply,
  navigate,
  nextReply,
  openPhoneShell,
  type Page,
  press,
  setHidden,
  test,
  type World,
} from '../harness/index.ts';
import { feedPost, publishedPost } from '../composer/steps.ts';
import { changeWorker, idOf, nameOn, profileOf } from './visit.ts';

const photo = 'src/ui/images/quillorant-flusso.png';

const news = 'Novità dal laboratorio';

/**
 * Returns as soon as the tab was clicked, without waiting for the posts. Whoever checks that
 * something is missing has to wait for a card or a message first.
 */
async function openPosts(world: World, as = 'marco'): Promise<Page> {
  const page = await world.visit({ as, path: profileOf(world, 'giulia') });
  await page.getByRole('tab', { name: 'Attività' }).click();
  return page;
}

const cards = (page: Page) =>
  page.getByRole('region', { name: 'Post del profilo' }).getByRole('article');
const field = (page: Page) => page.getByRole('textbox', { name: 'Testo del commento' });
/**
 * The name is matched in part, so it also finds the button once it carries a number, as in Apri
 * commenti (1).
 */
const openComments = (page: Page) =>
  cards(page).first().getByRole('button', { name: 'Apri commenti' }).click();

test('a like, a vote and a comment whose replies are lost count once', async ({ world }) => {
  const poll = { question: 'Quale?', options: ['Rovere', 'Noce'] };
  const { id } = await publishedPost(world, 'giulia', news, { poll });
  const page = await openPosts(world);
  const card = cards(page).first();
  await expect(card.getByText('Noce')).toBeVisible();
  // Once its channel has joined, the page reads again, which would show that the like had arrived.
  await world.settle();

  await loseReply(page, 'manage_post_like', { times: 2 });
  await card.getByRole('button', { name: 'Metti like' }).click();
  await press(page, 'Riprova lo stesso like');
  await expect(card.getByRole('button', { name: 'Rimuovi like' })).toBeVisible();

  await loseReply(page, 'manage_post_poll_vote');
  await card.getByText('Noce').click();
  await press(page, 'Riprova voto');
  // One vote out of one gives 100%, but so would two out of two. Only the row count at the end
  // tells them apart.
  await expect(card).toContainText('100%');

  await openComments(page);
  await field(page).fill('Noce, senza dubbio');
  await loseReply(page, 'manage_post_comment');
  await press(page, 'Invia commento');
  await press(page, 'Riprova invio');
  await expect(page.getByRole('dialog').getByRole('listitem')).toContainText('Noce, senza dubbio');
  // The field is emptied now that the comment is in the list. Until then the text is the only copy
  // there is.
  await expect(field(page)).toHaveValue('');
  await press(page, 'Chiudi commenti');
  await expect(card.getByRole('button', { name: 'Apri commenti (1)' })).toBeVisible();
  // Every one of the three actions was repeated after its reply was lost. One row in each table
  // shows that the repeat was taken for the same action and not stored as another.
  for (const table of ['post_mark', 'post_vote', 'post_comment']) {
    expect(world.backend.db.all(`SELECT 1 FROM ${table} WHERE post_id = ?`, id)).toHaveLength(1);
  }
});

test('a like and a vote on what changed elsewhere go on after a fresh read', async ({ world }) => {
  const poll = { question: 'Quale?', options: ['Rovere', 'Noce'] };
  const { id: post_id } = await publishedPost(world, 'giulia', news, { poll });
  // Both pages belong to marco, so they stand for one person on two devices.
  const [one, other] = [await openPosts(world), await openPosts(world)];
  const heart = (page: Page, name: string) => cards(page).first().getByRole('button', { name });
  await expect(heart(other, 'Metti like')).toBeVisible();
  await world.settle();
  await heart(one, 'Metti like').click();
  await expect(heart(one, 'Rimuovi like')).toBeVisible();
  // This page still offers the like that was already given on the other one. The press must not
  // turn it into a removal, so the page asks for a fresh read and then offers to take the like
  // back.
  await heart(other, 'Metti like').click();
  await press(other, 'Aggiorna post');
  await heart(other, 'Rimuovi like').click();
  await expect(heart(other, 'Metti like')).toBeVisible();

  const giulia = world.as('giulia');
  const patch = { content: news, poll: { ...poll, options: ['Rovere', 'Acero'] } };
  // The change names the revision it starts from, which is the post as it was first published.
  const change = { action: 'update', post_id, expected_revision: 1, patch };
  await giulia.call('manage_post', { ...giulia.acting, ...change });
  // Noce is still on this page but has given way to Acero on the server. The vote must not go to
  // whatever now stands in its place: the poll is loaded again, and marco chooses anew.
  await cards(other).first().getByText('Noce').click();
  await press(other, 'Ricarica sondaggio');
  await cards(other).first().getByText('Acero').click();
  await expect(cards(other).first()).toContainText('100%');
});

test('a confirmed like and an open comment outlive a pause of the phone', async ({ world }) => {
  await publishedPost(world, 'giulia', news);
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'marco', shell, path: profileOf(world, 'giulia') });
  await page.getByRole('tab', { name: 'Attività' }).click();
  const heart = (name: string) => cards(page).first().getByRole('button', { name });
  await heart('Metti like').click();
  await expect(heart('Rimuovi like')).toBeVisible();
  await openComments(page);
  await field(page).fill('Aspetta, faccio una foto');

  // At this point the like is confirmed but the comment is only typed. After the pause the comment
  // has to be sent once, and the heart still has to know that there is a like to remove.
  await shell.toBackground();
  await shell.toForeground();
  await expect(field(page)).toHaveValue('Aspetta, faccio una foto');
  await press(page, 'Invia commento');
  await expect(page.getByRole('dialog').getByRole('listitem')).toHaveCount(1);
  await press(page, 'Chiudi commenti');
  await heart('Rimuovi like').click();
  await expect(heart('Metti like')).toBeVisible();
});

test('a comment being written outlives a change of the profile and a hidden page', async ({
  world,
}) => {
  await publishedPost(world, 'giulia', news);
  const page = await openPosts(world);
  await openComments(page);
  await field(page).fill('Che bel lavoro');
  await page.getByRole('dialog').locator('input[type=file]').setInputFiles(photo);
  await field(page).focus();

  // The change of visibility makes the open page read the profile again. Holding that read shows
  // the time in between, when the comment cannot be sent but must not be lost either.
  const release = await holdCall(page, 'get_public_worker_profile');
  changeWorker(world, 'giulia', { visibility: { work_experiences: 'private' } });
  await expect(page.getByRole('button', { name: 'Invia commento' })).toBeDisabled();
  // Waited for from before the release, because the posts are read again once the profile has
  // come.
  const reread = nextReply(page, 'get_post_feed');
  release();
  await reread;
  // The focus was set before the change. If the dialog had been built anew meanwhile, it would be
  // gone, and the text probably with it.
  await expect(field(page)).toBeFocused();
  await setHidden(page);
  await setHidden(page, false);
  await expect(field(page)).toHaveValue('Che bel lavoro');

  await press(page, 'Invia commento');
  const rows = page.getByRole('dialog').getByRole('listitem');
  await expect(rows.getByRole('img', { name: 'Immagine allegata al commento' })).toBeVisible();
  await press(page, 'Rispondi');
  await field(page).fill('Davvero');
  await press(page, 'Invia commento');
  await expect(rows.first()).toContainText('Risposta a un commento');

  // The first of the two comments is deleted while the reply to this call gets lost. That must not
  // keep the comment in the list, so the count has to fall to one.
  await loseReply(page, 'post-media');
  await rows.first().getByRole('button', { name: 'Opzioni commento' }).click();
  await page.getByRole('menuitem', { name: 'Elimina' }).click();
  await press(page, 'Sì');
  await expect(rows).toHaveCount(1);
});

test('a long discussion shows the comment just sent, and goes with its post', async ({ world }) => {
  const { id: post_id, remove } = await publishedPost(world, 'giulia', news);
  const sara = world.as('sara');
  for (let said = 0; said < 15; said += 1) {
    // Each comment gets its own client_id, so none of the fifteen can be taken for a repeat of
    // another.
    const comment = { post_id, content: `Domanda ${said}`, client_id: crypto.randomUUID() };
    await sara.call('manage_post_comment', { action: 'create', ...sara.acting, ...comment });
  }
  const page = await openPosts(world);
  await openComments(page);
  const rows = page.getByRole('dialog').getByRole('listitem');
  // The list is moved to its end first, so that the comment just sent has to be brought into view
  // wherever it is put.
  await rows.last().scrollIntoViewIfNeeded();
  await field(page).fill('Eccomi');
  await press(page, 'Invia commento');
  await expect(rows.filter({ hasText: 'Eccomi' })).toBeInViewport();
  await expect(page.getByRole('button', { name: 'Invia commento' })).toBeFocused();

  // The post goes while its comments are open. The text that follows can no longer be sent, and
  // after the dialog is closed the page still has to say so, although the card it belonged to is
  // gone.
  await remove();
  await field(page).fill('Ci siete?');
  await press(page, 'Invia commento');
  await expect(page.getByText('Impossibile caricare i commenti.')).toBeVisible();
  await press(page, 'Chiudi commenti');
  await expect(cards(page).filter({ hasText: news })).toHaveCount(0);
  await expect(page.getByText('Il tuo commento non è stato inviato.')).toBeVisible();
});

test('a mention in a post or a comment leads on without a restart', async ({ world }) => {
  const sara = { context_type: 'worker', context_id: idOf(world, 'sara'), alias: 'saraconti' };
  const post = await publishedPost(world, 'giulia', 'Con @saraconti', { mentions: [sara] });
  const giulia = world.as('giulia');
  await giulia.call('manage_post_comment', {
    ...{ action: 'create', ...giulia.acting, post_id: post.id, client_id: crypto.randomUUID() },
    ...{ content: 'Grazie @saraconti', mentions: [sara] },
  });
  const page = await world.visit({ as: 'marco' });
  // Each new document fires this event, and the listener is added after the first one has loaded.
  // If the list is empty at the end, both links and the move between them stayed within the
  // running app.
  const restarts: unknown[] = [];
  page.on('domcontentloaded', (start) => restarts.push(start));
  const mention = (region: Locator) => region.getByRole('link', { name: '@saraconti' });
  await feedPost(page, 'Con @saraconti').getByRole('button', { name: 'Apri commenti' }).click();
  await mention(page.getByRole('dialog')).click();
  await expect(nameOn(page, 'Sara Conti')).toBeVisible();
  // The link leads to another page, so the dialog that it was in must not stay open over it.
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await navigate(page, profileOf(world, 'giulia'));
  await page.getByRole('tab', { name: 'Attività' }).click();
  // The stories above the posts move them while they arrive.
  await world.settle();
  await mention(cards(page).first()).click();
  await expect(nameOn(page, 'Sara Conti')).toBeVisible();
  expect(restarts).toEqual([]);
});

test('a next page that fails leaves the posts where they are', async ({ world }) => {
  // One more than the 20 that a page holds, so the second page consists of a single post.
  for (let made = 0; made < 21; made += 1) await publishedPost(world, 'giulia', news);
  const page = await openPosts(world);
  await expect(cards(page)).toHaveCount(20);
  const repair = await failCall(page, 'get_post_feed');
  await press(page, 'Carica altri 20 post');
  await expect(page.getByText('Non è stato possibile caricare altri post.')).toBeVisible();
  // The failed page must not cost the first one, nor add anything to it.
  await expect(cards(page)).toHaveCount(20);
  await repair();
  // A page whose channel has just joined reads again by itself, and offers the rest as before.
  await page.getByRole('button', { name: /^(Riprova caricamento|Carica altri 20 post)$/ }).click();
  // Counted from 0, so this is the 21st post, which only the second page can bring.
  await expect(cards(page).nth(20)).toBeAttached();
});

test('the owner’s preview shows public posts, and their comments to read only', async ({
  world,
}) => {
  await publishedPost(world, 'giulia', 'Per tutti');
  await publishedPost(world, 'giulia', 'Per i collegamenti', { privacy: 'followers' });
  const page = await openPosts(world, 'giulia');
  // A card is awaited before the counts of zero below, which would also pass on an empty list.
  await expect(cards(page).first()).toContainText('Per tutti');
  // Giulia wrote this post herself and still does not find it here, because the preview keeps to
  // what everybody may see.
  await expect(cards(page).filter({ hasText: 'Per i collegamenti' })).toHaveCount(0);
  await expect(cards(page).getByRole('button', { name: 'Metti like' })).toHaveCount(0);
  await openComments(page);
  // The message shows that the comments have been read, so the missing field means that nothing
  // can be written here and not that the dialog is still loading.
  await expect(page.getByText('Nessun commento disponibile.')).toBeVisible();
  await expect(field(page)).toHaveCount(0);
});
