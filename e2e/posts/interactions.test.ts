/*
 * Two people's pages show the same post in the first test, so what one does is checked in the
 * other's feed while it stays open, and again after both load the post's own page. The second test
 * uses a single page and disturbs its connection step by step: offline, a lost reply, an answer
 * held back and a request delivered twice. It checks that the like count and a typed comment come
 * through. Both hold their post by id, because a search by content can lead to a different card
 * once the state changes.
 */
import { expect, type Locator, loseReply, setOffline, test } from '../harness/index.ts';
import { readOnTo, say } from './steps.ts';

/** A post that stays the same one while others come and go. */
const pin = async (post: Locator) => post.page().locator(`#${await post.getAttribute('id')}`);

/** Not the number that rolls away. */
const countAt = async (post: Locator, button: string) =>
  Number(await post.getByLabel(button).locator('[data-count-current]').innerText());
const likesOf = (post: Locator) => countAt(post, 'Mostra persone a cui piace');
/**
 * Labels match by substring, so a button called 'Apri commenti (1)' is found too.
 */
const commentsOf = (post: Locator) => countAt(post, 'Apri commenti');

test('what one does with a post is right for another, and after a reload', {
  tag: '@sparing',
}, async ({ world }) => {
  test.slow(true, 'The application starts four times.');
  const [giulia, marco] = await Promise.all([
    world.visit({ as: 'giulia' }),
    world.visit({ as: 'marco' }),
  ]);
  const withPoll = giulia.getByRole('article').filter({ has: giulia.getByLabel('Sondaggio') });
  await readOnTo(giulia, withPoll);
  const hers = await pin(withPoll.first());
  // The element id is the same in both people's pages, so it finds her post in his feed and later
  // yields the address of the post.
  const id = (await hers.getAttribute('id'))!;
  const his = marco.locator(`#${id}`);
  await readOnTo(marco, his);
  // Taken before anybody acts, so that later checks compare differences and need no fixed numbers.
  const before = { likes: await likesOf(his), comments: await commentsOf(his) };
  await his.getByLabel('Sondaggio').getByRole('button').first().click();
  // The text begins with the number of votes and parseInt stops at the first other character, so
  // '7 voti' gives 7. His own vote is already in it, which is why hers makes votes + 1.
  const votes = Number.parseInt(await his.getByText('Puoi cambiare scelta').innerText(), 10);

  await hers.getByRole('button', { name: 'Metti like' }).click();
  await expect.poll(() => likesOf(his)).toBe(before.likes + 1);
  await hers.getByLabel('Sondaggio').getByRole('button').last().click();
  // At once where posts carry their votes, else within half a minute.
  await his.getByText(`${votes + 1} voti`).waitFor({ timeout: 60_000 });
  await hers.getByRole('button', { name: 'Apri commenti' }).click();
  await say(giulia, 'finale_davvero');
  await expect.poll(() => commentsOf(his)).toBe(before.comments + 1);
  await giulia.keyboard.press('Escape');
  await hers.getByRole('button', { name: 'Riposta' }).click();
  // An absolute number, unlike likes and comments: it holds as long as nobody had reposted this
  // post before.
  await expect.poll(() => countAt(his, 'Riposta')).toBe(1);
  // The narrowest phones cannot show them all at once.
  await giulia.setViewportSize({ width: 320, height: 640 });
  await hers.getByRole('button', { name: 'Altre azioni del post' }).click();
  await expect(hers.getByRole('button', { name: 'Azioni post' })).toBeInViewport({ ratio: 1 });
  await hers.getByRole('button', { name: 'Salva post' }).click();
  // Leaving the page before this message could cut off the saving, and the check after the reload
  // would then fail.
  await giulia.getByText('Salvato').waitFor();

  // An id of 'post-abc' becomes '/Post?id=abc'.
  const path = `/Post?id=${id.replace('post-', '')}`;
  await Promise.all([giulia.goto(path), marco.goto(path)]);
  for (const post of [hers, his]) {
    await post.getByText(`${votes + 1} voti`).waitFor();
    expect([await likesOf(post), await commentsOf(post)]).toEqual([
      before.likes + 1,
      before.comments + 1,
    ]);
    await post.getByRole('button', { name: 'Altre azioni del post' }).click();
  }
  // Her page offers to undo what she did, while his, in the next loop, still offers to do it:
  // counts are shared, but one's own like, repost and saved mark are not.
  for (const name of ['Rimuovi like', 'Rimuovi repost', 'Rimuovi dai salvati']) {
    await hers.getByRole('button', { name }).waitFor();
  }
  for (const name of ['Metti like', 'Riposta', 'Salva post']) {
    await his.getByRole('button', { name }).waitFor();
  }
  await hers.getByRole('button', { name: 'Mostra persone a cui piace' }).click();
  await giulia.getByRole('dialog').getByRole('link', { name: 'Giulia Ferrero' }).click();
  await giulia.waitForURL('**/ProfiloLavoratore?workerId=*');
});

test('keeps the feed and every intent while the backend is away, slow or hears twice', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  const posts = page.getByRole('article');
  // The filter stops matching this post as soon as it is liked, so it is used once and the id from
  // then on.
  const post = await pin(posts.filter({ has: page.getByLabel('Metti like') }).first());
  const before = await likesOf(post);
  await post.getByRole('button', { name: 'Apri commenti' }).click();
  // The discussion is opened while there is still a connection, since the comment is to be written
  // offline.
  await page.getByRole('dialog').getByRole('textbox').waitFor();

  await setOffline(page);
  await say(page, 'Arrivo tra poco');
  await page.getByText('Sei offline. La bozza resta disponibile').waitFor();
  await page.keyboard.press('Escape');
  await post.getByRole('button', { name: 'Metti like' }).click();
  await page.getByText("Errore nell'aggiornare il like").waitFor();
  // The failed like must not stay counted.
  expect([await likesOf(post), await posts.count()]).toEqual([before, expect.any(Number)]);
  await setOffline(page, false);
  // Cut off this early, the composer may lack its vault's code and offer a retry of its own.
  const toasts = page.getByRole('region', { name: /^Avvisi/ });
  await toasts.getByRole('button', { name: 'Riprova', exact: true }).press('Enter');
  await expect.poll(() => likesOf(post)).toBe(before + 1);

  await loseReply(page, 'manage_post_comment');
  await post.getByRole('button', { name: 'Apri commenti' }).click();
  const send = page.getByRole('button', { name: 'Invia commento' });
  // Nothing is typed again: what is sent is the draft left from the offline attempt.
  await send.click();
  // The list shows that it has arrived, and so the field is free again.
  await expect(page.getByRole('textbox', { name: 'Scrivi un commento' })).toHaveValue('');
  // Exactly one, since a comment sent again after the lost reply would show up twice.
  await expect(page.getByRole('dialog').getByText('Arrivo tra poco')).toHaveCount(1);
  await page.keyboard.press('Escape');

  let answer = () => {};
  // The promise runs its function at once, so `answer` already holds the real resolver before the
  // route can need it.
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The request waits for `answer`, then `fetch` delivers it once and `continue` a second time.
  // The page gets to see the reply to the second delivery.
  await page.route('**/rpc/manage_post_like', async (route) => {
    await isAnswered;
    await route.fetch();
    await route.continue();
  });
  await post.getByRole('button', { name: 'Rimuovi like' }).click();
  // The button has changed although the backend has not yet heard of it, so the page does not wait
  // for the reply.
  await post.getByRole('button', { name: 'Metti like' }).waitFor();
  // Listening starts before the request is let go, or a quick reply could be missed.
  const replied = page.waitForResponse('**/rpc/manage_post_like');
  answer();
  await replied;
  // The like had made it before + 1. Taking it back twice must give `before`, not before - 1.
  expect(await likesOf(post)).toBe(before);
});
